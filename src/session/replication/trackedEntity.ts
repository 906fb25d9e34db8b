import type { PlainValue } from '#core/plainData.ts';
import { bareRecord } from './copyState.ts';
import { FieldReading, memberText, readField } from './fieldReading.ts';
import { type InterestOptions, isNear, statePosition } from './interest.ts';
import type { StateFields } from './packets.ts';
import type { ReplicatedWorld } from './replicatedWorld.ts';
import { sameText } from './stateText.ts';
import type { FieldType, StateType, Viewer } from './stateType.ts';

/** What a viewer sees of an entity beside its open fields. */
export interface EntityView {
  /** The entity's network id. */
  readonly id: number;
  /** By field index; undefined for open and hidden fields. */
  readonly values: readonly (PlainValue | undefined)[];
}

/** A replicated entity: what was last read of it, who may see it, and what they are told. */
export class TrackedEntity {
  readonly id: number;
  readonly type: StateType;
  readonly entity: object;
  /** The last `reconcile` pass that found it in its source list. */
  pass = 0;
  readonly #world: ReplicatedWorld;
  /** Where the JSON of its deltas begins, after a comma. */
  readonly #head: string;
  /** By field index; undefined for fields that are read for each viewer. */
  readonly #readings: readonly (FieldReading | undefined)[];
  /** Of those who see the open fields only. */
  readonly #openView: EntityView;
  #frame = 0;
  #isReadable = false;
  #owner: object | undefined;
  #team: unknown;
  #isAlwaysRelevant = false;
  /** Null until it is needed. */
  #position: readonly number[] | undefined | null = null;
  /** The changes of the open fields since the frame `#deltaSince`. */
  #delta = '';
  #deltaSince: number | undefined;

  constructor(id: number, type: StateType, entity: object, world: ReplicatedWorld) {
    this.id = id;
    this.type = type;
    this.entity = entity;
    this.#world = world;
    this.#head = `,{"id":${id},"type":${JSON.stringify(type.id)},"f":{`;
    this.#readings = type.fields.map((field) => (field.perViewer ? undefined : new FieldReading(field)));
    this.#openView = { id, values: type.fields.map(() => undefined) };
  }

  /** Reads the open fields, once per frame. Call before the methods below. */
  read(frame: number): void {
    if (this.#frame === frame) return;
    const { type, entity } = this;
    this.#frame = frame;
    this.#position = null;
    this.#deltaSince = undefined;
    this.#isReadable = true;
    for (const { index } of type.open) if (this.#read(index) === undefined) this.#isReadable = false;
    this.#owner = this.#ask(type.owner);
    this.#team = type.team ? this.#ask(type.team) : (entity as Viewer).team;
    this.#isAlwaysRelevant = type.always === true || this.#ask(type.always) === true;
  }

  /** What the viewer sees: `last` if that is unchanged, and undefined if the entity is hidden from them. */
  viewFor(viewer: Viewer | undefined, last = this.#openView): EntityView | undefined {
    const { id, type, entity } = this;
    if (!this.#isReadable) return undefined;
    try {
      if (type.visible && type.visible(entity, viewer, this.#world) !== true) return undefined;
      let values: (PlainValue | undefined)[] | undefined;
      for (const field of type.restricted) {
        const { index, perViewer } = field;
        const known = last.values[index];
        let value: PlainValue | undefined;
        if (this.#isVisible(field, viewer)) {
          value = perViewer ? readField(field, entity, this.#world, viewer, known) : this.#read(index);
          if (value === undefined) return undefined;
        }
        if (value === known) continue;
        values ??= [...last.values];
        values[index] = value;
      }
      return values ? { id, values } : last;
    } catch (failure) {
      return this.#reportPolicy(failure);
    }
  }

  /** Whether what a viewer sees is near enough to be sent. `isHeld` tells whether they know the entity already. */
  isRelevant(
    view: EntityView,
    viewer: Viewer | undefined,
    interest: InterestOptions | undefined,
    isHeld: boolean,
  ): boolean {
    if (!interest) return true;
    const isOwn = viewer !== undefined && (viewer === this.entity || viewer === this.#owner);
    return isOwn || this.#isAlwaysRelevant || isNear(interest, this.#positionIn(view), isHeld);
  }

  /** All that the view shows. */
  fieldsIn(view: EntityView): StateFields {
    const fields = bareRecord();
    for (const { index, name, isOpen } of this.type.fields) {
      const value = isOpen ? this.#readings[index]?.value : view.values[index];
      if (value !== undefined) fields[name] = value;
    }
    return fields;
  }

  /** The `EntityDelta` for a recipient who doesn't hold the entity, as JSON after a comma. */
  textOf(view: EntityView): string {
    return `${this.#head}${this.#changes(view, undefined, -1)}},"all":1}`;
  }

  /** The `EntityDelta` for a recipient who was shown `last` in a frame, likewise; empty if nothing changed. */
  deltaOf(view: EntityView, last: EntityView, frame: number): string {
    if (view !== last) return this.#deltaText(view, last, frame);
    if (this.#deltaSince !== frame) {
      this.#deltaSince = frame;
      this.#delta = this.#deltaText(view, last, frame);
    }
    return this.#delta;
  }

  #deltaText(view: EntityView, last: EntityView, frame: number): string {
    const changes = this.#changes(view, last, frame);
    const hidden = this.type.restricted
      .filter(({ index }) => last.values[index] !== undefined && view.values[index] === undefined)
      .map(({ name }) => name);
    if (hidden.length > 0) return `${this.#head}${changes}},"x":${JSON.stringify(hidden)}}`;
    return changes && `${this.#head}${changes}}}`;
  }

  /** The changed fields as members of a JSON object. */
  #changes({ values }: EntityView, last: EntityView | undefined, frame: number): string {
    const members: string[] = [];
    for (const { index, name, isOpen } of this.type.fields) {
      const reading = this.#readings[index];
      if (isOpen) {
        if (reading && reading.changedAt > frame) members.push(reading.text);
        continue;
      }
      const value = values[index];
      const known = last?.values[index];
      if (value === undefined || value === known || (known !== undefined && sameText(known, value, name)))
        continue;
      members.push(reading?.text ?? memberText(name, value));
    }
    return members.join();
  }

  #read(index: number): PlainValue | undefined {
    return this.#readings[index]?.read(this.entity, this.#world, this.#frame);
  }

  #isVisible({ visibility }: FieldType, viewer: Viewer | undefined): boolean {
    if (visibility === 'public') return true;
    if (typeof visibility === 'function') return visibility(this.entity, viewer, this.#world) === true;
    if (viewer === undefined) return false;
    if (visibility === 'owner') return viewer === this.#owner;
    return viewer.team !== undefined && viewer.team !== null && viewer.team === this.#team;
  }

  #positionIn(view: EntityView): readonly number[] | undefined {
    if (!this.type.hasOpenPosition) return statePosition(this.fieldsIn(view));
    if (this.#position === null) this.#position = statePosition(this.fieldsIn(view));
    return this.#position;
  }

  #ask<Answer>(
    policy: boolean | undefined | ((entity: object, world: object) => Answer),
  ): Answer | undefined {
    if (typeof policy !== 'function') return undefined;
    try {
      return policy(this.entity, this.#world);
    } catch (failure) {
      return this.#reportPolicy(failure);
    }
  }

  #reportPolicy(failure: unknown): undefined {
    this.#world.guard.report(`A policy of "${this.type.id}"`, failure);
  }
}
