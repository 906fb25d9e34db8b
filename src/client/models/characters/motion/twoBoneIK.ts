// Two-bone IK for arms and legs.
import { V } from '#core/vector.ts';
import { type Bone, Quaternion } from '#scene/three.ts';

export interface Limb {
  readonly upper: Bone;
  readonly lower: Bone;
  /** Elbow or knee helper bone: rotates half as far as the lower bone, to preserve volume. */
  readonly middle: Bone;
  /** Metres. */
  readonly upperLength: number;
  readonly lowerLength: number;
  /** Arms bend to the front (−1), legs to the back (1). */
  readonly bends: 1 | -1;
}

/** Position and rotation of a joint or end effector, in figure space. */
export interface JointTransform {
  readonly position: V;
  readonly rotation: Quaternion;
}

export const newJointTransform = (): JointTransform => ({ position: new V(), rotation: new Quaternion() });

/** Writes a bone's position and its parent's rotation, both in figure space, to `out`. */
export function jointOrigin(parent: JointTransform, bone: Bone, out: JointTransform): JointTransform {
  out.position.copy(bone.position).applyQuaternion(parent.rotation).add(parent.position);
  out.rotation.copy(parent.rotation);
  return out;
}

/** Fraction of its full length: a fully extended limb would pop. */
const MAX_EXTENSION = 0.999;
/** The helper bone of a strongly bent limb is widened, like a mitre joint. */
const MAX_JOINT_WIDENING = 1.4;

/**
 * Rotates a limb so that it ends at `target`, with its elbow or knee towards `hint` (the pole vector); both in figure
 * space. Returns the bend angle.
 */
export function solveTwoBoneIK(
  limb: Limb,
  { position, rotation }: JointTransform,
  target: V,
  hint: V,
): number {
  // Scalar maths, because this runs four times per character per frame.
  const { upperLength: a, lowerLength: b, bends } = limb;
  let dirX = target.x - position.x;
  let dirY = target.y - position.y;
  let dirZ = target.z - position.z;
  const targetDistance = Math.sqrt(dirX * dirX + dirY * dirY + dirZ * dirZ);
  if (targetDistance < 1e-4) return 0;
  dirX /= targetDistance;
  dirY /= targetDistance;
  dirZ /= targetDistance;
  const distance = Math.min((a + b) * MAX_EXTENSION, Math.max(Math.abs(a - b) + 1e-3, targetDistance));

  // The component of the hint perpendicular to the target direction.
  let x = hint.x - position.x;
  let y = hint.y - position.y;
  let z = hint.z - position.z;
  const along = x * dirX + y * dirY + z * dirZ;
  x -= dirX * along;
  y -= dirY * along;
  z -= dirZ * along;
  let length = Math.sqrt(x * x + y * y + z * z);
  if (length < 1e-4) {
    x = -dirZ * dirX;
    y = -dirZ * dirY;
    z = 1 - dirZ * dirZ;
    length = Math.sqrt(x * x + y * y + z * z) || 1;
  }
  x /= length;
  y /= length;
  z /= length;

  const cos = (a * a + distance * distance - b * b) / (2 * a * distance);
  const sin = Math.sqrt(Math.max(0, 1 - cos * cos));
  // The upper bone points along its local −Y and bends about its X.
  up.x = -(dirX * cos + x * sin);
  up.y = -(dirY * cos + y * sin);
  up.z = -(dirZ * cos + z * sin);
  front.x = (x * cos - dirX * sin) * bends;
  front.y = (y * cos - dirY * sin) * bends;
  front.z = (z * cos - dirZ * sin) * bends;
  setFromAxes(limb.upper.quaternion, up, front);
  limb.upper.quaternion.premultiply(parentRotation.copy(rotation).invert());

  const inner = (a * a + b * b - distance * distance) / (2 * a * b);
  const angle = Math.PI - Math.acos(Math.min(1, Math.max(-1, inner)));
  bend(limb, angle);
  return angle;
}

const parentRotation = new Quaternion();
const up = new V();
const front = new V();

/** Sets a quaternion from its Y and Z axes. */
function setFromAxes(out: Quaternion, { x: yx, y: yy, z: yz }: V, { x: zx, y: zy, z: zz }: V): void {
  const xx = yy * zz - yz * zy;
  const xy = yz * zx - yx * zz;
  const xz = yx * zy - yy * zx;
  const trace = xx + yy + zz;
  if (trace > 0) {
    const s = 0.5 / Math.sqrt(trace + 1);
    out.set((yz - zy) * s, (zx - xz) * s, (xy - yx) * s, 0.25 / s);
  } else if (xx > yy && xx > zz) {
    const s = 2 * Math.sqrt(1 + xx - yy - zz);
    out.set(0.25 * s, (yx + xy) / s, (zx + xz) / s, (yz - zy) / s);
  } else if (yy > zz) {
    const s = 2 * Math.sqrt(1 + yy - xx - zz);
    out.set((yx + xy) / s, 0.25 * s, (zy + yz) / s, (zx - xz) / s);
  } else {
    const s = 2 * Math.sqrt(1 + zz - xx - yy);
    out.set((zx + xz) / s, (zy + yz) / s, 0.25 * s, (xy - yx) / s);
  }
}

/** Bends elbow or knee by an angle in radians. */
export function bend({ lower, middle, bends }: Limb, angle: number): void {
  const half = angle / 2;
  lower.quaternion.set(Math.sin(half) * bends, 0, 0, Math.cos(half));
  middle.quaternion.set(Math.sin(half / 2) * bends, 0, 0, Math.cos(half / 2));
  middle.scale.z = Math.min(MAX_JOINT_WIDENING, 1 / Math.max(0.1, Math.cos(half)));
}
