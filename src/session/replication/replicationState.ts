import type { CleanUp } from '#core/disposal.ts';
import { captureGrowth, type Restorable } from '#core/restorable.ts';
import { copyFields } from './copyState.ts';
import type { EntityChange } from './entityChange.ts';
import type { SnapshotEntity, StateSnapshot } from './packets.ts';
import type { ReplicatedWorld, TrackedEntity } from './replicatedWorld.ts';
import { type Look, readAll, type SnapshotFrame, type SnapshotOptions, seeAll } from './snapshot.ts';
import { StateStream } from './stateStream.ts';
import { type StateSchema, type StateType, stateType, type Viewer } from './stateType.ts';

/** What has left the game may stand in its list for a while yet. */
interface Listed {
  readonly removed?: boolean;
  readonly taken?: boolean;
}

/**
 * What players on other machines may know of a world. Types declare which fields of which entities are told, and to
 * whom; nothing else ever leaves the world.
 */
export class ReplicationState<World extends ReplicatedWorld = ReplicatedWorld, Person extends Viewer = Viewer>
  implements Restorable
{
  readonly world: World;
  /** No id is ever given twice, whatever became of who had it. */
  nextId = 1;
  /** Rises with every round of the world. */
  round = 0;
  /** Of the last snapshot. */
  sequence = 0;
  readonly types = new Map<string, StateType>();
  /** All that is told of now, by rising network id. */
  readonly records = new Map<number, TrackedEntity>();
  readonly sources = new Map<string, () => Iterable<object>>();
  /** Of all that ever was tracked. */
  readonly #handles = new WeakMap<object, TrackedEntity>();
  #pass = 0;
  /** Rises whenever a record comes or goes. */
  #revision = 0;

  constructor(world: World) {
    this.world = world;
  }

  /** Entities come and go with their lists: only those of types that are taken back are dropped. */
  capture(): CleanUp {
    const shrink = captureGrowth(this.types, this.sources);
    return () => {
      shrink();
      for (const tracked of this.records.values()) if (!this.types.has(tracked.type.id)) this.#drop(tracked);
    };
  }

  define<Entity extends object>(type: string, schema: StateSchema<Entity, World, Person>): void {
    this.types.set(type, stateType(type, schema as StateSchema, this.types));
  }

  /** Keeps to a list from now on: who is new in it is tracked, who has left it is dropped. */
  source(type: string, list: () => Iterable<object>): void {
    if (!this.types.has(type) || this.sources.has(type)) throw new Error(`Invalid state source: ${type}`);
    this.sources.set(type, list);
  }

  /** Starts to tell of an entity; answers its network id. */
  track(type: string, entity: object): number {
    const tracked = this.#admit(type, entity);
    if (typeof tracked === 'string') throw new Error(tracked);
    return tracked.id;
  }

  /** For good: an entity that was dropped can't come back. */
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

  /** Brings the records in line with the lists. What can't be tracked is left out, and never in anybody's way. */
  reconcile(): void {
    const { guard } = this.world;
    const pass = ++this.#pass;
    let unread: Set<string> | undefined;
    for (const [type, list] of this.sources) {
      try {
        for (const entity of list()) {
          const { removed, taken } = entity as Listed;
          if (removed || taken) continue;
          const tracked = this.#admit(type, entity);
          if (typeof tracked === 'string') guard.log(`Players are not told of a "${type}"`, tracked);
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

  /** The next round has entities of its own, unless those of the last one stay. */
  beginRound({ retainEntities = false }: { retainEntities?: boolean } = {}): void {
    if (!retainEntities) this.#clear();
    this.round++;
  }

  dispose(): void {
    this.#clear();
    this.sources.clear();
  }

  /** Made once a tick, and handed to the snapshots of everybody. */
  frame(): SnapshotFrame {
    this.#check();
    this.reconcile();
    const { world, round, records } = this;
    return { tick: world.tick, round, readings: readAll(records.values(), world), revision: this.#revision };
  }

  /** All that the viewer may see now; without one, what anybody may. */
  snapshot(viewer?: Person, options: SnapshotOptions = {}): StateSnapshot {
    const { sights, ...head } = this.#look(viewer, options);
    return { ...head, entities: sights.map(({ entity }) => entity) };
  }

  /** Packets of whole entities for one character, or for nobody in particular. */
  stream(viewer?: Person): StateStream<SnapshotEntity> {
    return new StateStream({
      viewer: () => viewer,
      look: (_viewer, options) => this.#look(viewer, options),
      change(sight, before) {
        const entity = sight.changeFrom(before);
        return entity && { ...entity, fields: copyFields(entity.fields) };
      },
    });
  }

  /** Packets for the connection of a participant, through all rounds and bodies: a new body starts a new stream. */
  follow(participant: { readonly character?: Person | undefined }): StateStream<EntityChange> {
    return new StateStream({
      // A body may be gone before its participant gets another one.
      viewer: () => (this.world.hasCharacter(participant.character) ? participant.character : undefined),
      look: (viewer, options) => this.#look(viewer, options),
      change: (sight, before) => sight.deltaFrom(before),
    });
  }

  /** The record of an entity, made when it is new; or why there can't be one. */
  #admit(type: string, entity: object): TrackedEntity | string {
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
    const tracked = { id, type: declared, entity, sights: [], constants: [], pass: 0 };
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
    tracked.sights = [];
    tracked.constants.length = 0;
  }

  #clear(): void {
    for (const tracked of this.records.values()) this.#drop(tracked);
  }

  #check(): void {
    if (this.world.disposed) throw new Error('Cannot snapshot a disposed world');
  }

  #look(viewer: Viewer | undefined, { frame, interest }: SnapshotOptions): Look {
    this.#check();
    const { world, round } = this;
    if (viewer && !world.hasCharacter(viewer)) {
      throw new Error('Viewer must be a current character in this world');
    }
    const isUsable = frame?.tick === world.tick && frame.round === round;
    const current = isUsable ? frame : this.frame();
    if (current.revision !== this.#revision) {
      current.readings = readAll(this.records.values(), world, current.readings);
      current.revision = this.#revision;
    }
    const sights = seeAll(current.readings, viewer, interest);
    const { tick, time } = world;
    return { version: 1, round, sequence: ++this.sequence, tick, time, sights };
  }
}
