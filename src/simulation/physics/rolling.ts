import { V } from '#core/vector.ts';
import type { PhysicsState } from './physicsState.ts';

/** Radians per second. Faster bodies roll freely. */
const MAX_DAMPED_SPIN = 1.2;
/** The fraction of angular velocity kept per step. */
const SPIN_RETENTION = 0.92;

const spin = new V();

/**
 * The engine caches a contact point until the body has rotated by a degree. On a slowly rolling body that point trails
 * behind and pushes it on, so without damping barrels and tires would roll for ever and never sleep.
 */
export function slowRolling({ props }: PhysicsState): void {
  for (const { def, body } of props) {
    if (!def.shape || def.shape === 'box' || body.isSleeping()) continue;
    body.angvel(spin);
    if (spin.lengthSq() < MAX_DAMPED_SPIN * MAX_DAMPED_SPIN)
      body.setAngvel(spin.multiplyScalar(SPIN_RETENTION), false);
  }
}
