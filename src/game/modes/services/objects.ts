import type { BehaviorCatalog, ObjectAction } from '#content/definitions/behaviorCatalog.ts';
import type { DamageSource, ObjectDefinition } from '#content/definitions/objectDefinition.ts';
import type { SignalInput } from '#content/definitions/signals.ts';
import type { JointSettings } from '#content/documents/assembly.ts';
import type { Triple } from '#content/documents/mapDocument.ts';
import { isRecord } from '#core/plainData.ts';
import type { ActionResult } from '#simulation/objects/behaviorRuntime.ts';
import type { Placement } from '#simulation/objects/createObject.ts';
import type { JointInfo } from '#simulation/objects/joints.ts';
import type { ConnectionInfo } from '#simulation/objects/links.ts';
import type { ObjectHandle, ObjectSnapshot } from '#simulation/objects/objectRecord.ts';
import type { Somebody } from './actorHandles.ts';
import type { ServiceContext } from './serviceContext.ts';

/** Who or what is behind something that happens to an object. */
export interface ObjectCause {
  /** "script" when missing. */
  readonly source?: DamageSource;
  readonly instigator?: Somebody;
  readonly position?: Triple;
}

/** The things placed in the round: crates, lamps, switches, signs. */
export interface ObjectServices {
  has(object: ObjectHandle): boolean;
  /** What rules of objects can be made of. */
  catalog(): BehaviorCatalog;
  /** Sends it a pulse. */
  activate(object: ObjectHandle, cause?: ObjectCause): void;
  /** Has it do one thing of the catalogue. */
  action(object: ObjectHandle, action: ObjectAction, cause?: ObjectCause): ActionResult;
  /** Breaks it loose from its mounting. */
  release(
    object: ObjectHandle,
    cause?: ObjectCause & { /** From now on it takes none. */ readonly disableDamage?: boolean },
  ): ActionResult;
  /** The kinds of objects that can be created. */
  definitions(): ({ id: string; owner: string } & ObjectDefinition)[];
  create(definition: string, placement?: Placement): ObjectHandle;
  all(): ObjectHandle[];
  inspect(object: ObjectHandle): ObjectSnapshot;
  transform(object: ObjectHandle, changes: Omit<Placement, 'owner'>): void;
  /** Fixes it where it is, or lets it move again. */
  freeze(object: ObjectHandle, isFrozen?: boolean): void;
  signal(object: ObjectHandle, input: SignalInput, value?: boolean): void;
  /** Answers the id of the connection. */
  connect(from: ObjectHandle, to: ObjectHandle, input?: SignalInput): number;
  connectDoor(from: ObjectHandle, door: string): number;
  disconnect(connection: number): void;
  connections(): ConnectionInfo[];
  /** Joins two objects where they stand. Answers the id of the joint. */
  joint(from: ObjectHandle, to: ObjectHandle, settings?: Partial<JointSettings>): number;
  joints(): JointInfo[];
  removeJoint(joint: number): void;
  /** Answers whether it took any. */
  damage(object: ObjectHandle, amount: number, cause?: ObjectCause): boolean;
  remove(object: ObjectHandle): void;
}

export function objectFamily(context: ServiceContext): ObjectServices {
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

/** The cause as the objects know it. What else is wrong with it, they say themselves. */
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
