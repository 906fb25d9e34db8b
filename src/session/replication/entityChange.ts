import type { EntityDelta, StateFields } from './packets.ts';
import { packetNumbers } from './stateText.ts';

/** What leads from one sight of an entity to the next, written once for all who get it. */
export class EntityChange implements EntityDelta {
  readonly id: number;
  readonly type: string;
  readonly f: StateFields;
  declare readonly x?: readonly string[];
  declare readonly all?: 1;
  #text: string | undefined;
  #run: Run | undefined;

  constructor(id: number, type: string, f: StateFields, rest: Pick<EntityDelta, 'x' | 'all'> = {}) {
    this.id = id;
    this.type = type;
    this.f = f;
    Object.assign(this, rest);
  }

  /** As JSON. */
  get text(): string {
    this.#text ??= packetNumbers(this);
    return this.#text;
  }

  /** The last run that began with this change. */
  get run(): Run | undefined {
    return this.#run;
  }

  set run(run: Run) {
    this.#run = run;
  }
}

/** Changes of neighbours by id. Most recipients get the same ones, so that they are put together once. */
interface Run {
  readonly changes: readonly EntityChange[];
  /** With commas between them. */
  readonly text: string;
}

/** Runs end where an id is a multiple of this, so that they meet again after somebody missed one. */
const LENGTH = 16;

/** The texts of all changes, by rising id, as runs with a comma between them. */
export function runTexts(changes: readonly EntityChange[]): string[] {
  const texts: string[] = [];
  for (let at = 0; at < changes.length; ) {
    const first = changes[at] as EntityChange;
    const nextId = (Math.floor(first.id / LENGTH) + 1) * LENGTH;
    let end = at + 1;
    let isKnown = first.run !== undefined;
    const known = first.run?.changes ?? [];
    for (; end < changes.length; end++) {
      const change = changes[end] as EntityChange;
      if (change !== known[end - at]) {
        if (change.id >= nextId) break;
        isKnown = false;
      }
    }
    if (!isKnown || known.length !== end - at) {
      const run = changes.slice(at, end);
      first.run = { changes: run, text: run.map(({ text }) => text).join() };
    }
    texts.push(first.run?.text ?? '');
    at = end;
  }
  return texts;
}
