import type {
  ObjectDefinition,
  ObjectPhysics as Settings,
} from '#content/definitions/objects/objectDefinition.ts';
import { assetCollision, solidBoxes } from '#content/documents/creatorProps.ts';
import { Euler, Quaternion } from '#scene/three.ts';
import { collisionGroup, G } from '../../physics/collisionGroups.ts';
import type { Collider, ColliderDesc, Engine, RigidBody } from '../../physics/engine.ts';
import type { ObjectRecord } from '../state/objectRecord.ts';
import type { ObjectPhysics } from '../state/objectWorld.ts';
import { orientation } from '../state/pose.ts';

/** Objects are in the prop group, so prop queries find them, and collide with everything. */
const SOLID_GROUPS = collisionGroup(G.PROP, 0xffff);
const NO_COLLISION_GROUPS = collisionGroup(0, 0);
/** The threshold for contact force events. */
const MIN_CONTACT_FORCE_NEWTONS = 1;

/** Creates a rigid body for the object, at its current pose. */
export function createBody(
  { R, rw }: ObjectPhysics,
  { definition, position, rotation }: ObjectRecord,
  mode: 'fixed' | 'dynamic',
): RigidBody {
  const bodyDesc = R.RigidBodyDesc[mode]()
    .setTranslation(...position)
    .setRotation(orientation(rotation));
  const body = rw.createRigidBody(bodyDesc);
  try {
    for (const collider of collidersOf(R, definition)) rw.createCollider(collider, body);
  } catch (failure) {
    rw.removeRigidBody(body);
    throw failure;
  }
  return body;
}

/** The box of the object, unless its asset has a closer shape. */
function collidersOf(engine: Engine, definition: ObjectDefinition): ColliderDesc[] {
  const { physics } = definition;
  const shapes = shapesOf(engine, definition);
  const volume = shapes.reduce((sum, [, part]) => sum + part, 0);
  return shapes.map(([shape, part]) => {
    shape
      .setMass((physics.mass * part) / volume)
      .setCollisionGroups(physics.collision ? SOLID_GROUPS : NO_COLLISION_GROUPS);
    applySurfaceSettings(engine, shape, physics);
    return shape;
  });
}

/** Each shape with its volume. */
function shapesOf({ ColliderDesc }: Engine, definition: ObjectDefinition): [ColliderDesc, number][] {
  const { size, assetYaw = 0 } = definition;
  const [width, height, depth] = size;
  const cuboid = (x: number, y: number, z: number): [ColliderDesc, number] => [
    ColliderDesc.cuboid(x / 2, y / 2, z / 2),
    x * y * z,
  ];
  const collision = assetCollision(definition);
  if (collision === 'wheel') {
    // The engine's cylinders stand upright.
    const isSideways = Math.abs(Math.sin(assetYaw)) > 0.5;
    const axle = isSideways ? depth : width;
    const lying = new Quaternion().setFromEuler(
      isSideways ? new Euler(Math.PI / 2) : new Euler(0, 0, Math.PI / 2),
    );
    return [[ColliderDesc.cylinder(axle / 2, height / 2).setRotation(lying), 1]];
  }
  if (collision !== 'footprint') return [cuboid(width, height, depth)];
  return solidBoxes(definition).map((box) => {
    const [shape, volume] = cuboid(box.width, box.high - box.low, box.depth);
    return [shape.setTranslation(box.x, (box.low + box.high - height) / 2, box.z), volume];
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
