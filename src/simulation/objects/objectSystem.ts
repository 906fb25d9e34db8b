import {
  type BehaviorCatalog,
  OBJECT_BEHAVIOR_CATALOG,
} from '#content/definitions/objects/behaviorCatalog.ts';
import type { SignalInput } from '#content/definitions/objects/signals.ts';
import type { JointSettings } from '#content/documents/assembly.ts';
import { runAll } from '#core/disposal.ts';
import { cloneData } from '#core/plainData.ts';
import { requireAuthority } from '#core/serverAuthority.ts';
import type { V } from '#core/vector.ts';
import type { Actor } from '../world.ts';
import { type ActionResult, ObjectBehaviorRuntime } from './behaviors/behaviorRuntime.ts';
import { ExplosionQueue } from './behaviors/explosionQueue.ts';
import { type Blast, blastObjects } from './lifecycle/blast.ts';
import { createObject, type ObjectPlacement } from './lifecycle/createObject.ts';
import { type ContactReport, damageObject, hitObject } from './lifecycle/damage.ts';
import { freezeObject, transformObject } from './lifecycle/moveObject.ts';
import { type ReleaseContext, releaseObject } from './lifecycle/release.ts';
import { removeObject } from './lifecycle/removeObject.ts';
import { followBodies, stepObjects } from './objectStep.ts';
import { type JointInfo, joinObjects, jointList, removeJoint } from './physics/joints.ts';
import { type ObjectInteraction, objectInteraction } from './signals/interaction.ts';
import { type ConnectionInfo, linkDoor, linkList, linkObjects, unlink } from './signals/links.ts';
import { followDoor, pulse, signalObject } from './signals/signals.ts';
import { deferChanges, emitChange } from './state/changeEvents.ts';
import { type EventContext, eventContext, type RuleContext } from './state/eventContext.ts';
import type { ChangeName, ChangeValues } from './state/objectChange.ts';
import type {
  ObjectHandle,
  ObjectJoint,
  ObjectLink,
  ObjectRecord,
  ObjectSnapshot,
  PlacedObject,
} from './state/objectRecord.ts';
import type { ObjectStore, PendingChange } from './state/objectStore.ts';
import type { ObjectWorld } from './state/objectWorld.ts';
import { snapshot } from './state/snapshot.ts';

/**
 * The placed objects of one world: crates, lamps, switches, signs. Callers refer to them by handles, which are compared
 * by identity and valid until removal. A client has only `replicas`.
 */
export class ObjectSystem implements ObjectStore {
  readonly world: ObjectWorld;
  readonly records = new Map<number, ObjectRecord>();
  /** The server's objects by id, as a client knows them. */
  readonly replicas = new Map<number, PlacedObject>();
  readonly handles = new WeakMap<object, ObjectRecord>();
  readonly moving = new Set<ObjectRecord>();
  readonly links = new Map<number, ObjectLink>();
  readonly joints = new Map<number, ObjectJoint>();
  next = 1;
  nextLink = 1;
  nextJoint = 1;
  pendingEvents?: PendingChange[];
  readonly delivery = { depth: 0, count: 0 };
  readonly behaviors = new ObjectBehaviorRuntime(this);
  readonly explosions = new ExplosionQueue();

  constructor(world: ObjectWorld) {
    this.world = world;
    world.events.on('doorChanged', ({ door }) => followDoor(this, door.id));
  }

  /** All objects by id, also on a client. */
  get placed(): ReadonlyMap<number, PlacedObject> {
    return this.world.remote ? this.replicas : this.records;
  }

  has(handle: ObjectHandle): boolean {
    return this.handles.has(handle);
  }

  require(handle: ObjectHandle): ObjectRecord {
    const record = this.handles.get(handle);
    if (!record) throw new Error('Object does not belong to this round');
    return record;
  }

  /** The handles of all objects, in creation order. */
  all(): ObjectHandle[] {
    return Array.from(this.records.values(), ({ handle }) => handle);
  }

  /** The events, conditions and actions available to rules. */
  catalog(): BehaviorCatalog {
    return cloneData(OBJECT_BEHAVIOR_CATALOG);
  }

