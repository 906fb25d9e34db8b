import { type PlainValue, sameData } from '#core/plainData.ts';
import { copyState } from './copyState.ts';
import { EntityView } from './entityView.ts';
import type { ReplicatedWorld, TrackedEntity } from './replicatedWorld.ts';
import type { FieldType, Viewer } from './stateType.ts';

/** Marks a field that could not be read. Viewers entitled to the field don't get the entity until it can be. */
const FAILED = Symbol('failed');
type Value = PlainValue | typeof FAILED;

/** Bit flags for a viewer's relation to an entity. */
const OWNER = 1;
const TEAM = 2;

/** Maximum number of distinct views of an entity that are searched for one to share. */
const MAX_SHARED_VIEWS = 8;

/**
 * Reads one entity for one snapshot frame. Each field is read lazily and, unless it is `perViewer`, only once. Values
 * unchanged since the previous frame reuse its copies.
 */
export class EntityReader {
  readonly tracked: TrackedEntity;
  readonly #world: ReplicatedWorld;
  readonly #owner: object | undefined;
  readonly #team: unknown;
  #always: boolean | undefined;
  /** Cached values shared by all viewers, by field index. */
  readonly #values: (Value | undefined)[] = [];
  /** Cache for the most recent viewer: visible values by field index, then their rights and the resulting view. */
  readonly #seen: (PlainValue | undefined)[] = [];
  #rights = 0;
  #view: EntityView | undefined;
  readonly #views: EntityView[] = [];
  readonly #previous: readonly EntityView[];

  constructor(tracked: TrackedEntity, world: ReplicatedWorld) {
    const { entity, type, views } = tracked;
    this.tracked = tracked;
    this.#world = world;
    this.#previous = views;
    tracked.views = this.#views;
    this.#owner = type.owner && this.#callPolicy(() => type.owner?.(entity, world));
    this.#team = type.team ? this.#callPolicy(() => type.team?.(entity, world)) : (entity as Viewer).team;
  }

  /** Whether the entity is the viewer or is owned by them. */
  belongsTo(viewer: Viewer | undefined): boolean {
    return viewer !== undefined && (viewer === this.tracked.entity || viewer === this.#owner);
  }

  /** Whether the entity is always relevant, i.e. exempt from interest management. */
  get always(): boolean {
    const { entity, type } = this.tracked;
    const { always } = type;
    if (typeof always !== 'function') return always === true;
    this.#always ??= this.#callPolicy(() => always(entity, this.#world)) === true;
    return this.#always;
  }

  viewFor(viewer: Viewer | undefined): EntityView | undefined {
    const { entity, type } = this.tracked;
    try {
      if (type.visible && type.visible(entity, viewer, this.#world) !== true) return undefined;
      const rights = this.#rightsOf(viewer);
      // Fast path: most viewers get the same view as the previous one.
      if (this.#view && rights === this.#rights && type.personal.length === 0) return this.#view;
      let last = rights === this.#rights ? this.#view : undefined;
      this.#view = undefined;
      this.#rights = rights;
      if (!last) for (const field of type.shared) if (!this.#collectField(field, viewer)) return undefined;
      for (const field of type.personal) {
        const before = this.#seen[field.index];
        if (!this.#collectField(field, viewer)) return undefined;
        if (this.#seen[field.index] !== before) last = undefined;
      }
      this.#view = last ?? this.#findOrCreateView();
      return this.#view;
    } catch (failure) {
      return this.#reportPolicyError(failure);
    }
  }

  #callPolicy<Result>(policy: () => Result): Result | undefined {
    try {
      return policy();
    } catch (failure) {
      return this.#reportPolicyError(failure);
    }
  }

  #reportPolicyError(failure: unknown): undefined {
    this.#world.guard.report(`A policy of "${this.tracked.type.id}"`, failure);
  }

  #rightsOf(viewer: Viewer | undefined): number {
    if (!viewer) return 0;
    const isOwner = viewer === this.#owner;
    const isTeam = viewer.team !== undefined && viewer.team !== null && viewer.team === this.#team;
    return (isOwner ? OWNER : 0) | (isTeam ? TEAM : 0);
  }

  #isVisibleTo(viewer: Viewer | undefined, { visibility }: FieldType): boolean {
    if (visibility === 'public') return true;
    if (typeof visibility === 'function') {
      return visibility(this.tracked.entity, viewer, this.#world) === true;
    }
    return (this.#rights & (visibility === 'owner' ? OWNER : TEAM)) !== 0;
  }

  /** Stores the field's value as visible to the viewer. Returns false if it can't be read. */
  #collectField(field: FieldType, viewer: Viewer | undefined): boolean {
    const { index, perViewer } = field;
    if (!this.#isVisibleTo(viewer, field)) {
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
        findExistingCopy(value, index, this.#views) ??
        findExistingCopy(value, index, this.#previous) ??
        copyState(value);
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

  #findOrCreateView(): EntityView {
    const { id, type } = this.tracked;
    const values = this.#seen;
    let view = findMatchingView(values, this.#views);
    if (!view) {
      view = findMatchingView(values, this.#previous) ?? new EntityView(id, type, [...values]);
      if (this.#views.length < MAX_SHARED_VIEWS) this.#views.push(view);
    }
    return view;
  }
}

function findMatchingView(
  values: readonly (PlainValue | undefined)[],
  views: readonly EntityView[],
): EntityView | undefined {
  search: for (const view of views) {
    for (let index = 0; index < values.length; index++) {
      if (view.values[index] !== values[index]) continue search;
    }
    return view;
  }
  return undefined;
}

/** Finds an existing copy of an equal value, so that unchanged data keeps its identity. */
function findExistingCopy(
  value: unknown,
  index: number,
  views: readonly EntityView[],
): PlainValue | undefined {
  for (const { values } of views) {
    const known = values[index];
    if (known !== undefined && sameData(known, value)) return known;
  }
  return undefined;
}
