import { V } from '#core/vector.ts';
import type { PhysicsState } from './physicsState.ts';

/** Radians a second: whatever turns faster rolls freely. */
const SLOW = 1.2;
/** How much of a slow turn the ground leaves it, a step. */
const KEPT = 0.92;

const spin = new V();

/**
 * The engine keeps where a body touches the ground until the body has turned by a degree. For one that rolls slowly
 * that place lies behind, which pushes it on: barrels and tires would roll for ever and never sleep.
 */
export function slowRolling({ props }: PhysicsState): void {
  for (const { def, body } of props) {
    if (!def.shape || def.shape === 'box' || body.isSleeping()) continue;
    body.angvel(spin);
    if (spin.lengthSq() < SLOW * SLOW) body.setAngvel(spin.multiplyScalar(KEPT), false);
  }
}
