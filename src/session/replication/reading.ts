import { type PlainValue, sameData } from '#core/plainData.ts';
import { copyState } from './copyState.ts';
import type { ReplicatedWorld, TrackedEntity } from './replicatedWorld.ts';
import { Sight } from './sight.ts';
import type { FieldType, Viewer } from './stateType.ts';

/** Stands for a value that can't be read. Whoever may see the field does not see the entity until it can be. */
const FAILED = Symbol('failed');
type Value = PlainValue | typeof FAILED;

/** What rights a viewer has to an entity, as bits. */
const OWNER = 1;
const TEAM = 2;

/** So many different sights of an entity are looked through for one to share. */
const MOST_SHARED = 8;

/**
 * What a frame reads of one entity: each value when the first recipient may see it, and then no more. What is still
 * the same as in the frame before keeps the copy of then.
 */
export class Reading {
  readonly tracked: TrackedEntity;
  readonly #world: ReplicatedWorld;
  readonly #owner: object | undefined;
  readonly #team: unknown;
  #always: boolean | undefined;
  /** By field, the values that viewers share. */
  readonly #values: (Value | undefined)[] = [];
  /** By field, what the last viewer saw; with what rights; and all of it. */
  readonly #seen: (PlainValue | undefined)[] = [];
  #rights = 0;
  #sight: Sight | undefined;
  readonly #sights: Sight[] = [];
  readonly #former: readonly Sight[];

  constructor(tracked: TrackedEntity, world: ReplicatedWorld) {
    const { entity, type, sights } = tracked;
    this.tracked = tracked;
    this.#world = world;
    this.#former = sights;
    tracked.sights = this.#sights;
    this.#owner = type.owner && this.#ask(() => type.owner?.(entity, world));
    this.#team = type.team ? this.#ask(() => type.team?.(entity, world)) : (entity as Viewer).team;
  }

  /** Whether it is the viewer, or belongs to them. */
  belongsTo(viewer: Viewer | undefined): boolean {
    return viewer !== undefined && (viewer === this.tracked.entity || viewer === this.#owner);
  }

  /** Whether everybody is told, however far away it is. */
  get always(): boolean {
    const { entity, type } = this.tracked;
    const { always } = type;
    if (typeof always !== 'function') return always === true;
    this.#always ??= this.#ask(() => always(entity, this.#world)) === true;
    return this.#always;
  }

  see(viewer: Viewer | undefined): Sight | undefined {
    const { entity, type } = this.tracked;
    try {
      if (type.visible && type.visible(entity, viewer, this.#world) !== true) return undefined;
      const rights = this.#rightsOf(viewer);
      // Most viewers see what the one before them saw.
      if (this.#sight && rights === this.#rights && type.personal.length === 0) return this.#sight;
      let last = rights === this.#rights ? this.#sight : undefined;
      this.#sight = undefined;
      this.#rights = rights;
      if (!last) for (const field of type.shared) if (!this.#take(field, viewer)) return undefined;
      for (const field of type.personal) {
        const before = this.#seen[field.index];
        if (!this.#take(field, viewer)) return undefined;
        if (this.#seen[field.index] !== before) last = undefined;
      }
      this.#sight = last ?? this.#findSight();
      return this.#sight;
    } catch (failure) {
      return this.#blame(failure);
    }
  }

  #ask<Answer>(policy: () => Answer): Answer | undefined {
    try {
      return policy();
    } catch (failure) {
      return this.#blame(failure);
    }
  }

  #blame(failure: unknown): undefined {
    this.#world.guard.report(`A policy of "${this.tracked.type.id}"`, failure);
  }

  #rightsOf(viewer: Viewer | undefined): number {
    if (!viewer) return 0;
    const isOwner = viewer === this.#owner;
    const isTeam = viewer.team !== undefined && viewer.team !== null && viewer.team === this.#team;
    return (isOwner ? OWNER : 0) | (isTeam ? TEAM : 0);
  }

  #isFor(viewer: Viewer | undefined, { visibility }: FieldType): boolean {
    if (visibility === 'public') return true;
    if (typeof visibility === 'function') {
      return visibility(this.tracked.entity, viewer, this.#world) === true;
    }
    return (this.#rights & (visibility === 'owner' ? OWNER : TEAM)) !== 0;
  }

  /** Takes in what the viewer sees of a field; answers false when it can't be read. */
  #take(field: FieldType, viewer: Viewer | undefined): boolean {
    const { index, perViewer } = field;
    if (!this.#isFor(viewer, field)) {
      this.#seen[index] = undefined;
      return true;
    }
    let value = perViewer ? this.#read(field, viewer) : this.#values[index];
    if (value === undefined) {
      value = this.#read(field, undefined);
      this.#values[index] = value;
    }
    if (value === FAILED) return false;
    this.#seen[index] = value;
    return true;
  }

  #read(field: FieldType, viewer: Viewer | undefined): Value {
    const { entity, type, constants } = this.tracked;
    const { index, name } = field;
    try {
      const value = field.read(entity, this.#world, viewer);
      const last = constants[index];
      if (last && last.value === value) return last.copy;
      const copy =
        knownCopy(value, index, this.#sights) ?? knownCopy(value, index, this.#former) ?? copyState(value);
      if (field.validate && field.validate(copy) !== true) {
        throw new Error(`Invalid state field: ${type.id}.${name}`);
      }
      if (Object.isFrozen(value)) constants[index] = { value, copy };
      return copy;
    } catch (failure) {
      const problem = `State field ${type.id}.${name} keeps its entity out of the snapshots`;
      this.#world.guard.log(problem, failure);
      return FAILED;
    }
  }

  #findSight(): Sight {
    const { id, type } = this.tracked;
    const values = this.#seen;
    let sight = sightOf(values, this.#sights);
    if (!sight) {
      sight = sightOf(values, this.#former) ?? new Sight(id, type, [...values]);
      if (this.#sights.length < MOST_SHARED) this.#sights.push(sight);
    }
    return sight;
  }
}

function sightOf(values: readonly (PlainValue | undefined)[], sights: readonly Sight[]): Sight | undefined {
  search: for (const sight of sights) {
    for (let index = 0; index < values.length; index++) {
      if (sight.values[index] !== values[index]) continue search;
    }
    return sight;
  }
  return undefined;
}

/** The copy of the same value that somebody has already. */
function knownCopy(value: unknown, index: number, sights: readonly Sight[]): PlainValue | undefined {
  for (const { values } of sights) {
    const known = values[index];
    if (known !== undefined && sameData(known, value)) return known;
  }
  return undefined;
}
