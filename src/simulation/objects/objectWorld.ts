import type { V } from '#core/vector.ts';
import type { DoorSystem } from '../doors/doorSystem.ts';
import type { ObjectModels } from '../doors/doorWorld.ts';
import type { RigidBody } from '../physics/engine.ts';
import type { PhysicsState } from '../physics/physicsState.ts';
import type {
  Actor,
  HasEvents,
  HasMap,
  HasMode,
  HasPeople,
  HasRays,
  HasReplication,
  HasScene,
  HasTime,
  HasWays,
  MayBeRemote,
  ModeScripts,
} from '../world.ts';
import type { EventContext } from './eventContext.ts';
import type { ObjectEvents } from './objectChange.ts';
import type { ObjectRecord, ObjectSnapshot, ObjectVisual } from './objectRecord.ts';

export interface ObjectHooks {
  /** False refuses the damage. */
  canDamageObject(object: ObjectSnapshot, amount: number, context: EventContext): boolean | undefined;
  /** False keeps the object out of what the interact key offers. */
  canUseObject(character: Actor, object: ObjectSnapshot, action: 'use'): boolean | undefined;
}

export interface ObjectPhysics extends Pick<PhysicsState, 'R' | 'rw' | 'doorBodies' | 'constructionJoints'> {
  /** False while it is still being built. */
  readonly ready: boolean;
  /** Forgets the construction joints that went with one of their bodies. */
  pruneConstructionJoints(): void;
  /** Pushes a body along a direction, at a point or at its centre. */
  impulse(body: RigidBody, direction: V, amount: number, at?: V): void;
}

export interface ObjectVisuals {
  object(record: ObjectRecord, models: ObjectModels): ObjectVisual;
}

export interface ObjectExplosion {
  readonly damage: number;
  /** Metres. */
  readonly radius: number;
  /** The impulse at the centre; by the damage when missing. */
  readonly push?: number;
  readonly owner: Actor | null;
  /** The object that explodes, which its own blast leaves out. */
  readonly skipObject: ObjectRecord;
}

/** What the objects ask of their world. */
export interface ObjectWorld
  extends HasMap,
    HasWays,
    HasTime,
    HasPeople,
    HasRays,
    HasEvents<ObjectEvents>,
    HasMode<ObjectHooks & ModeScripts>,
    HasReplication,
    HasScene<ObjectVisuals>,
    MayBeRemote {
  /** Missing where physics did not start. */
  readonly physics?: ObjectPhysics;
  readonly doors: Pick<DoorSystem, 'byId' | 'create' | 'remove' | 'setOpen' | 'transform' | 'require'>;
  readonly objectModels: ObjectModels;
  /** Harms and pushes everybody and everything near, this system's objects among them. */
  explode(position: V, explosion: ObjectExplosion): void;
}
