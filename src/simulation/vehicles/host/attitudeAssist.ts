import { isWithin } from '#core/checks.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import type { AttitudeOptions } from '../../controls/vehicleController.ts';
import { readRotation } from './arguments.ts';
import type { VehicleEntry } from './vehicleEntry.ts';

const MAX_GAIN = 100;

const inverse = new Quaternion();
const error = new Quaternion();
const torque = new V();
const moments = new V();

/** The angular impulse of a PD controller towards a target orientation, in world space. */
export function attitudeImpulse(
  { state, inertia }: VehicleEntry,
  target: unknown,
  { strength = 8, damping = 4, authority = 1 }: AttitudeOptions,
  dt: number,
): Vector3Tuple {
  if (!isWithin(strength, 0, MAX_GAIN) || !isWithin(damping, 0, MAX_GAIN) || !isWithin(authority, 0, 1)) {
    throw new Error('Invalid vehicle attitude assist');
  }
  readRotation(target, error);
  const { rotation: current, angularVelocity: spin } = state;
  error.multiply(inverse.copy(current).conjugate());
  // Twice the vector part approximates the angle, and the sign of w picks the shorter way round.
  torque.set(error.x, error.y, error.z).multiplyScalar((error.w < 0 ? -2 : 2) * strength);
  torque.addScaledVector(spin, -damping).applyQuaternion(inverse).multiply(moments.fromArray(inertia));
  return torque
    .multiplyScalar(dt * authority)
    .applyQuaternion(current)
    .toArray();
}
