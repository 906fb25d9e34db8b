import { type PlainValue, sameData } from '#core/plainData.ts';
import { copyState } from './copyState.ts';
import { EntityView } from './entityView.ts';
import type { EntityDelta } from './packets.ts';
import type { Reading, ReplicatedWorld, TrackedEntity } from './replicatedWorld.ts';
import { type FieldType, OWNER, TEAM, type Viewer } from './stateType.ts';

/** Marks a field that could not be read. Viewers entitled to the field don't get the entity until it can be. */
const FAILED = Symbol('failed');
type Value = PlainValue | typeof FAILED;

/** The copies of frozen values that were read for single viewers: most viewers are given one of a few. */
const frozenCopies = new WeakMap<object, PlainValue>();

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
  /** Set once it has been read, if it is the same for every viewer. */
  common: EntityView | undefined;
  /** Cached values shared by all viewers, by field index. */
  readonly #values: (Value | undefined)[] = [];
  /** What the current viewer sees, by field index; undefined for hidden fields. */
  readonly #visible: (PlainValue | undefined)[] = [];
  /** The views of earlier viewers, by their rights. Viewers with the same rights differ in the personal fields only. */
  readonly #seen: EntityView[][] = [];
  readonly #views: EntityView[] = [];
  readonly #deltas: EntityDelta[] = [];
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
      const rights = type.rights === 0 ? 0 : this.#rightsOf(viewer);
      this.#seen[rights] ??= [];
      const seen = this.#seen[rights];
      if (!this.#readVisible(type.personal, rights, viewer)) return undefined;
      const known = findMatchingView(this.#visible, seen, type.personal);
      if (known) return known;
      if (!this.#readVisible(type.shared, rights, viewer)) return undefined;
      const view = this.#findOrCreateView(this.#visible);
      if (seen.length < MAX_SHARED_VIEWS) seen.push(view);
      if (type.isCommon) this.common = view;
      return view;
    } catch (failure) {
      return this.#reportPolicyError(failure);
    }
  }

  /** Reads these fields for the viewer. Returns false if one of them can't be read. */
  #readVisible(fields: readonly FieldType[], rights: number, viewer: Viewer | undefined): boolean {
    for (const field of fields) {
      const value = this.#isVisibleTo(viewer, rights, field) ? this.#valueOf(field, viewer) : undefined;
      if (value === FAILED) return false;
      this.#visible[field.index] = value;
    }
    return true;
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
    return ((isOwner ? OWNER : 0) | (isTeam ? TEAM : 0)) & this.tracked.type.rights;
  }

  #isVisibleTo(viewer: Viewer | undefined, rights: number, { visibility }: FieldType): boolean {
    if (visibility === 'public') return true;
    if (typeof visibility === 'function') {
      return visibility(this.tracked.entity, viewer, this.#world) === true;
    }
    return (rights & (visibility === 'owner' ? OWNER : TEAM)) !== 0;
  }

  #valueOf(field: FieldType, viewer: Viewer | undefined): Value {
    if (field.perViewer) return this.#read(field, viewer);
    let value = this.#values[field.index];
    // Null is a value.
    if (value === undefined) {
      value = this.#read(field, undefined);
      this.#values[field.index] = value;
    }
    return value;
  }

  #read(field: FieldType, viewer: Viewer | undefined): Value {
    const { entity, type, readings } = this.tracked;
    const { index, name, perViewer } = field;
    try {
      const value = field.read(entity, this.#world, viewer);
      // Other viewers may have been given other values.
      const last = perViewer ? undefined : readings[index];
      if (last && last.frozen === value && value !== undefined) return last.copy;
      const copy = perViewer
        ? this.#copyForViewer(value, index)
        : (sameCopy(value, last) ?? copyState(value));
      if (field.validate && field.validate(copy) !== true) {
        throw new Error(`Invalid state field: ${type.id}.${name}`);
      }
      if (!perViewer) readings[index] = { frozen: Object.isFrozen(value) ? value : undefined, copy };
      return copy;
    } catch (failure) {
      const problem = `State field ${type.id}.${name} keeps its entity out of the snapshots`;
      this.#world.guard.log(problem, failure);
      return FAILED;
    }
  }

  /** Returns the same copy for equal values, so that unchanged data keeps its identity. */
  #copyForViewer(value: unknown, index: number): PlainValue {
    const shared = frozenCopies.get(value as object);
    if (shared !== undefined) return shared;
    const copy =
      findCopy(value, index, this.#views) ?? findCopy(value, index, this.#previous) ?? copyState(value);
    if (typeof value === 'object' && value !== null && Object.isFrozen(value)) frozenCopies.set(value, copy);
    return copy;
  }

  #findOrCreateView(values: readonly (PlainValue | undefined)[]): EntityView {
    const { id, type } = this.tracked;
    let view = findMatchingView(values, this.#views, type.fields);
    if (!view) {
      view =
        findMatchingView(values, this.#previous, type.fields) ??
        new EntityView(id, type, [...values], this.#deltas);
      if (this.#views.length < MAX_SHARED_VIEWS) this.#views.push(view);
    }
    return view;
  }
}

/** Finds a view with these values in the given fields. */
function findMatchingView(
  values: readonly (PlainValue | undefined)[],
  views: readonly EntityView[],
  fields: readonly FieldType[],
): EntityView | undefined {
  search: for (const view of views) {
    for (const { index } of fields) {
      if (view.values[index] !== values[index]) continue search;
    }
    return view;
  }
  return undefined;
}

const sameCopy = (value: unknown, last: Reading | undefined): PlainValue | undefined =>
  last && sameData(last.copy, value) ? last.copy : undefined;

function findCopy(value: unknown, index: number, views: readonly EntityView[]): PlainValue | undefined {
  for (const { values } of views) if (sameData(values[index], value)) return values[index];
  return undefined;
}
