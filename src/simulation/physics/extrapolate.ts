import { V } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import type { RigidBody } from './engine.ts';

const velocity = new V();
const turn = new Quaternion();

/**
 * Moves a body's drawn pose on by the `ahead` seconds that physics has yet to simulate. Otherwise it would judder whenever
 * frames and fixed steps don't coincide.
 */
export function extrapolate(body: RigidBody, ahead: number, position: V, rotation: Quaternion): void {
  if (ahead <= 0) return;
  body.linvel(velocity);
  position.addScaledVector(velocity, ahead);
  body.angvel(velocity);
  velocity.multiplyScalar(ahead / 2);
  rotation.premultiply(turn.set(velocity.x, velocity.y, velocity.z, 1)).normalize();
}
