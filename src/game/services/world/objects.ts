import type { BehaviorCatalog, ObjectAction } from '#content/definitions/objects/behaviorCatalog.ts';
import type { DamageSource, ObjectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import type { SignalInput } from '#content/definitions/objects/signals.ts';
import type { JointSettings } from '#content/documents/assembly.ts';
import { isRecord } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { ActionResult } from '#simulation/objects/behaviors/behaviorRuntime.ts';
import type { ObjectPlacement } from '#simulation/objects/lifecycle/createObject.ts';
import type { JointInfo } from '#simulation/objects/physics/joints.ts';
import type { ConnectionInfo } from '#simulation/objects/signals/links.ts';
import type { ObjectHandle, ObjectSnapshot } from '#simulation/objects/state/objectRecord.ts';
import type { ActorRef } from '../characters/actorHandles.ts';
import type { ServiceContext } from '../serviceContext.ts';

/** The cause of an event on an object. */
export interface ObjectCause {
  /** Default "script". */
  readonly source?: DamageSource;
  readonly instigator?: ActorRef;
  readonly position?: Vector3Tuple;
}

/** The objects placed in the round: crates, lamps, switches, signs. */
export interface ObjectServices {
  has(object: ObjectHandle): boolean;
  /** The building blocks of object behaviour rules. */
  catalog(): BehaviorCatalog;
  /** Sends the object a pulse for its rules. It doesn't switch a switch: `signal` does. */
  activate(object: ObjectHandle, cause?: ObjectCause): void;
  /** Runs one action from the catalogue. */
  action(object: ObjectHandle, action: ObjectAction, cause?: ObjectCause): ActionResult;
  /** Detaches the object from its mounting. */
  release(
    object: ObjectHandle,
    cause?: ObjectCause & { /** Makes it immune to damage. */ readonly disableDamage?: boolean },
  ): ActionResult;
  /** The object definitions that can be created. */
  definitions(): ({ id: string; owner: string } & ObjectDefinition)[];
  /** Places an object of a defined kind, such as "engine.crate". Its `position` is [x, y, z], the middle of its box. */
  create(id: string, placement?: ObjectPlacement): ObjectHandle;
  all(): ObjectHandle[];
  inspect(object: ObjectHandle): ObjectSnapshot;
  transform(object: ObjectHandle, changes: Omit<ObjectPlacement, 'owner'>): void;
  /** Freezes the object in place, or unfreezes it. */
  freeze(object: ObjectHandle, isFrozen?: boolean): void;
  /**
   * Does what a wire would: "on", "off" and "toggle" switch the object, "power" to `value`, and "activate" and
   * "deactivate" are pulses for its rules.
   */
  signal(object: ObjectHandle, input: SignalInput, value?: boolean): void;
  /** Returns the connection id. */
  connect(from: ObjectHandle, to: ObjectHandle, input?: SignalInput): number;
  connectDoor(from: ObjectHandle, door: string): number;
  disconnect(connection: number): void;
  connections(): ConnectionInfo[];
  /** Joins two objects at their current positions. Returns the joint id. */
  joint(from: ObjectHandle, to: ObjectHandle, settings?: Partial<JointSettings>): number;
  joints(): JointInfo[];
  removeJoint(joint: number): void;
  /** Returns whether the object took damage. */
  damage(object: ObjectHandle, amount: number, cause?: ObjectCause): boolean;
  remove(object: ObjectHandle): void;
}

export function createObjectServices(context: ServiceContext): ObjectServices {
  const { world, active } = context;
  const objects = () => {
    active();
    return world.objects;
  };
  const because = (cause?: ObjectCause) => resolveCause(context, cause);

  return Object.freeze<ObjectServices>({
    has: (object) => objects().has(object),
    catalog: () => objects().catalog(),
    activate: (object, cause) => objects().activate(object, because(cause)),
    action: (object, action, cause) => objects().action(object, action, because(cause)),
    release: (object, cause) =>
      objects().action(
        object,
        { type: 'release', disableDamage: cause?.disableDamage ?? false },
        because(cause),
      ),
    definitions() {
      active();
      return world.objectDefinitions.list();
    },
    create(id, { position, rotation, renderScale, renderTint, owner } = {}) {
      active();
      const placement = { position, rotation, renderScale, renderTint, owner };
      return world.objects.create(world.objectDefinitions.get(id), placement);
    },
    all: () => objects().all(),
    inspect: (object) => objects().inspect(object),
    transform: (object, { position, rotation, renderScale, renderTint } = {}) =>
      objects().transform(object, { position, rotation, renderScale, renderTint }),
    freeze: (object, isFrozen = true) => objects().freeze(object, isFrozen),
    signal: (object, input, value = true) => objects().signal(object, input, value),
    connect: (from, to, input = 'power') => objects().connect(from, to, input),
    connectDoor: (from, door) => objects().connectDoor(from, door),
    disconnect: (connection) => objects().disconnect(connection),
    connections: () => objects().connections(),
    joint: (from, to, settings) => objects().joint(from, to, settings),
    joints: () => objects().jointList(),
    removeJoint: (joint) => objects().removeJoint(joint),
    damage: (object, amount, cause) => objects().damage(object, amount, because(cause)),
    remove: (object) => objects().remove(object),
  });
}

/** Resolves the instigator's handle. The object system validates the other fields. */
function resolveCause({ active, actor, handles }: ServiceContext, cause: ObjectCause = {}): object {
  active();
  if (!isRecord(cause)) return cause;
  const { source, instigator, position } = cause as ObjectCause;
  return {
    source,
    position,
    instigator: instigator == null ? undefined : actor(handles.resolve(instigator)),
  };
}
