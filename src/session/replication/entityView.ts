import { type PlainValue, sameData } from '#core/plainData.ts';
import { bareRecord } from './copyState.ts';
import { statePosition } from './interest.ts';
import type { EntityDelta, SnapshotEntity, StateFields } from './packets.ts';
import { sameText } from './stateText.ts';
import type { StateType } from './stateType.ts';

/** How many views there have been. */
let created = 0;

/**
 * An immutable view of an entity: the field values visible to a recipient. Recipients who see the same values share one
 * instance until something changes, so the delta between two views is computed once for all of them.
 */
export class EntityView {
  readonly id: number;
  readonly type: StateType;
  /** By field index; undefined for hidden fields. */
  readonly values: readonly (PlainValue | undefined)[];
  #entity: SnapshotEntity | undefined;
  #position: readonly number[] | undefined | null = null;
  #whole: EntityDelta | undefined;
  readonly #number = ++created;
  /** The number of the baseline of `#delta`. A reference would keep the baseline alive for as long as this view. */
  #baseline = 0;
  #delta: EntityDelta | undefined;
  readonly #deltas: EntityDelta[];

  /** `deltas` collects the entity's deltas, for views of the same moment to share. */
  constructor(
    id: number,
    type: StateType,
    values: readonly (PlainValue | undefined)[],
    deltas: EntityDelta[],
  ) {
    this.id = id;
    this.type = type;
    this.values = values;
    this.#deltas = deltas;
  }

  get entity(): SnapshotEntity {
    this.#entity ??= { id: this.id, type: this.type.id, fields: this.#changedFields() };
    return this.#entity;
  }

  get position(): readonly number[] | undefined {
    if (this.#position === null) {
      const fields: Record<string, PlainValue> = {};
      for (const { name, index } of this.type.positionFields) fields[name] = this.values[index] ?? null;
      this.#position = statePosition(fields);
    }
    return this.#position;
  }

  /** The whole entity, or undefined if it equals the baseline `before`. */
  changeFrom(before: EntityView | undefined): SnapshotEntity | undefined {
    const isSame =
      before !== undefined &&
      (before === this || this.values.every((value, index) => sameData(value, before.values[index], true)));
    return isSame ? undefined : this.entity;
  }

  /** The delta against the baseline `before`, or undefined if nothing changed after quantization. */
  deltaFrom(before: EntityView | undefined): EntityDelta | undefined {
    if (before === this) return undefined;
    if (before === undefined) {
      this.#whole ??= { id: this.id, type: this.type.id, f: this.entity.fields, all: 1 };
      return this.#whole;
    }
    if (this.#baseline !== before.#number) {
      this.#delta = this.#changesSince(before);
      this.#baseline = before.#number;
    }
    return this.#delta;
  }

  #changesSince(before: EntityView): EntityDelta | undefined {
    const f = this.#changedFields(before);
    let x: string[] | undefined;
    for (const { index, name } of this.type.fields) {
      if (this.values[index] !== undefined || before.values[index] === undefined) continue;
      x ??= [];
      x.push(name);
    }
    if (!x && isEmpty(f)) return undefined;
    let delta = this.#deltas.find((known) => sameData(known.f, f, true) && sameData(known.x, x));
    if (!delta) {
      delta = { id: this.id, type: this.type.id, f, ...(x && { x }) };
      this.#deltas.push(delta);
    }
    return delta;
  }

  #changedFields(before?: EntityView): StateFields {
    const fields = bareRecord();
    for (let index = 0; index < this.values.length; index++) {
      const value = this.values[index];
      const known = before?.values[index];
      const name = this.type.fields[index]?.name ?? '';
      if (value === undefined || (known !== undefined && sameText(known, value, name))) continue;
      fields[name] = value;
    }
    return fields;
  }
}

function isEmpty(fields: StateFields): boolean {
  for (const _name in fields) return false;
  return true;
}
