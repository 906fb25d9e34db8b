import type { PlainValue } from '#core/plainData.ts';
import { bareRecord } from './copyState.ts';
import { FieldReading, memberText, readField } from './fieldReading.ts';
import { type InterestOptions, isNear, statePosition } from './interest.ts';
import type { StateFields } from './packets.ts';
import type { ReplicatedWorld } from './replicatedWorld.ts';
import { sameText } from './stateText.ts';
import type { FieldType, StateType, Viewer } from './stateType.ts';

/** A piece of a packet. Those that several recipients share are encoded once, as UTF-8. */
export type PacketPart = string | Uint8Array;

const encoder = new TextEncoder();
const MAX_SHARED_VIEWS = 4;

/** What a viewer sees of an entity beside its open fields. */
export interface EntityView {
  /** The entity's network id. */
  readonly id: number;
  /** By field index; undefined for open and hidden fields. */
  readonly values: readonly (PlainValue | undefined)[];
  readonly isOwner: boolean;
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
  /** Views that several viewers are likely to have. Sharing them keeps the loop over all viewers in the CPU's cache. */
  readonly #views: EntityView[] = [];
  #frame = 0;
  #isReadable = false;
  #owner: object | undefined;
  #team: unknown;
  #isAlwaysRelevant = false;
  /** Where the open fields place it; NaN if they don't. */
  #x = Number.NaN;
  #z = Number.NaN;
  /** The changes of the open fields since the frame `#deltaSince`. */
  #delta: PacketPart = '';
  #deltaSince: number | undefined;

  constructor(id: number, type: StateType, entity: object, world: ReplicatedWorld) {
    this.id = id;
    this.type = type;
    this.entity = entity;
    this.#world = world;
    this.#head = `,{"id":${id},"type":${JSON.stringify(type.id)},"f":{`;
    this.#readings = type.fields.map((field) => (field.perViewer ? undefined : new FieldReading(field)));
    this.#openView = { id, values: type.fields.map(() => undefined), isOwner: false };
  }

  /** Reads the open fields, once per frame. Call before the methods below. */
  read(frame: number): void {
    if (this.#frame === frame) return;
    const { type, entity } = this;
    this.#frame = frame;
    this.#deltaSince = undefined;
    this.#isReadable = true;
    let hasChanged = false;
    for (const { index } of type.open) {
      const last = this.#readings[index]?.value;
      const value = this.#read(index);
      if (value === undefined) this.#isReadable = false;
      if (value !== last) hasChanged = true;
    }
    if (hasChanged) [this.#x, this.#z] = this.#placeIn(this.#openView);
    this.#owner = this.#ask(type.owner);
    this.#team = type.team ? this.#ask(type.team) : (entity as Viewer).team;
    this.#isAlwaysRelevant = type.always === true || this.#ask(type.always) === true;
  }

  /** What the viewer sees: `last` if that is unchanged, and undefined if the entity is hidden from them. */
  viewFor(viewer: Viewer | undefined, last = this.#openView): EntityView | undefined {
    const { id, type, entity } = this;
    if (!this.#isReadable) return undefined;
    if (type.isOpen) return last;
    try {
      if (type.visible && type.visible(entity, viewer, this.#world) !== true) return undefined;
      const isOwner = viewer !== undefined && viewer === this.#owner;
      let values: (PlainValue | undefined)[] | undefined;
      for (const field of isOwner || last.isOwner ? type.restricted : type.unowned) {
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
      return values ? this.#share({ id, values, isOwner }) : last;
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
    const [x, z] = this.type.hasOpenPosition ? [this.#x, this.#z] : this.#placeIn(view);
    if (isNear(interest, x, z, isHeld) || this.#isAlwaysRelevant) return true;
    return viewer !== undefined && (viewer === this.entity || viewer === this.#owner);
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
  deltaOf(view: EntityView, last: EntityView, frame: number): PacketPart {
    if (view !== last) return this.#deltaText(view, last, frame);
    if (this.#deltaSince !== frame) {
      this.#deltaSince = frame;
      const text = this.#deltaText(view, last, frame);
      this.#delta = text && encoder.encode(text);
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

  /** Returns an equal view that another viewer has, if there is one. */
  #share(view: EntityView): EntityView {
    if (view.isOwner) return view;
    const { values } = view;
    const same = this.#views.find((other) => other.values.every((value, index) => value === values[index]));
    if (same) return same;
    this.#views.push(view);
    if (this.#views.length > MAX_SHARED_VIEWS) this.#views.shift();
    return view;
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

  #placeIn(view: EntityView): readonly [x: number, z: number] {
    const [x = Number.NaN, , z = Number.NaN] = statePosition(this.fieldsIn(view)) ?? [];
    return [x, z];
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
