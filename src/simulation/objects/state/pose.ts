// Object poses. Rotations are intrinsic XYZ Euler angles in radians.
import { wrapAngle } from '#core/math.ts';
import type { MutableVector3Tuple, Vector3Tuple } from '#core/vector.ts';
import { Euler, Quaternion } from '#scene/three.ts';
import type { RigidBody } from '../../physics/engine.ts';
import type { ObjectRecord } from './objectRecord.ts';

const angles = new Euler();
const tempRotation = new Quaternion();
const tempPosition = { x: 0, y: 0, z: 0 };

export const orientation = ([x, y, z]: Vector3Tuple, out = new Quaternion()): Quaternion =>
  out.setFromEuler(angles.set(x, y, z));

/** This close to ±90° about Y, the X and Z rotations coincide. */
const GIMBAL_LOCK_EPSILON = 1e-4;

/**
 * Converts a quaternion to Euler angles. Of the two solutions it picks the one with less tilt, so that an upright
 * object has only a yaw, whichever way it faces.
 */
export function quaternionToEuler({ x, y, z, w }: Quaternion, out: MutableVector3Tuple): MutableVector3Tuple {
  // The first row of the rotation matrix.
  const xx = 1 - 2 * (y * y + z * z);
  const xy = 2 * (x * y - w * z);
  const xz = 2 * (x * z + w * y);
  const level = Math.hypot(xx, xy);
  const aboutY = Math.atan2(xz, level);
  const isLocked = level < GIMBAL_LOCK_EPSILON;
  const aboutX = isLocked
    ? Math.atan2(2 * (y * z + w * x), 1 - 2 * (x * x + z * z))
    : Math.atan2(2 * (w * x - y * z), 1 - 2 * (x * x + y * y));
  const aboutZ = isLocked ? 0 : Math.atan2(-xy, xx);
  const isOver = Math.abs(aboutX) + Math.abs(aboutZ) > Math.PI;
  out[0] = isOver ? aboutX - Math.sign(aboutX) * Math.PI : aboutX;
  out[1] = isOver ? wrapAngle(Math.PI - aboutY) : aboutY;
  out[2] = isOver ? aboutZ - Math.sign(aboutZ) * Math.PI : aboutZ;
  return out;
}

/** Whether the object's local up axis points up, within `slack` radians. */
export function isUpright([x, y, z]: Vector3Tuple, slack: number): boolean {
  const upX = -Math.cos(y) * Math.sin(z);
  const upY = Math.cos(x) * Math.cos(z) - Math.sin(x) * Math.sin(y) * Math.sin(z);
  const upZ = Math.sin(x) * Math.cos(z) + Math.cos(x) * Math.sin(y) * Math.sin(z);
  return upY > 0 && Math.hypot(upX, upZ) <= slack;
}

/** The yaw of an upright object: the horizontal direction of its +Z. */
export const headingOf = ([x, y]: Vector3Tuple): number => Math.atan2(Math.sin(y), Math.cos(x) * Math.cos(y));

/** The rigid body, if still valid. Accessing a removed body crashes the physics engine permanently. */
export const bodyOf = ({ body }: ObjectRecord): RigidBody | undefined => (body?.isValid() ? body : undefined);

/** Copies the current pose from the object's door or rigid body into its record. */
export function sync(record: ObjectRecord): void {
  const { door, position, rotation } = record;
  if (door) {
    record.on = door.target === 1;
    setPose(record, door.def.position, [0, door.def.yaw, 0]);
    return;
  }
  const body = bodyOf(record);
  if (!body) return;
  body.translation(tempPosition);
  position[0] = tempPosition.x;
  position[1] = tempPosition.y;
  position[2] = tempPosition.z;
  body.rotation(tempRotation);
  quaternionToEuler(tempRotation, rotation);
}

export function setPose(
  record: ObjectRecord,
  [x, y, z]: Vector3Tuple,
  [aboutX, aboutY, aboutZ]: Vector3Tuple,
): void {
  record.position.splice(0, 3, x, y, z);
  record.rotation.splice(0, 3, aboutX, aboutY, aboutZ);
}
