// Bends arms and legs so that their ends get where they are wanted.
import { V } from '#core/vector.ts';
import { type Bone, Quaternion } from '#scene/three.ts';

export interface Limb {
  readonly upper: Bone;
  readonly lower: Bone;
  /** Elbow or knee: turns half as far as the lower part, so that the skin keeps its roundness. */
  readonly middle: Bone;
  /** Metres. */
  readonly upperLength: number;
  readonly lowerLength: number;
  /** Arms bend to the front (−1), legs to the back (1). */
  readonly bends: 1 | -1;
}

/** A joint or an end of a limb in the space of the figure. */
export interface Frame {
  readonly position: V;
  readonly rotation: Quaternion;
}

export const frame = (): Frame => ({ position: new V(), rotation: new Quaternion() });

/** Writes where a bone hangs from its parent, and how that parent is turned. */
export function hang(parent: Frame, bone: Bone, out: Frame): Frame {
  out.position.copy(bone.position).applyQuaternion(parent.rotation).add(parent.position);
  out.rotation.copy(parent.rotation);
  return out;
}

/** A limb is never stretched to the last, or it would snap. */
const REACH = 0.999;
/** The middle of a strongly bent limb is wider, as if two tubes met there. */
const WIDEST = 1.4;

/**
 * Turns a limb that hangs from `root` so that it ends at the target, its middle towards the hint: both in the space of
 * the figure. Answers by how much it is bent.
 */
export function reach(limb: Limb, { position, rotation }: Frame, target: V, hint: V): number {
  // In plain numbers: it runs four times for each person and picture.
  const { upperLength: a, lowerLength: b, bends } = limb;
  let wayX = target.x - position.x;
  let wayY = target.y - position.y;
  let wayZ = target.z - position.z;
  const far = Math.sqrt(wayX * wayX + wayY * wayY + wayZ * wayZ);
  if (far < 1e-4) return 0;
  wayX /= far;
  wayY /= far;
  wayZ /= far;
  const distance = Math.min((a + b) * REACH, Math.max(Math.abs(a - b) + 1e-3, far));

  // Square to the way, to the side of the hint.
  let x = hint.x - position.x;
  let y = hint.y - position.y;
  let z = hint.z - position.z;
  const along = x * wayX + y * wayY + z * wayZ;
  x -= wayX * along;
  y -= wayY * along;
  z -= wayZ * along;
  let length = Math.sqrt(x * x + y * y + z * z);
  if (length < 1e-4) {
    x = -wayZ * wayX;
    y = -wayZ * wayY;
    z = 1 - wayZ * wayZ;
    length = Math.sqrt(x * x + y * y + z * z) || 1;
  }
  x /= length;
  y /= length;
  z /= length;

  const cos = (a * a + distance * distance - b * b) / (2 * a * distance);
  const sin = Math.sqrt(Math.max(0, 1 - cos * cos));
  // The upper part hangs down its own −Y and bends around its X.
  up.x = -(wayX * cos + x * sin);
  up.y = -(wayY * cos + y * sin);
  up.z = -(wayZ * cos + z * sin);
  front.x = (x * cos - wayX * sin) * bends;
  front.y = (y * cos - wayY * sin) * bends;
  front.z = (z * cos - wayZ * sin) * bends;
  turnTo(limb.upper.quaternion, up, front);
  limb.upper.quaternion.premultiply(parentTurn.copy(rotation).invert());

  const inner = (a * a + b * b - distance * distance) / (2 * a * b);
  const angle = Math.PI - Math.acos(Math.min(1, Math.max(-1, inner)));
  bend(limb, angle);
  return angle;
}

const parentTurn = new Quaternion();
const up = new V();
const front = new V();

/** Sets the rotation whose Y and Z axes these are. */
function turnTo(out: Quaternion, { x: yx, y: yy, z: yz }: V, { x: zx, y: zy, z: zz }: V): void {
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
  middle.scale.z = Math.min(WIDEST, 1 / Math.max(0.1, Math.cos(half)));
}
