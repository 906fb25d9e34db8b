import type { V } from '#core/vector.ts';
import type { Character } from '#simulation/characterEntity/character.ts';

interface SeparationWorld {
  pushOut(pos: V, height: number, radius: number): void;
}

/** Somebody on foot. */
export type Walker = Pick<Character, 'pos' | 'radius' | 'bodyHeight'>;

/** Fraction of the summed radii at which separation starts, so that characters may overlap slightly. */
const SEPARATION_FRACTION = 0.85;
/** Characters farther apart vertically than this, in metres, don't collide. */
const MAX_HEIGHT_DIFFERENCE = 1.2;
/** Minimum cell size of the spatial hash, in metres. */
const MIN_CELL_SIZE = 2;
/** Below this distance in metres, the separation direction is arbitrary. */
const MIN_SEPARATION = 0.001;
/** Cells share buckets by a hash of their column and row. Must be a power of two. */
const BUCKET_COUNT = 1024;
const EMPTY = -1;

const walkers: Character[] = [];
const first = new Int32Array(BUCKET_COUNT);
/** Per walker: the next walker in its bucket, and its cell's column and row. */
let next = new Int32Array(64);
let columns = new Int32Array(64);
let rows = new Int32Array(64);

const bucketOf = (column: number, row: number): number =>
  (Math.imul(column, 73856093) ^ Math.imul(row, 19349663)) & (BUCKET_COUNT - 1);

/** Pushes overlapping characters on foot apart, using a spatial hash as the broad phase. */
export function separateCharacters(world: SeparationWorld, characters: readonly Character[]): void {
  walkers.length = 0;
  let widest = 0;
  for (const character of characters) {
    if (character.state !== 'ground') continue;
    walkers.push(character);
    widest = Math.max(widest, character.radius);
  }
  if (walkers.length > 1) {
    buildSpatialHash(Math.max(MIN_CELL_SIZE, 2 * widest));
    for (let n = 0; n < walkers.length; n++) separateFromNeighbours(world, n);
  }
  walkers.length = 0;
}

function buildSpatialHash(size: number): void {
  if (next.length < walkers.length) {
    next = new Int32Array(walkers.length * 2);
    columns = new Int32Array(next.length);
    rows = new Int32Array(next.length);
  }
  first.fill(EMPTY);
  // Insert in reverse, so that each bucket's linked list is in walker order.
  for (let n = walkers.length - 1; n >= 0; n--) {
    const { x = 0, z = 0 } = walkers[n]?.pos ?? {};
    const column = Math.floor(x / size);
    const row = Math.floor(z / size);
    const list = bucketOf(column, row);
    columns[n] = column;
    rows[n] = row;
    next[n] = first[list] ?? EMPTY;
    first[list] = n;
  }
}

function separateFromNeighbours(world: SeparationWorld, n: number): void {
  const character = walkers[n];
  if (!character) return;
  for (let column = (columns[n] ?? 0) - 1; column <= (columns[n] ?? 0) + 1; column++) {
    for (let row = (rows[n] ?? 0) - 1; row <= (rows[n] ?? 0) + 1; row++) {
      for (let m = first[bucketOf(column, row)] ?? EMPTY; m >= 0; m = next[m] ?? EMPTY) {
        const other = walkers[m];
        const isHere = columns[m] === column && rows[m] === row;
        if (isHere && other && character.id < other.id) separatePair(world, character, other);
      }
    }
  }
}

export function separatePair(world: SeparationWorld, a: Walker, b: Walker): void {
  const dx = b.pos.x - a.pos.x;
  const dz = b.pos.z - a.pos.z;
  const distance = Math.sqrt(dx * dx + dz * dz);
  const overlap = (a.radius + b.radius) * SEPARATION_FRACTION - distance;
  if (!(overlap > 0) || Math.abs(b.pos.y - a.pos.y) > MAX_HEIGHT_DIFFERENCE) return;
  const isTogether = distance <= MIN_SEPARATION;
  const x = (isTogether ? 1 : dx / distance) * (overlap / 2);
  const z = (isTogether ? 0 : dz / distance) * (overlap / 2);
  a.pos.x -= x;
  a.pos.z -= z;
  b.pos.x += x;
  b.pos.z += z;
  world.pushOut(a.pos, a.bodyHeight, a.radius);
  world.pushOut(b.pos, b.bodyHeight, b.radius);
}
