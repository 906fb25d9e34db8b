import { BufferAttribute, BufferGeometry } from '#scene/three.ts';

/**
 * A level cut through a body, in metres: its height, half its width, how far it reaches to the front and to the back,
 * how far forward its middle lies, by how much its front is higher than its back, and how far to the left its middle is.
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
  /** 2 makes ovals, more makes them boxier. */
  readonly square?: number;
  /** Ends that stay open because nobody sees them. */
  readonly open?: 'top' | 'bottom' | 'both';
}

/** Wraps a skin around rings, the lowest first. Where a ring stands twice, the skin has an edge. */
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
  return stretch(positions, sides, open);
}

const rounded = (value: number, bend: number): number => Math.sign(value) * Math.abs(value) ** bend;

/** The triangles that a shape is drawn with from afar. */
const distant = new WeakMap<BufferGeometry, readonly number[]>();
export const distantTriangles = (shape: BufferGeometry): readonly number[] | undefined => distant.get(shape);

/** Metres: rings that lie closer together can't be told apart from afar. */
const DISTINCT = 0.035;

/** Stretches a skin over rings of points that run from +X by the front to −X. */
export function stretch(positions: number[], sides: number, open?: LoftOptions['open']): BufferGeometry {
  const indexes: number[] = [];
  const fewer: number[] = [];
  const size = sides * 3;
  const last = positions.length - size;
  let kept = 0;
  for (let ring = size; ring <= last; ring += size) {
    if (!isEdge(positions, ring, size)) band(indexes, ring / 3 - sides, ring / 3, sides, 1);
    if (ring < last && isClose(positions, kept, ring)) continue;
    band(fewer, kept / 3, ring / 3, sides, 2);
    kept = ring;
  }
  if (open !== 'bottom' && open !== 'both') cap(positions, indexes, 0, sides, false);
  if (open !== 'top' && open !== 'both') {
    const first = indexes.length;
    cap(positions, indexes, last / 3, sides, true);
    fewer.push(...indexes.slice(first));
  }
  const shape = new BufferGeometry()
    .setAttribute('position', new BufferAttribute(new Float32Array(positions), 3))
    .setIndex(indexes);
  distant.set(shape, fewer);
  return shape;
}

const isClose = (positions: readonly number[], one: number, other: number): boolean =>
  Math.abs((positions[one] ?? 0) - (positions[other] ?? 0)) < DISTINCT &&
  Math.abs((positions[one + 1] ?? 0) - (positions[other + 1] ?? 0)) < DISTINCT;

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
