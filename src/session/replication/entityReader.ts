import { type PlainValue, sameData } from '#core/plainData.ts';
import { copyState } from './copyState.ts';
import { EntityView } from './entityView.ts';
import type { Reading, ReplicatedWorld, TrackedEntity } from './replicatedWorld.ts';
import { type FieldType, OWNER, TEAM, type Viewer } from './stateType.ts';

/** Marks a field that could not be read. Viewers entitled to the field don't get the entity until it can be. */
const FAILED = Symbol('failed');
type Value = PlainValue | typeof FAILED;

/** What the last viewer with certain rights saw of an entity. */
interface Seen {
  /** By field index; undefined for hidden fields. */
  readonly values: (PlainValue | undefined)[];
  view: EntityView | undefined;
}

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
  /** By the viewer's rights. */
  readonly #seen: Seen[] = [];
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
      const rights = type.rights === 0 ? 0 : this.#rightsOf(viewer);
      this.#seen[rights] ??= { values: [], view: undefined };
      const seen = this.#seen[rights];
      // Fast path: most entities look the same to everyone.
      return seen.view && type.personal.length === 0 ? seen.view : this.#update(seen, rights, viewer);
    } catch (failure) {
      return this.#reportPolicyError(failure);
    }
  }

  /** Reads what may differ from the last viewer with the same rights. Returns undefined if a field can't be read. */
  #update(seen: Seen, rights: number, viewer: Viewer | undefined): EntityView | undefined {
    const { fields, personal } = this.tracked.type;
    const last = seen.view;
    let hasChanged = !last;
    seen.view = undefined;
    for (const field of last ? personal : fields) {
      const value = this.#isVisibleTo(viewer, rights, field) ? this.#valueOf(field, viewer) : undefined;
      if (value === FAILED) return undefined;
      hasChanged ||= value !== seen.values[field.index];
      seen.values[field.index] = value;
    }
    seen.view = hasChanged ? this.#findOrCreateView(seen.values) : last;
    if (this.tracked.type.isCommon) this.common = seen.view;
    return seen.view;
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
      const last = readings[index];
      if (last && last.frozen === value && value !== undefined) return last.copy;
      // Other viewers may have seen other values.
      const known = perViewer
        ? (findCopy(value, index, this.#views) ?? findCopy(value, index, this.#previous))
        : sameCopy(value, last);
      const copy = known ?? copyState(value);
      if (field.validate && field.validate(copy) !== true) {
        throw new Error(`Invalid state field: ${type.id}.${name}`);
      }
      const isFrozen = Object.isFrozen(value);
      if (isFrozen || !perViewer) readings[index] = { frozen: isFrozen ? value : undefined, copy };
      return copy;
    } catch (failure) {
      const problem = `State field ${type.id}.${name} keeps its entity out of the snapshots`;
      this.#world.guard.log(problem, failure);
      return FAILED;
    }
  }

  #findOrCreateView(values: readonly (PlainValue | undefined)[]): EntityView {
    const { id, type } = this.tracked;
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

const sameCopy = (value: unknown, last: Reading | undefined): PlainValue | undefined =>
  last && sameData(last.copy, value) ? last.copy : undefined;

/** Finds a copy of an equal value, so that unchanged data keeps its identity. */
function findCopy(value: unknown, index: number, views: readonly EntityView[]): PlainValue | undefined {
  for (const { values } of views) if (sameData(values[index], value)) return values[index];
  return undefined;
}
