import type { Guard } from '#core/guard.ts';
import { type PlainValue, sameData } from '#core/plainData.ts';
import { copyState } from './copyState.ts';
import { Sight } from './sight.ts';
import type { FieldType, StateType, Viewer } from './stateType.ts';

/** What the replication asks of its world. */
export interface ReplicatedWorld {
  /** Steps taken. */
  readonly tick: number;
  /** Simulated seconds. */
  readonly time: number;
  /** Retired: nobody is told anything any more. */
  readonly disposed?: boolean;
  readonly guard: Guard;
  /** Whether the character is in the world. */
  hasCharacter(character: object | undefined): boolean;
}

export interface TrackedEntity {
  readonly id: number;
  readonly type: StateType;
  readonly entity: object;
  /** What recipients saw of it last. */
  sights: readonly Sight[];
  /** When it was last found in its list. */
  pass: number;
}

/** Stands for a value that can't be read. Whoever may see the field does not see the entity until it can be. */
const FAILED = Symbol('failed');
type Value = PlainValue | typeof FAILED;

/** So many different sights of an entity are looked through for one to share. */
const MOST_SHARED = 8;

/**
 * What a frame reads of one entity: each value when the first recipient may see it, and then no more. What is still
 * the same as in the frame before keeps the copy of then.
 */
export class Reading {
  readonly #tracked: TrackedEntity;
  readonly #world: ReplicatedWorld;
  readonly #owner: object | undefined;
  readonly #team: unknown;
  #always: boolean | undefined;
  /** By field, the values that viewers share. */
  readonly #values: (Value | undefined)[] = [];
  /** Whether all that everybody may see could be read; not known before somebody looks. */
  #isWhole: boolean | undefined;
  /** By field, what the last viewer got of it, where that was frozen. */
  readonly #constants: ({ readonly value: unknown; readonly copy: PlainValue } | undefined)[] = [];
  /** By field, what the present viewer sees. */
  readonly #seen: (PlainValue | undefined)[] = [];
  readonly #sights: Sight[] = [];
  readonly #former: readonly Sight[];

  constructor(tracked: TrackedEntity, world: ReplicatedWorld) {
    const { entity, type, sights } = tracked;
    this.#tracked = tracked;
    this.#world = world;
    this.#former = sights;
    tracked.sights = this.#sights;
    this.#owner = type.owner && this.#ask(() => type.owner?.(entity, world));
    this.#team = type.team ? this.#ask(() => type.team?.(entity, world)) : (entity as Viewer).team;
  }

  /** Whether it is the viewer, or belongs to them. */
  belongsTo(viewer: Viewer | undefined): boolean {
    return viewer !== undefined && (viewer === this.#tracked.entity || viewer === this.#owner);
  }

  /** Whether everybody is told, however far away it is. */
  get always(): boolean {
    const { entity, type } = this.#tracked;
    const { always } = type;
    if (typeof always !== 'function') return always === true;
    this.#always ??= this.#ask(() => always(entity, this.#world)) === true;
    return this.#always;
  }

  see(viewer: Viewer | undefined): Sight | undefined {
    const { entity, type } = this.#tracked;
    try {
      if (type.visible && type.visible(entity, viewer, this.#world) !== true) return undefined;
      this.#isWhole ??= type.common.every((field) => this.#see(field, viewer));
      if (!this.#isWhole) return undefined;
      for (const field of type.personal) {
        if (!this.#isFor(viewer, field)) this.#seen[field.index] = undefined;
        else if (!this.#see(field, viewer)) return undefined;
      }
      return this.#sight();
    } catch (failure) {
      this.#world.guard.report(`Who may see a "${type.id}"`, failure);
      return undefined;
    }
  }

  #ask<Answer>(policy: () => Answer): Answer | undefined {
    return this.#world.guard.run(`A policy of "${this.#tracked.type.id}"`, policy, undefined);
  }

  #isFor(viewer: Viewer | undefined, { visibility }: FieldType): boolean {
    if (visibility === 'public') return true;
    if (typeof visibility === 'function') {
      return visibility(this.#tracked.entity, viewer, this.#world) === true;
    }
    if (!viewer) return false;
    if (visibility === 'owner') return viewer === this.#owner;
    return viewer.team !== undefined && viewer.team !== null && viewer.team === this.#team;
  }

  /** Takes a value in for the present viewer, if it can be read. */
  #see(field: FieldType, viewer: Viewer | undefined): boolean {
    const { index } = field;
    let value: Value | undefined;
    if (field.perViewer) value = this.#read(field, viewer);
    else {
      value = this.#values[index] ?? this.#read(field, undefined);
      this.#values[index] = value;
    }
    if (value === FAILED) return false;
    this.#seen[index] = value;
    return true;
  }

  #read(field: FieldType, viewer: Viewer | undefined): Value {
    const { entity, type } = this.#tracked;
    const { index, name, perViewer } = field;
    try {
      const value = field.read(entity, this.#world, viewer);
      const last = this.#constants[index];
      if (last && last.value === value) return last.copy;
      const copy = this.#known(index, value) ?? copyState(value);
      if (field.validate && field.validate(copy) !== true) {
        throw new Error(`Invalid state field: ${type.id}.${name}`);
      }
      if (perViewer && Object.isFrozen(value)) this.#constants[index] = { value, copy };
      return copy;
    } catch (failure) {
      const problem = `State field ${type.id}.${name} keeps its entity out of the snapshots`;
      this.#world.guard.log(problem, failure);
      return FAILED;
    }
  }

  /** The copy of the same value that others, or the frame before, have already. */
  #known(index: number, value: unknown): PlainValue | undefined {
    for (const sights of [this.#sights, this.#former]) {
      for (const { values } of sights) {
        const known = values[index];
        if (known !== undefined && sameData(known, value)) return known;
      }
    }
    return undefined;
  }

  #sight(): Sight {
    const { id, type } = this.#tracked;
    let sight = findSight(this.#sights, this.#seen, type.personal);
    if (!sight) {
      sight = findSight(this.#former, this.#seen, type.fields) ?? new Sight(id, type, [...this.#seen]);
      if (this.#sights.length < MOST_SHARED) this.#sights.push(sight);
    }
    return sight;
  }
}

/** The sight that holds these values, where it may differ. */
function findSight(
  sights: readonly Sight[],
  values: readonly (PlainValue | undefined)[],
  fields: readonly FieldType[],
): Sight | undefined {
  search: for (const sight of sights) {
    for (const { index } of fields) if (sight.values[index] !== values[index]) continue search;
    return sight;
  }
  return undefined;
}
