import { V, type Vector3Tuple } from '#core/vector.ts';
import { Euler, Quaternion } from '#scene/three.ts';
import type { BodySnapshot, QuaternionTuple } from '../vehicleController.ts';

/**
 * The engine applies a step's gravity in four equal parts, so that it moves a body by this share of what the same impulse
 * does at the start of the step.
 */
export const FALL_SHARE = 5 / 8;

/** Shared by all laws: only one runs at a time. */
const frame = {
  rotation: new Quaternion(),
  velocity: new V(),
  forward: new V(),
  up: new V(),
  /** The body's +X axis. */
  left: new V(),
};
const angles = new Euler(0, 0, 0, 'YXZ');
const target = new Quaternion();

/** A body's rotation, velocity and axes as vectors. Valid until the next call. */
export function bodyFrame({ rotation, velocity }: BodySnapshot): typeof frame {
  frame.rotation.set(rotation[0], rotation[1], rotation[2], rotation[3]);
  frame.velocity.fromArray(velocity);
  frame.forward.set(0, 0, 1).applyQuaternion(frame.rotation);
  frame.up.set(0, 1, 0).applyQuaternion(frame.rotation);
  frame.left.crossVectors(frame.up, frame.forward);
  return frame;
}

/** Positive pitch lowers the nose; positive roll raises the left side. */
export function orientation(pitch: number, heading: number, roll: number): QuaternionTuple {
  const { x, y, z, w } = target.setFromEuler(angles.set(pitch, heading, roll));
  return [x, y, z, w];
}

export const scaled = ({ x, y, z }: V, factor: number): Vector3Tuple => [x * factor, y * factor, z * factor];

/** The speed in m/s that a throttle from −1 to 1 asks for. */
export const targetSpeed = (
  throttle: number,
  { maxSpeed, reverseSpeed }: { readonly maxSpeed: number; readonly reverseSpeed: number },
): number => throttle * (throttle >= 0 ? maxSpeed : reverseSpeed);
