import { type BehaviorCatalog, OBJECT_BEHAVIOR_CATALOG } from '#content/definitions/behaviorCatalog.ts';
import type { SignalInput } from '#content/definitions/signals.ts';
import type { JointSettings } from '#content/documents/assembly.ts';
import { runAll } from '#core/disposal.ts';
import { cloneData } from '#core/plainData.ts';
import type { V } from '#core/vector.ts';
import type { Actor } from '../world.ts';
import { type ActionResult, ObjectBehaviorRuntime } from './behaviorRuntime.ts';
import { type Blast, blastObjects } from './blast.ts';
import { holdChanges, tellChange } from './changes.ts';
import { createObject, type Placement } from './createObject.ts';
import { type ContactReport, damageObject, hitObject } from './damage.ts';
import { type EventContext, eventContext, type RuleContext } from './eventContext.ts';
import { type ObjectInteraction, objectInteraction } from './interaction.ts';
import { type JointInfo, joinObjects, jointList, removeJoint } from './joints.ts';
import { type ConnectionInfo, linkDoor, linkList, linkObjects, unlink } from './links.ts';
import { freezeObject, transformObject } from './moveObject.ts';
import type { ChangeName, ChangeValues } from './objectChange.ts';
import type { ObjectKeeper, PendingChange } from './objectKeeper.ts';
import type { ObjectHandle, ObjectJoint, ObjectLink, ObjectRecord, ObjectSnapshot } from './objectRecord.ts';
import { stepObjects } from './objectStep.ts';
import type { ObjectWorld } from './objectWorld.ts';
import { type ReleaseContext, releaseObject } from './release.ts';
import { removeObject } from './removeObject.ts';
import { pulse, signalObject } from './signals.ts';
import { snapshot } from './snapshot.ts';

/**
 * The things placed in one world: crates, lamps, switches, signs. Whoever places one holds its handle, which counts
 * by identity and until the object is removed. On a client the system stays empty.
 */
export class ObjectSystem implements ObjectKeeper {
  readonly world: ObjectWorld;
  readonly records = new Map<number, ObjectRecord>();
  readonly handles = new WeakMap<object, ObjectRecord>();
  readonly moving = new Set<ObjectRecord>();
  readonly links = new Map<number, ObjectLink>();
  readonly joints = new Map<number, ObjectJoint>();
  next = 1;
  nextLink = 1;
  nextJoint = 1;
  pendingEvents?: PendingChange[];
  readonly telling = { depth: 0, count: 0 };
  readonly behaviors = new ObjectBehaviorRuntime(this);

  constructor(world: ObjectWorld) {
    this.world = world;
  }

  has(handle: ObjectHandle): boolean {
    return this.handles.has(handle);
  }

  require(handle: ObjectHandle): ObjectRecord {
    const record = this.handles.get(handle);
    if (!record) throw new Error('Object does not belong to this round');
    return record;
  }

  /** The handles of all objects, in the order in which they were placed. */
  all(): ObjectHandle[] {
    return Array.from(this.records.values(), ({ handle }) => handle);
  }

  /** What rules can be made of. */
  catalog(): BehaviorCatalog {
    return cloneData(OBJECT_BEHAVIOR_CATALOG);
  }

  inspect(handle: ObjectHandle): ObjectSnapshot {
    return snapshot(this.require(handle));
  }

  create(definition: unknown, placement?: Placement): ObjectHandle {
    this.#needAuthority();
    return createObject(this, definition, placement);
  }

  remove(handle: ObjectHandle): void {
    removeObject(this, this.require(handle));
  }

  /** Ends a round. */
  clear(): void {
    runAll(
      this.all().map((handle) => () => {
        if (this.has(handle)) this.remove(handle);
      }),
      'Objects could not be removed',
    );
    this.links.clear();
  }

  transform(handle: ObjectHandle, changes: Omit<Placement, 'owner'> = {}): void {
    transformObject(this, this.require(handle), changes);
  }

  freeze(handle: ObjectHandle, value = true): void {
    freezeObject(this, this.require(handle), value);
  }

  /** Runs `work` and tells of its changes when it has succeeded, of none when it throws. */
  transaction<Result>(work: () => Result): Result {
    return holdChanges(this, work);
  }

  event<Name extends ChangeName>(
    record: ObjectRecord,
    name: Name,
    value?: ChangeValues[Name],
    context?: RuleContext,
  ): void {
    tellChange(this, record, name, value, context);
  }

  context(value?: unknown): EventContext {
    return eventContext(this.world, value);
  }

  /** Wires an object to another's input; answers the link's id. */
  connect(from: ObjectHandle, to: ObjectHandle, input: SignalInput = 'power'): number {
    return linkObjects(this, this.require(from), this.require(to), input);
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
    signalObject(this, this.#own(handle), input, value);
  }

  activate(handle: ObjectHandle, context?: object): void {
    pulse(this, this.#own(handle), 'activate', this.context(context));
  }

  /** Runs one action of the catalogue now. */
  action(handle: ObjectHandle, action: unknown, context?: object): ActionResult {
    return this.behaviors.execute(this.#own(handle), action, this.context(context));
  }

  /** Joins two objects where they stand; answers the joint's id. */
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
    return damageObject(this, this.#own(handle), amount, context);
  }

  impact(handle: ObjectHandle, report: ContactReport): void {
    hitObject(this, this.require(handle), report);
  }

  blast(position: V, blast: Blast): void {
    blastObjects(this, position, blast);
  }

  /** Breaks an object loose from its mounting. */
  release(handle: ObjectHandle, context?: ReleaseContext): boolean {
    return releaseObject(this, this.#own(handle), context);
  }

  /** What the interact key offers a character that looks at an object. */
  interaction(character: Actor): ObjectInteraction | undefined {
    return objectInteraction(this, character);
  }

  update(_dt?: number): void {
    if (this.world.remote) return;
    this.behaviors.update();
    stepObjects(this);
  }

  #own(handle: ObjectHandle): ObjectRecord {
    this.#needAuthority();
    return this.require(handle);
  }

  #needAuthority(): void {
    if (this.world.remote) throw new Error('Objects are server authoritative');
  }
}
