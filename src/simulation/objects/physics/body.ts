import type {
  ObjectDefinition,
  ObjectPhysics as Settings,
} from '#content/definitions/objects/objectDefinition.ts';
import { collisionGroup, G } from '../../physics/collisionGroups.ts';
import type { Collider, ColliderDesc, Engine, RigidBody } from '../../physics/engine.ts';
import type { ObjectRecord } from '../state/objectRecord.ts';
import type { ObjectPhysics } from '../state/objectWorld.ts';
import { orientation } from '../state/pose.ts';
import { shapesOf } from './shapes.ts';

/** Objects are in the prop group, so prop queries find them, and collide with everything. */
const SOLID_GROUPS = collisionGroup(G.PROP, 0xffff);
const NO_COLLISION_GROUPS = collisionGroup(0, 0);
/** The threshold for contact force events. */
const MIN_CONTACT_FORCE_NEWTONS = 1;

/** Creates a rigid body for the object, at its current pose. */
export function createBody(
  physics: ObjectPhysics,
  { definition, position, rotation }: ObjectRecord,
  mode: 'fixed' | 'dynamic',
): RigidBody {
  const { R, rw } = physics;
  const bodyDesc = R.RigidBodyDesc[mode]()
    .setTranslation(...position)
    .setRotation(orientation(rotation));
  const body = rw.createRigidBody(bodyDesc);
  try {
    shapeBody(physics, body, definition);
  } catch (failure) {
    rw.removeRigidBody(body);
    throw failure;
  }
  return body;
}

/** Replaces the body's colliders. Its joints and whoever holds it keep the body. */
export function shapeBody({ R, rw }: ObjectPhysics, body: RigidBody, definition: ObjectDefinition): void {
  const colliders = collidersOf(R, definition);
  while (body.numColliders() > 0) rw.removeCollider(body.collider(0), true);
  for (const collider of colliders) rw.createCollider(collider, body);
}

/** The colliders of the object's shapes, which share its mass by volume. */
function collidersOf(engine: Engine, definition: ObjectDefinition): ColliderDesc[] {
  const { physics } = definition;
  const shapes = shapesOf(engine, definition);
  const total = shapes.reduce((sum, { volume }) => sum + volume, 0);
  return shapes.map(({ collider, volume }) => {
    collider
      .setMass((physics.mass * volume) / total)
      .setCollisionGroups(physics.collision ? SOLID_GROUPS : NO_COLLISION_GROUPS);
    applySurfaceSettings(engine, collider, physics);
    return collider;
  });
}

/** Sets friction and restitution, and enables contact force events. */
export function applySurfaceSettings(
  { ActiveEvents }: Engine,
  surface: Collider | ColliderDesc,
  { friction, restitution }: Settings,
): void {
  surface.setFriction(friction);
  surface.setRestitution(restitution);
  surface.setActiveEvents(ActiveEvents.CONTACT_FORCE_EVENTS);
  surface.setContactForceEventThreshold(MIN_CONTACT_FORCE_NEWTONS);
}
