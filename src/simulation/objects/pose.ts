// Where an object stands. Angles turn about the object's own X, then Y, then Z, in radians.
import type { Triple } from '#content/documents/mapDocument.ts';
import { wrapAngle } from '#core/math.ts';
import { Euler, Quaternion } from '#scene/three.ts';
import type { RigidBody } from '../physics/engine.ts';
import type { ObjectRecord } from './objectRecord.ts';

const angles = new Euler();
const turn = new Quaternion();
const place = { x: 0, y: 0, z: 0 };

export const orientation = ([x, y, z]: Triple, out = new Quaternion()): Quaternion =>
  out.setFromEuler(angles.set(x, y, z));

/** So near to a right angle about Y, the turns about X and Z are one. */
const LOCKED = 1e-4;

/**
 * Writes an orientation as angles. There are two ways to write each: the one that tilts less is taken, so that what
 * stands upright has a yaw alone, wherever it faces.
 */
export function writeAngles({ x, y, z, w }: Quaternion, out: Triple): Triple {
  // How much of the object's own axes lies along the world's X.
  const xx = 1 - 2 * (y * y + z * z);
  const xy = 2 * (x * y - w * z);
  const xz = 2 * (x * z + w * y);
  const level = Math.hypot(xx, xy);
  const aboutY = Math.atan2(xz, level);
  const isLocked = level < LOCKED;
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

/** Whether the object's own up points up, give or take some radians. */
export function isUpright([x, y, z]: Triple, slack: number): boolean {
  const upX = -Math.cos(y) * Math.sin(z);
  const upY = Math.cos(x) * Math.cos(z) - Math.sin(x) * Math.sin(y) * Math.sin(z);
  const upZ = Math.sin(x) * Math.cos(z) + Math.cos(x) * Math.sin(y) * Math.sin(z);
  return upY > 0 && Math.hypot(upX, upZ) <= slack;
}

/** The yaw of an upright object: where its +Z points on the ground. */
export const headingOf = ([x, y]: Triple): number => Math.atan2(Math.sin(y), Math.cos(x) * Math.cos(y));

/** The body while the engine has it. To ask the engine for one that is gone stops it for good. */
export const bodyOf = ({ body }: ObjectRecord): RigidBody | undefined => (body?.isValid() ? body : undefined);

/** Reads from its door or its body where the object stands now. */
export function sync(record: ObjectRecord): void {
  const { door, position, rotation } = record;
  if (door) {
    record.on = door.target === 1;
    setPose(record, door.def.position, [0, door.def.yaw, 0]);
    return;
  }
  const body = bodyOf(record);
  if (!body) return;
  body.translation(place);
  position[0] = place.x;
  position[1] = place.y;
  position[2] = place.z;
  body.rotation(turn);
  writeAngles(turn, rotation);
}

export function setPose(record: ObjectRecord, [x, y, z]: Triple, [aboutX, aboutY, aboutZ]: Triple): void {
  record.position.splice(0, 3, x, y, z);
  record.rotation.splice(0, 3, aboutX, aboutY, aboutZ);
}
