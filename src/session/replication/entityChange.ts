import type { SharedDelta, StateFields } from './packets.ts';
import { packetNumbers } from './stateText.ts';

/** What leads from one sight of an entity to the next. */
export class EntityChange implements SharedDelta {
  readonly id: number;
  readonly type: string;
  readonly f: StateFields;
  declare readonly x?: readonly string[];
  declare readonly all?: 1;
  #text: string | undefined;

  constructor(id: number, type: string, f: StateFields, rest: Pick<SharedDelta, 'x' | 'all'> = {}) {
    this.id = id;
    this.type = type;
    this.f = f;
    Object.assign(this, rest);
  }

  text(): string {
    this.#text ??= packetNumbers(this);
    return this.#text;
  }
}
