import type { CleanUp } from '#core/disposal.ts';
import { captureGrowth, type Restorable } from '#core/restorable.ts';
import { copyFields } from './copyState.ts';
import type { EntityDelta, SnapshotEntity, StateSnapshot } from './packets.ts';
import type { ReplicatedWorld, TrackedEntity } from './replicatedWorld.ts';
import {
  collectViews,
  createReaders,
  type SnapshotFrame,
  type SnapshotOptions,
  type SnapshotViews,
} from './snapshot.ts';
import { StateStream } from './stateStream.ts';
import { type StateSchema, type StateType, stateType, type Viewer } from './stateType.ts';

/** A removed entity may linger in its source list for a while. */
interface Listed {
  readonly removed?: boolean;
  readonly taken?: boolean;
}

/**
 * Server-side state replication. Registered types declare which entity fields are replicated and to whom; nothing
 * undeclared is ever sent.
 */
export class ReplicationState<
  World extends ReplicatedWorld = ReplicatedWorld,
  CharacterState extends Viewer = Viewer,
> implements Restorable
{
  readonly world: World;
  /** Network ids are never reused. */
  nextId = 1;
  /** Incremented every round. */
  round = 0;
  /** Sequence number of the last snapshot. */
  sequence = 0;
  readonly types = new Map<string, StateType>();
  /** The tracked entities, in ascending order of network id. */
  readonly records = new Map<number, TrackedEntity>();
  readonly sources = new Map<string, () => Iterable<object>>();
  /** Every entity ever tracked, including dropped ones. */
  readonly #handles = new WeakMap<object, TrackedEntity>();
  #pass = 0;
  /** Incremented whenever a record is added or removed. */
  #revision = 0;

  constructor(world: World) {
    this.world = world;
  }

  /** Rolls back types and sources. Entities follow their sources, so only those of removed types are dropped. */
  capture(): CleanUp {
    const shrink = captureGrowth(this.types, this.sources);
    return () => {
      shrink();
      for (const tracked of this.records.values()) if (!this.types.has(tracked.type.id)) this.#drop(tracked);
    };
  }

  define<Entity extends object>(type: string, schema: StateSchema<Entity, World, CharacterState>): void {
    this.types.set(type, stateType(type, schema as StateSchema, this.types));
  }

  /** Registers a source list: `reconcile` tracks the entities that appear in it and drops those that leave it. */
  source(type: string, list: () => Iterable<object>): void {
    if (!this.types.has(type) || this.sources.has(type)) throw new Error(`Invalid state source: ${type}`);
    this.sources.set(type, list);
  }

  /** Starts replicating an entity. Returns its network id. */
  track(type: string, entity: object): number {
    const tracked = this.#getOrCreateRecord(type, entity);
    if (typeof tracked === 'string') throw new Error(tracked);
    return tracked.id;
  }

  /** Permanent: an untracked entity can't be tracked again. */
  untrack(entity: object): void {
    const tracked = this.#handles.get(entity);
    if (tracked) this.#drop(tracked);
  }

  get(id: number): object | undefined {
    return this.records.get(id)?.entity;
  }

  id(entity: object | undefined): number | undefined {
    const tracked = entity && this.#handles.get(entity);
    return tracked && this.#isLive(tracked) ? tracked.id : undefined;
  }

  /** Syncs the records with the source lists. Entities that can't be tracked are logged and skipped. */
  reconcile(): void {
    const { guard } = this.world;
    const pass = ++this.#pass;
    let unread: Set<string> | undefined;
    for (const [type, list] of this.sources) {
      try {
        for (const entity of list()) {
          const { removed, taken } = entity as Listed;
          if (removed || taken) continue;
          const tracked = this.#getOrCreateRecord(type, entity);
          if (typeof tracked === 'string') guard.log(`A "${type}" is not replicated`, tracked);
          else tracked.pass = pass;
        }
      } catch (failure) {
        guard.report(`The list of "${type}"`, failure);
        unread ??= new Set();
        unread.add(type);
      }
    }
    for (const tracked of this.records.values()) {
      const type = tracked.type.id;
      if (tracked.pass !== pass && this.sources.has(type) && !unread?.has(type)) this.#drop(tracked);
    }
  }

  /** Starts a new round, dropping all entities unless `retainEntities` is set. */
  beginRound({ retainEntities = false }: { retainEntities?: boolean } = {}): void {
    if (!retainEntities) this.#clear();
    this.round++;
  }

  dispose(): void {
    this.#clear();
    this.sources.clear();
  }

  /** Creates the per-tick read cache to pass to every recipient's snapshot. */
  frame(): SnapshotFrame {
    this.#assertNotDisposed();
    this.reconcile();
    const { world, round, records } = this;
    return {
      tick: world.tick,
      round,
      readers: createReaders(records.values(), world),
      revision: this.#revision,
    };
  }

  /** The state visible to the viewer; without a viewer, the public state. */
  snapshot(viewer?: CharacterState, options: SnapshotOptions = {}): StateSnapshot {
    const { views, ...head } = this.#collect(viewer, options);
    return { ...head, entities: views.map(({ entity }) => entity) };
  }

  /** A stream of whole-entity packets for one character, or for no viewer. */
  stream(viewer?: CharacterState): StateStream<SnapshotEntity> {
    return new StateStream({
      viewer: () => viewer,
      collect: (_viewer, options) => this.#collect(viewer, options),
      change(view, before) {
        const entity = view.changeFrom(before);
        return entity && { ...entity, fields: copyFields(entity.fields) };
      },
    });
  }

  /** A stream of delta packets for a participant, across rounds and respawns. A new character gets a full packet. */
  follow(participant: { readonly character?: CharacterState | undefined }): StateStream<EntityDelta> {
    return new StateStream({
      // The character may have been removed before the participant gets a new one.
      viewer: () => (this.world.hasCharacter(participant.character) ? participant.character : undefined),
      collect: (viewer, options) => this.#collect(viewer, options),
      change: (view, before) => view.deltaFrom(before),
    });
  }

  /** Returns the entity's record, creating it if necessary, or an error message. */
  #getOrCreateRecord(type: string, entity: object): TrackedEntity | string {
    const known = this.#handles.get(entity);
    if (known?.type.id === type && this.#isLive(known)) return known;
    const declared = this.types.get(type);
    if (!declared) return `Unknown state type: ${type}`;
    if (typeof entity !== 'object' || entity === null) return 'Entity must be an object';
    if (known) return 'An entity cannot change type or be retracked after removal';
    if (Object.hasOwn(entity, 'netId')) return 'Entity already has a network ID';
    if (!Number.isSafeInteger(this.nextId)) return 'Network ID space exhausted';
    const id = this.nextId;
    Object.defineProperty(entity, 'netId', { value: id });
    this.nextId++;
    const tracked = { id, type: declared, entity, views: [], readings: [], pass: 0 };
    this.#handles.set(entity, tracked);
    this.records.set(id, tracked);
    this.#revision++;
    return tracked;
  }

  #isLive(tracked: TrackedEntity): boolean {
    return this.records.get(tracked.id) === tracked;
  }

  #drop(tracked: TrackedEntity): void {
    if (this.#isLive(tracked)) {
      this.records.delete(tracked.id);
      this.#revision++;
    }
    tracked.views = [];
    tracked.readings.length = 0;
  }

  #clear(): void {
    for (const tracked of this.records.values()) this.#drop(tracked);
  }

  #assertNotDisposed(): void {
    if (this.world.disposed) throw new Error('Cannot snapshot a disposed world');
  }

  #collect(viewer: Viewer | undefined, { frame, interest }: SnapshotOptions): SnapshotViews {
    this.#assertNotDisposed();
    const { world, round } = this;
    if (viewer && !world.hasCharacter(viewer)) {
      throw new Error('Viewer must be a current character in this world');
    }
    const isUsable = frame?.tick === world.tick && frame.round === round;
    const current = isUsable ? frame : this.frame();
    if (current.revision !== this.#revision) {
      current.readers = createReaders(this.records.values(), world, current.readers);
      current.revision = this.#revision;
    }
    const views = collectViews(current.readers, viewer, interest);
    const { tick, time } = world;
    return { version: 1, round, sequence: ++this.sequence, tick, time, views };
  }
}
