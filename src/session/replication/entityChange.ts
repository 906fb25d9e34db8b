import type { EntityDelta, StateFields } from './packets.ts';
import { packetNumbers } from './stateText.ts';

/** An entity delta between two views. Serialized once and shared by all recipients. */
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

  /** Cached JSON. */
  get text(): string {
    this.#text ??= packetNumbers(this);
    return this.#text;
  }

  /** The cached run that most recently started with this change. */
  get run(): Run | undefined {
    return this.#run;
  }

  set run(run: Run) {
    this.#run = run;
  }
}

/** Consecutive changes by id. Most recipients get the same ones, so their joined text is cached. */
interface Run {
  readonly changes: readonly EntityChange[];
  /** The changes' JSON, comma-separated. */
  readonly text: string;
}

/** Runs break at multiples of this id, so that they realign after a recipient skips an entity. */
const RUN_ID_SPAN = 16;

/** Serializes changes, sorted by id, as runs; the caller joins the runs with commas. */
export function runTexts(changes: readonly EntityChange[]): string[] {
  const texts: string[] = [];
  for (let at = 0; at < changes.length; ) {
    const first = changes[at] as EntityChange;
    const nextId = (Math.floor(first.id / RUN_ID_SPAN) + 1) * RUN_ID_SPAN;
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
