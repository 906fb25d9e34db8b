import { BufferAttribute, BufferGeometry } from '#scene/three.ts';

/**
 * A horizontal cross-section, in metres: height, half width, extent to the front and to the back, z of its centre, how
 * much higher its front is than its back, and x of its centre.
 */
export type Ring = readonly [
  y: number,
  width: number,
  front: number,
  back?: number,
  z?: number,
  rise?: number,
  x?: number,
];

export interface LoftOptions {
  readonly sides?: number;
  /** Superellipse exponent: 2 is an ellipse, higher is boxier. */
  readonly square?: number;
  /** Hidden ends that need no cap. */
  readonly open?: 'top' | 'bottom' | 'both';
}

/** Lofts a surface over rings, the lowest first. A repeated ring makes a hard edge. */
export function loft(
  rings: readonly Ring[],
  { sides = 12, square = 2, open }: LoftOptions = {},
): BufferGeometry {
  const bend = 2 / square;
  const positions: number[] = [];
  for (const [y, width, front, back = front, z = 0, rise = 0, x = 0] of rings) {
    for (let side = 0; side < sides; side++) {
      const angle = (side / sides) * Math.PI * 2;
      const across = rounded(Math.cos(angle), bend);
      const along = rounded(Math.sin(angle), bend);
      positions.push(x + across * width, y + along * rise * 0.5, z + along * (along > 0 ? front : back));
    }
  }
  return triangulateRings(positions, sides, open);
}

const rounded = (value: number, bend: number): number => Math.sign(value) * Math.pow(Math.abs(value), bend);

/** Low-detail (LOD) indices of each lofted geometry. */
const lodIndices = new WeakMap<BufferGeometry, readonly number[]>();
export const lodIndicesOf = (shape: BufferGeometry): readonly number[] | undefined => lodIndices.get(shape);

/** Metres: the low-detail level merges rings that are closer than this. */
const MIN_LOD_RING_SPACING = 0.035;

/** Triangulates rings of vertices, each running from +X through the front to −X. */
export function triangulateRings(
  positions: number[],
  sides: number,
  open?: LoftOptions['open'],
): BufferGeometry {
  const indexes: number[] = [];
  const lowDetail: number[] = [];
  const size = sides * 3;
  const last = positions.length - size;
  let kept = 0;
  for (let ring = size; ring <= last; ring += size) {
    if (!isEdge(positions, ring, size)) band(indexes, ring / 3 - sides, ring / 3, sides, 1);
    if (ring < last && isClose(positions, kept, ring)) continue;
    band(lowDetail, kept / 3, ring / 3, sides, 2);
    kept = ring;
  }
  if (open !== 'bottom' && open !== 'both') cap(positions, indexes, 0, sides, false);
  if (open !== 'top' && open !== 'both') {
    const first = indexes.length;
    cap(positions, indexes, last / 3, sides, true);
    lowDetail.push(...indexes.slice(first));
  }
  const shape = new BufferGeometry()
    .setAttribute('position', new BufferAttribute(new Float32Array(positions), 3))
    .setIndex(indexes);
  lodIndices.set(shape, lowDetail);
  return shape;
}

const isClose = (positions: readonly number[], one: number, other: number): boolean =>
  Math.abs((positions[one] ?? 0) - (positions[other] ?? 0)) < MIN_LOD_RING_SPACING &&
  Math.abs((positions[one + 1] ?? 0) - (positions[other + 1] ?? 0)) < MIN_LOD_RING_SPACING;

function isEdge(positions: readonly number[], ring: number, size: number): boolean {
  for (let i = ring; i < ring + size; i++) if (positions[i] !== positions[i - size]) return false;
  return true;
}

function band(indexes: number[], lower: number, upper: number, sides: number, step: number): void {
  for (let side = 0; side < sides; side += step) {
    const next = (side + step) % sides;
    indexes.push(lower + side, upper + side, upper + next, lower + side, upper + next, lower + next);
  }
}

function cap(positions: number[], indexes: number[], first: number, sides: number, up: boolean): void {
  const middle = positions.length / 3;
  for (let axis = 0; axis < 3; axis++) {
    let sum = 0;
    for (let side = 0; side < sides; side++) sum += positions[(first + side) * 3 + axis] ?? 0;
    positions.push(sum / sides);
  }
  for (let side = 0; side < sides; side++) {
    const next = first + ((side + 1) % sides);
    if (up) indexes.push(middle, next, first + side);
    else indexes.push(middle, first + side, next);
  }
}
