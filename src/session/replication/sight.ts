import { type PlainValue, sameData } from '#core/plainData.ts';
import { bareRecord } from './copyState.ts';
import { EntityChange } from './entityChange.ts';
import { statePosition } from './interest.ts';
import type { SnapshotEntity, StateFields } from './packets.ts';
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
  #whole: EntityChange | undefined;
  #before: Sight | undefined;
  #delta: EntityChange | undefined;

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
  deltaFrom(before: Sight | undefined): EntityChange | undefined {
    if (before === this) return undefined;
    if (before === undefined) {
      this.#whole ??= new EntityChange(this.id, this.type.id, this.entity.fields, { all: 1 });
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

  #changesSince(before: Sight): EntityChange | undefined {
    const f = this.#fieldsUnlike(before);
    let x: string[] | undefined;
    for (const { index, name } of this.type.fields) {
      if (this.values[index] !== undefined || before.values[index] === undefined) continue;
      x ??= [];
      x.push(name);
    }
    if (x) return new EntityChange(this.id, this.type.id, f, { x });
    for (const _name in f) return new EntityChange(this.id, this.type.id, f);
    return undefined;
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
