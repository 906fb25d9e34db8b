// Buoyancy and water drag. Floating bodies get more lift than their weight; the rest sink slowly.
import { PHYSICS } from '#content/stock/physics.ts';
import { flatDistance } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { RigidBody } from './engine.ts';
import type { PhysicsState } from './physicsState.ts';
import type { PhysicsWorld } from './physicsWorld.ts';

/** Lift as a multiple of the body's weight. */
const FLOATING_BUOYANCY = 1.6;
const SINKING_BUOYANCY = 0.6;
/** The fraction of velocity kept per step. */
const HORIZONTAL_RETENTION = 0.97;
const VERTICAL_RETENTION = 0.9;
/** Metres around the walkable deck. The hull's box also holds water, beside the bow and the stern. */
const DECK_MARGIN = 0.45;

/** Of the box around a world object, in kg/m³. Wooden ones float, and steel ones sink. */
const MAX_FLOATING_DENSITY = 500;

const centre = new V();
const velocity = new V();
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
    floatBody(world, body, isLight, dt);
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

function floatBody(world: PhysicsWorld, body: RigidBody, floats: boolean, dt: number): void {
  body.translation(centre);
  if (centre.y > world.waveHeight(centre.x, centre.z) || isAboard(world, centre)) return;
  body.linvel(velocity);
  velocity.x *= HORIZONTAL_RETENTION;
  velocity.z *= HORIZONTAL_RETENTION;
  velocity.y =
    (velocity.y + PHYSICS.bodyGravity * (floats ? FLOATING_BUOYANCY : SINKING_BUOYANCY) * dt) *
    VERTICAL_RETENTION;
  // Floating bodies stay awake to follow the waves. Sunken ones may sleep.
  body.setLinvel(velocity, floats);
}
