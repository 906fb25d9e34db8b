import type { ObjectPhysics as Settings } from '#content/definitions/objectDefinition.ts';
import { collisionGroup, G } from '../physics/collisionGroups.ts';
import type { Collider, ColliderDesc, Engine, RigidBody } from '../physics/engine.ts';
import type { ObjectRecord } from './objectRecord.ts';
import type { ObjectPhysics } from './objectWorld.ts';
import { orientation } from './pose.ts';

/** Whoever looks for props finds objects too, and they meet everything. */
const SOLID = collisionGroup(G.PROP, 0xffff);
const HOLLOW = collisionGroup(0, 0);
/** The engine reports contacts from so many newtons on. */
const LEAST_FORCE = 1;

/** A body that fills the object's box where it stands. */
export function createBody(
  { R, rw }: ObjectPhysics,
  { definition, position, rotation }: ObjectRecord,
  mode: 'fixed' | 'dynamic',
): RigidBody {
  const { size, physics } = definition;
  const [width, height, depth] = size;
  const place = R.RigidBodyDesc[mode]()
    .setTranslation(...position)
    .setRotation(orientation(rotation));
  const body = rw.createRigidBody(place);
  try {
    const box = R.ColliderDesc.cuboid(width / 2, height / 2, depth / 2)
      .setMass(physics.mass)
      .setCollisionGroups(physics.collision ? SOLID : HOLLOW);
    giveSurface(R, box, physics);
    rw.createCollider(box, body);
  } catch (failure) {
    rw.removeRigidBody(body);
    throw failure;
  }
  return body;
}

/** How the surface grips and bounces, and that its contacts are reported. */
export function giveSurface(
  { ActiveEvents }: Engine,
  surface: Collider | ColliderDesc,
  { friction, restitution }: Settings,
): void {
  surface.setFriction(friction);
  surface.setRestitution(restitution);
  surface.setActiveEvents(ActiveEvents.CONTACT_FORCE_EVENTS);
  surface.setContactForceEventThreshold(LEAST_FORCE);
}
