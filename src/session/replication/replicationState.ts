import type { CleanUp } from '#core/disposal.ts';
import { captureGrowth, type Restorable } from '#core/restorable.ts';
import { requireAuthority } from '#core/serverAuthority.ts';
import { DeltaStream } from './deltaStream.ts';
import type { SnapshotEntity, StateSnapshot } from './packets.ts';
import type { ReplicatedWorld } from './replicatedWorld.ts';
import type { PendingSnapshot, SnapshotFrame, SnapshotOptions } from './snapshot.ts';
import { StateStream } from './stateStream.ts';
import { type StateSchema, type StateType, stateType, type Viewer } from './stateType.ts';
import { type PacketPart, TrackedEntity } from './trackedEntity.ts';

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
  readonly #handles = new WeakMap<object, { readonly id: number; readonly type: string }>();
  #pass = 0;
  #frames = 0;
  /** The tracked entities; undefined after one has been added or removed. */
  #entities: readonly TrackedEntity[] | undefined;

  constructor(world: World) {
    this.world = world;
  }

  /** Rolls back types and sources. Entities follow their sources, so only those of removed types are dropped. */
  capture(): CleanUp {
    const shrink = captureGrowth(this.types, this.sources);
    return () => {
      shrink();
      for (const { id, type } of this.records.values()) if (!this.types.has(type.id)) this.#drop(id);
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
    requireAuthority(this.world, 'Replicated entities');
    const tracked = this.#getOrCreateRecord(type, entity);
    if (typeof tracked === 'string') throw new Error(tracked);
    return tracked.id;
  }

  /** Permanent: an untracked entity can't be tracked again. */
  untrack(entity: object): void {
    const known = this.#handles.get(entity);
    if (known) this.#drop(known.id);
  }

  get(id: number): object | undefined {
    return this.records.get(id)?.entity;
  }

  id(entity: object | undefined): number | undefined {
    const known = entity && this.#handles.get(entity);
    return known && this.records.has(known.id) ? known.id : undefined;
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
    for (const { id, type, pass: lastPass } of this.records.values()) {
      if (lastPass !== pass && this.sources.has(type.id) && !unread?.has(type.id)) this.#drop(id);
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

  /** Reads the world once for the snapshots of all recipients. */
  frame(): SnapshotFrame {
    this.#assertNotDisposed();
    const { world, round } = this;
    return this.#refresh({ number: ++this.#frames, tick: world.tick, round, entities: [] });
  }

  /** The state visible to the viewer; without a viewer, the public state. */
  snapshot(viewer?: CharacterState, { frame, interest }: SnapshotOptions = {}): StateSnapshot {
    const { frame: current, ...head } = this.#begin(viewer, frame);
    const entities: SnapshotEntity[] = [];
    for (const tracked of current.entities) {
      const { id, type } = tracked;
      const view = tracked.viewFor(viewer);
      if (view && tracked.isRelevant(view, viewer, interest, interest?.keep?.has(id) === true))
        entities.push({ id, type: type.id, fields: tracked.fieldsIn(view) });
    }
    return { ...head, entities };
  }

  /** A stream of whole-entity packets for one character, or for no viewer. */
  stream(viewer?: CharacterState): StateStream {
    return new StateStream(() => this.snapshot(viewer));
  }

  /** A stream of delta packets for a participant, across rounds and respawns. */
  follow(participant: { readonly character?: CharacterState | undefined }) {
    const stream = new DeltaStream();
    return {
      next: ({ frame, interest }: SnapshotOptions = {}): PacketPart[] => {
        // The character may have been removed before the participant gets a new one.
        const viewer = this.world.hasCharacter(participant.character) ? participant.character : undefined;
        return stream.next(this.#begin(viewer, frame), viewer, interest);
      },
      reset: () => stream.reset(),
    };
  }

  /** Returns the entity's record, creating it if necessary, or an error message. */
  #getOrCreateRecord(type: string, entity: object): TrackedEntity | string {
    const known = this.#handles.get(entity);
    const record = known?.type === type ? this.records.get(known.id) : undefined;
    if (record) return record;
    const declared = this.types.get(type);
    if (!declared) return `Unknown state type: ${type}`;
    if (typeof entity !== 'object' || entity === null) return 'Entity must be an object';
    if (known) return 'An entity cannot change type or be retracked after removal';
    if (Object.hasOwn(entity, 'netId')) return 'Entity already has a network ID';
    if (!Number.isSafeInteger(this.nextId)) return 'Network ID space exhausted';
    const id = this.nextId;
    Object.defineProperty(entity, 'netId', { value: id });
    this.nextId++;
    const tracked = new TrackedEntity(id, declared, entity, this.world);
    this.#handles.set(entity, { id, type });
    this.records.set(id, tracked);
    this.#entities = undefined;
    return tracked;
  }

  #drop(id: number): void {
    if (this.records.delete(id)) this.#entities = undefined;
  }

  #clear(): void {
    for (const id of this.records.keys()) this.#drop(id);
  }

  #assertNotDisposed(): void {
    if (this.world.disposed) throw new Error('Cannot snapshot a disposed world');
  }

  #begin(viewer: Viewer | undefined, frame: SnapshotFrame | undefined): PendingSnapshot {
    this.#assertNotDisposed();
    const { world, round } = this;
    const { tick, time } = world;
    if (viewer && !world.hasCharacter(viewer)) {
      throw new Error('Viewer must be a current character in this world');
    }
    const isUsable = frame?.number === this.#frames && frame.tick === tick && frame.round === round;
    const current = isUsable ? this.#refresh(frame) : this.frame();
    return { version: 1, round, sequence: ++this.sequence, tick, time, frame: current };
  }

  #refresh(frame: SnapshotFrame): SnapshotFrame {
    if (frame.entities === this.#entities) return frame;
    // Between two ticks, something may come and go. The physics engine breaks if a removed body is read.
    this.reconcile();
    this.#entities ??= [...this.records.values()];
    frame.entities = this.#entities;
    for (const tracked of frame.entities) tracked.read(frame.number);
    return frame;
  }
}
