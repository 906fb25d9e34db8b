import { type PlainValue, sameData } from '#core/plainData.ts';
import { bareRecord } from './copyState.ts';
import { statePosition } from './interest.ts';
import type { EntityDelta, SnapshotEntity, StateFields } from './packets.ts';
import { sameText } from './stateText.ts';
import type { StateType } from './stateType.ts';

/**
 * What recipients see of an entity. Whoever sees the same has the same sight, for as long as nothing changes, and
 * what leads from one sight to the next is worked out once for all who had the first.
 */
export class Sight {
  readonly id: number;
  readonly type: StateType;
  /** In the order of the type's fields; undefined what is not for their eyes. */
  readonly values: readonly (PlainValue | undefined)[];
  #entity: SnapshotEntity | undefined;
  #position: readonly number[] | undefined | null = null;
  #whole: EntityDelta | undefined;
  #before: Sight | undefined;
  #delta: EntityDelta | undefined;

  constructor(id: number, type: StateType, values: readonly (PlainValue | undefined)[]) {
    this.id = id;
    this.type = type;
    this.values = values;
  }

  get entity(): SnapshotEntity {
    this.#entity ??= { id: this.id, type: this.type.id, fields: this.#fieldsUnlike() };
    return this.#entity;
  }

  get position(): readonly number[] | undefined {
    if (this.#position === null) this.#position = statePosition(this.entity.fields);
    return this.#position;
  }

  /** The whole entity for somebody who had the sight `before`, if anything changed at all. */
  changeFrom(before: Sight | undefined): SnapshotEntity | undefined {
    const isSame =
      before !== undefined &&
      (before === this || this.values.every((value, index) => sameData(value, before.values[index], true)));
    return isSame ? undefined : this.entity;
  }

  /** The fields that changed for them, if that is worth telling. */
  deltaFrom(before: Sight | undefined): EntityDelta | undefined {
    if (before === this) return undefined;
    if (before === undefined) {
      this.#whole ??= { id: this.id, type: this.type.id, f: this.entity.fields, all: 1 };
      return this.#whole;
    }
    if (this.#before !== before) {
      this.#delta = this.#changesSince(before);
      this.#before = before;
      // Or each sight would keep all that came before it.
      before.#before = undefined;
    }
    return this.#delta;
  }

  #changesSince(before: Sight): EntityDelta | undefined {
    const f = this.#fieldsUnlike(before);
    const x = this.type.fields
      .filter((_, index) => this.values[index] === undefined && before.values[index] !== undefined)
      .map(({ name }) => name);
    if (x.length === 0 && Object.keys(f).length === 0) return undefined;
    return { id: this.id, type: this.type.id, f, ...(x.length > 0 && { x }) };
  }

  #fieldsUnlike(before?: Sight): StateFields {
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
