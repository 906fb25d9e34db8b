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
}