  inspect(handle: ObjectHandle): ObjectSnapshot {
    return snapshot(this.require(handle));
  }

  create(definition: unknown, placement?: ObjectPlacement): ObjectHandle {
    this.#assertAuthority();
    return createObject(this, definition, placement);
  }

  remove(handle: ObjectHandle): void {
    removeObject(this, this.require(handle));
  }

  /** Removes all objects at the end of a round. */
  clear(): void {
    runAll(
      this.all().map((handle) => () => {
        if (this.has(handle)) this.remove(handle);
      }),
      'Objects could not be removed',
    );
    this.links.clear();
    this.explosions.clear();
  }

  transform(handle: ObjectHandle, changes: Omit<ObjectPlacement, 'owner'> = {}): void {
    transformObject(this, this.require(handle), changes);
  }

  freeze(handle: ObjectHandle, value = true): void {
    freezeObject(this, this.require(handle), value);
  }

  /** Runs `work` and emits its change events only if it succeeds. */
  transaction<Result>(work: () => Result): Result {
    return deferChanges(this, work);
  }

  event<Name extends ChangeName>(
    record: ObjectRecord,
    name: Name,
    value?: ChangeValues[Name],
    context?: RuleContext,
  ): void {
    emitChange(this, record, name, value, context);
  }

  context(value?: unknown): EventContext {
    return eventContext(this.world, value);
  }

  /** Links an object to another's input; returns the link's id. */
  connect(
    from: ObjectHandle,
    to: ObjectHandle,
    input: SignalInput = 'power',
    followsPower?: boolean,
  ): number {
    return linkObjects(this, this.require(from), this.require(to), input, followsPower);
  }

  connectDoor(from: ObjectHandle, door: string): number {
    return linkDoor(this, this.require(from), door);
  }

  disconnect(id: number): void {
    unlink(this, id);
  }

  connections(): ConnectionInfo[] {
    return linkList(this);
  }

  signal(handle: ObjectHandle, input: SignalInput, value = true): void {
    signalObject(this, this.#requireAuthoritative(handle), input, value);
  }

  activate(handle: ObjectHandle, context?: object): void {
    pulse(this, this.#requireAuthoritative(handle), 'activate', this.context(context));
  }

  /** Runs one action of the catalogue now. */
  action(handle: ObjectHandle, action: unknown, context?: object): ActionResult {
    return this.behaviors.execute(this.#requireAuthoritative(handle), action, this.context(context));
  }

  /** Joins two objects in their current poses; returns the joint's id. */
  joint(from: ObjectHandle, to: ObjectHandle, settings?: Partial<JointSettings>): number {
    return joinObjects(this, this.require(from), this.require(to), settings);
  }

  removeJoint(id: number): void {
    removeJoint(this, id);
  }

  jointList(): JointInfo[] {
    return jointList(this);
  }

  damage(handle: ObjectHandle, amount: number, context?: object): boolean {
    return damageObject(this, this.#requireAuthoritative(handle), amount, context);
  }

  impact(handle: ObjectHandle, report: ContactReport): void {
    hitObject(this, this.require(handle), report);
  }

  blast(position: V, blast: Blast): void {
    blastObjects(this, position, blast);
  }

  /** Detaches an object from its mounting. */
  release(handle: ObjectHandle, context?: ReleaseContext): boolean {
    return releaseObject(this, this.#requireAuthoritative(handle), context);
  }

  /** The interaction for the object that the character looks at. */
  interaction(character: Actor): ObjectInteraction | undefined {
    return objectInteraction(this, character);
  }

  update(_dt?: number): void {
    if (this.world.remote) return;
    this.explosions.update();
    this.behaviors.update();
    stepObjects(this);
  }

  /** Moves the objects to where physics has moved their bodies. */
  followBodies(): void {
    if (!this.world.remote) followBodies(this);
  }

  #requireAuthoritative(handle: ObjectHandle): ObjectRecord {
    this.#assertAuthority();
    return this.require(handle);
  }

  #assertAuthority(): void {
    requireAuthority(this.world, 'Objects');
  }
}
