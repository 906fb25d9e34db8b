// Things in the water: what floats is lifted by more than its weight, all else sinks slowly.
import { PHYSICS } from '#content/stock/physics.ts';
import { V } from '#core/vector.ts';
import type { RigidBody } from './engine.ts';
import type { PhysicsState } from './physicsState.ts';
import type { PhysicsWorld } from './physicsWorld.ts';

/** Shares of a body's weight. */
const FLOATS = 1.6;
const SINKS = 0.6;
/** How much of its speed the water leaves it, a step. */
const ACROSS = 0.97;
const UPWARD = 0.9;

const centre = new V();
const velocity = new V();

export function floatBodies({ props, piles, world }: PhysicsState, dt: number): void {
  for (const { body, def } of props) if (!body.isSleeping()) floatBody(world, body, !!def.floats, dt);
  for (const body of piles.values()) if (!body.isSleeping()) floatBody(world, body, false, dt);
}

function floatBody(world: PhysicsWorld, body: RigidBody, floats: boolean, dt: number): void {
  body.translation(centre);
  if (centre.y > world.waveHeight(centre.x, centre.z)) return;
  body.linvel(velocity);
  velocity.x *= ACROSS;
  velocity.z *= ACROSS;
  velocity.y = (velocity.y + PHYSICS.bodyGravity * (floats ? FLOATS : SINKS) * dt) * UPWARD;
  // What floats stays awake, for the waves go on. What lies on the seabed may sleep.
  body.setLinvel(velocity, floats);
}
