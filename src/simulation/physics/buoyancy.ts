// Buoyancy and water drag. Floating bodies get more lift than their weight; the rest sink slowly.
import { assetCollision } from '#content/documents/creatorProps.ts';
import { PHYSICS } from '#content/stock/physics.ts';
import { flatDistance } from '#core/math.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import type { RigidBody } from './engine.ts';
import type { PhysicsState } from './physicsState.ts';
import type { PhysicsWorld } from './physicsWorld.ts';

/** Lift as a multiple of the body's weight. */
const FLOATING_BUOYANCY = 1.6;
const SINKING_BUOYANCY = 0.6;
/** Metres under the surface from which water acts in full. Without a gradual start, floating things would tremble. */
const FULL_DEPTH = 0.02;
/** The fraction of velocity kept per step. */
const HORIZONTAL_RETENTION = 0.97;
const VERTICAL_RETENTION = 0.9;
/** Of the angular velocity of floating objects. */
const SPIN_RETENTION = 0.95;
/** Metres around the walkable deck. The hull's box also holds water, beside the bow and the stern. */
const DECK_MARGIN = 0.45;

/** Of the box around a world object, in kg/m³. Wooden ones float, and steel ones sink. */
const MAX_FLOATING_DENSITY = 500;

const UP = new V(0, 1, 0);
const up = new V();
const turn = new Quaternion();
const centre = new V();
const velocity = new V();
const wet = new V();
const local = new V();
const onDeck = new V();

export function floatBodies({ props, piles, world }: PhysicsState, dt: number): void {
  for (const { body, def } of props) if (!body.isSleeping()) floatBody(world, body, !!def.floats, dt);
  // Dropped items float whatever they are, so that swimmers don't lose them.
  for (const body of piles.values()) if (!body.isSleeping()) floatBody(world, body, true, dt);
  for (const { body, definition } of world.objects.moving) {
    if (!body?.isValid() || !body.isDynamic() || body.isSleeping()) continue;
    const [width, height, depth] = definition.size;
    const isLight = definition.physics.mass < MAX_FLOATING_DENSITY * width * height * depth;
    const isInWater = floatBody(world, body, isLight, dt);
    // Wheels would turn flat, and tip over the cart that they are on.
    if (isInWater && isLight && assetCollision(definition) !== 'wheel') keepLevel(body, definition.size, dt);
  }
}

/** Whether a boat's hull keeps the water away from a point, such as that of a load on a deck below the waves. */
const isAboard = ({ boats }: PhysicsWorld, point: V): boolean =>
  boats.some(
    (boat) =>
      boat.afloat &&
      boat.pos.distanceToSquared(point) < boat.hullRadius ** 2 &&
      boat.inHull(boat.toLocal(point, local)) &&
      flatDistance(local, boat.clampToDeck(local, onDeck)) < DECK_MARGIN,
  );

/** Returns whether the body is in the water. */
function floatBody(world: PhysicsWorld, body: RigidBody, floats: boolean, dt: number): boolean {
  body.translation(centre);
  const depth = world.waveHeight(centre.x, centre.z) - centre.y;
  if (depth < 0 || isAboard(world, centre)) return false;
  body.linvel(velocity);
  wet.copy(velocity).multiplyScalar(HORIZONTAL_RETENTION);
  wet.y =
    (velocity.y + PHYSICS.bodyGravity * (floats ? FLOATING_BUOYANCY : SINKING_BUOYANCY) * dt) *
    VERTICAL_RETENTION;
  velocity.lerp(wet, Math.min(1, depth / FULL_DEPTH));
  // Floating bodies stay awake to follow the waves. Sunken ones may sleep.
  body.setLinvel(velocity, floats);
  return true;
}

/** Turns the broadest side of a box up. Otherwise a lamp at the edge of a raft would capsize it. */
function keepLevel(body: RigidBody, size: Vector3Tuple, dt: number): void {
  const [thickness = 0, width = 0] = size.toSorted((a, b) => a - b);
  up.set(0, 0, 0).setComponent(size.indexOf(thickness), 1).applyQuaternion(turn.copy(body.rotation()));
  const moment = body.mass() * PHYSICS.bodyGravity * (width - thickness) * up.y;
  body.setAngvel(velocity.copy(body.angvel()).multiplyScalar(SPIN_RETENTION), true);
  body.applyTorqueImpulse(up.cross(UP).multiplyScalar(moment * dt), true);
}
