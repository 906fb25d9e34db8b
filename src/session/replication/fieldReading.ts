import { type PlainValue, sameData } from '#core/plainData.ts';
import { copyReading } from './copyState.ts';
import type { ReplicatedWorld } from './replicatedWorld.ts';
import { packetNumbers, sameText } from './stateText.ts';
import type { FieldType, Viewer } from './stateType.ts';

/** Reads a field as immutable data: `last` if it equals that, or undefined, with a log, if it can't be read. */
export function readField(
  field: FieldType,
  entity: object,
  world: ReplicatedWorld,
  viewer: Viewer | undefined,
  last: PlainValue | undefined,
): PlainValue | undefined {
  const { path, validate } = field;
  try {
    const value = field.read(entity, world, viewer);
    if (last !== undefined && sameData(last, value)) return last;
    const copy = copyReading(value);
    if (validate && validate(copy) !== true) throw new Error(`Invalid state field: ${path}`);
    return copy;
  } catch (failure) {
    world.guard.log(`State field ${path} keeps its entity out of the snapshots`, failure);
    return undefined;
  }
}

/** A field as a member of a JSON object. */
export const memberText = (name: string, value: PlainValue): string =>
  packetNumbers({ [name]: value }).slice(1, -1);

/** What an entity's field holds, for a field that is the same for all who may see it. */
export class FieldReading {
  /** Undefined if it can't be read. */
  value: PlainValue | undefined;
  /** The frame of the last change that shows on the wire. */
  changedAt = 0;
  readonly #field: FieldType;
  #readAt = 0;
  #text: string | undefined;

  constructor(field: FieldType) {
    this.#field = field;
  }

  /** Returns the value as of this frame. */
  read(entity: object, world: ReplicatedWorld, frame: number): PlainValue | undefined {
    if (this.#readAt === frame) return this.value;
    this.#readAt = frame;
    const last = this.value;
    const value = readField(this.#field, entity, world, undefined, last);
    this.value = value;
    if (
      value !== last &&
      (value === undefined || last === undefined || !sameText(last, value, this.#field.name))
    ) {
      this.changedAt = frame;
      this.#text = undefined;
    }
    return value;
  }

  /** The field as a member of a JSON object. */
  get text(): string {
    this.#text ??= memberText(this.#field.name, this.value ?? null);
    return this.#text;
  }
}
