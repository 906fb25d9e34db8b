import type { V } from '#core/vector.ts';
import type { DoorSystem } from '../../doors/doorSystem.ts';
import type { DoorEvents, ObjectModels } from '../../doors/doorWorld.ts';
import type { RigidBody } from '../../physics/engine.ts';
import type { BodyRecord, PhysicsState, TargetHit } from '../../physics/physicsState.ts';
import type {
  Actor,
  HasCharacters,
  HasEvents,
  HasMap,
  HasMode,
  HasNavigation,
  HasRays,
  HasRemote,
  HasReplication,
  HasScene,
  HasTime,
  ModeScripts,
} from '../../world.ts';
import type { EventContext } from './eventContext.ts';
import type { ObjectEvents } from './objectChange.ts';
import type { ObjectRecord, ObjectSnapshot, ObjectVisual } from './objectRecord.ts';

export interface ObjectHooks {
  /** Return false to reject the damage. */
  canDamageObject(object: ObjectSnapshot, amount: number, context: EventContext): boolean | undefined;
  /** Return false to hide the object from the interact key. */
  canUseObject(character: Actor, object: ObjectSnapshot, action: 'use'): boolean | undefined;
}

export interface ObjectPhysics
  extends Pick<PhysicsState, 'R' | 'rw' | 'acc' | 'doorBodies' | 'constructionJoints' | 'swinging'> {
  /** False during initialization. */
  readonly ready: boolean;
  /** Drops the construction joints that were removed along with a body. */
  pruneConstructionJoints(): void;
  /** Applies an impulse along a direction, at a point or at the body's centre. */
  impulse(body: RigidBody, direction: V, amount: number, at?: V): void;
  /** The first loose thing along a unit direction. */
  rayProp(origin: V, direction: V, range: number): TargetHit<BodyRecord> | undefined;
}

/** On a server's client, the object's replicated state. */
export type ShownObject = Pick<ObjectRecord | ObjectSnapshot, 'definition' | 'on' | 'door'>;

export interface ObjectVisuals {
  object(object: ShownObject, models: ObjectModels): ObjectVisual;
}

export interface ObjectExplosion {
  readonly damage: number;
  /** Metres. */
  readonly radius: number;
  /** The impulse at the centre; by default derived from the damage. */
  readonly push?: number;
  readonly owner: Actor | null;
  /** The exploding object, excluded from its own blast. */
  readonly skipObject: ObjectRecord;
  /** The name of what exploded. */
  readonly weapon: string;
}

/** What the object system needs from its world. */
export interface ObjectWorld
  extends HasMap,
    HasNavigation,
    HasTime,
    HasCharacters,
    HasRays,
    HasEvents<ObjectEvents & DoorEvents>,
    HasMode<ObjectHooks & ModeScripts>,
    HasReplication,
    HasScene<ObjectVisuals>,
    HasRemote {
  /** Undefined if physics failed to start. */
  readonly physics?: ObjectPhysics;
  readonly doors: Pick<DoorSystem, 'byId' | 'create' | 'remove' | 'setOpen' | 'transform' | 'require'>;
  readonly objectModels: ObjectModels;
  /** Damages and pushes everything nearby, including this system's objects. */
  explode(position: V, explosion: ObjectExplosion): void;
}
