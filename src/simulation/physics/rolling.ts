import { V } from '#core/vector.ts';
import type { RigidBody } from './engine.ts';
import type { PhysicsState } from './physicsState.ts';

/** Radians per second. Faster bodies roll freely. */
const MAX_DAMPED_SPIN = 1.2;
/** Of round bodies, per second. */
const ANGULAR_DAMPING = { slow: 5.2, fast: 0.3 };

const spin = new V();

/** Slows round props that are awake. */
export function slowRolling({ props }: PhysicsState): void {
  for (const { def, body } of props) {
    if (def.shape && def.shape !== 'box' && !body.isSleeping()) dampRolling(body);
  }
}

/**
 * The engine caches a contact point until the body has rotated by a degree. On a slowly rolling body that point trails
 * behind and pushes it on, so without damping barrels, tires and wheels would roll for ever and never sleep.
 */
export function dampRolling(body: RigidBody): void {
  body.angvel(spin);
  const isSlow = spin.lengthSq() < MAX_DAMPED_SPIN * MAX_DAMPED_SPIN;
  body.setAngularDamping(isSlow ? ANGULAR_DAMPING.slow : ANGULAR_DAMPING.fast);
}
