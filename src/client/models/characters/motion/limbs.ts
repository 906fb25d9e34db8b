// Bends arms and legs so that their ends get where they are wanted.
import { V } from '#core/vector.ts';
import { type Bone, Matrix4, Quaternion } from '#scene/three.ts';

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

/** A limb is never stretched to the last, or it would snap. */
const REACH = 0.999;
/** The middle of a strongly bent limb is wider, as if two tubes met there. */
const WIDEST = 1.4;

const way = new V();
const aside = new V();
const along = new V();
const normal = new V();
const front = new V();
const axes = new Matrix4();
const parentTurn = new Quaternion();

/**
 * Turns a limb that hangs from `root` so that it ends at the target, its middle towards the hint: both in the space of
 * the figure. Answers by how much it is bent.
 */
export function reach(limb: Limb, root: Frame, target: V, hint: V): number {
  const { upperLength: a, lowerLength: b, upper } = limb;
  way.copy(target).sub(root.position);
  const far = way.length();
  if (far < 1e-4) return 0;
  way.divideScalar(far);
  const distance = Math.min((a + b) * REACH, Math.max(Math.abs(a - b) + 1e-3, far));
  aside.copy(hint).sub(root.position);
  aside.addScaledVector(way, -aside.dot(way));
  if (aside.lengthSq() < 1e-8) aside.set(0, 0, 1).addScaledVector(way, -way.z);
  aside.normalize();

  const cos = (a * a + distance * distance - b * b) / (2 * a * distance);
  const sin = Math.sqrt(Math.max(0, 1 - cos * cos));
  along.copy(way).multiplyScalar(cos).addScaledVector(aside, sin);
  front.copy(aside).multiplyScalar(cos).addScaledVector(way, -sin).multiplyScalar(limb.bends);
  along.negate();
  normal.crossVectors(along, front);
  upper.quaternion
    .setFromRotationMatrix(axes.makeBasis(normal, along, front))
    .premultiply(parentTurn.copy(root.rotation).invert());
  const inner = (a * a + b * b - distance * distance) / (2 * a * b);
  const angle = Math.PI - Math.acos(Math.min(1, Math.max(-1, inner)));
  bend(limb, angle);
  return angle;
}

/** Bends elbow or knee by an angle in radians. */
export function bend({ lower, middle, bends }: Limb, angle: number): void {
  const half = angle / 2;
  lower.quaternion.set(Math.sin(half) * bends, 0, 0, Math.cos(half));
  middle.quaternion.set(Math.sin(half / 2) * bends, 0, 0, Math.cos(half / 2));
  middle.scale.z = Math.min(WIDEST, 1 / Math.max(0.1, Math.cos(half)));
}
