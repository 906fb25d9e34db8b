import type { V } from '#core/vector.ts';
import type { Character } from '#simulation/characterEntity/character.ts';

interface PushingOut {
  pushOut(pos: V, height: number, radius: number): void;
}

/** Fraction of the summed radii at which separation starts, so that characters may overlap slightly. */
const CLOSE = 0.85;
/** Characters farther apart vertically than this, in metres, don't collide. */
const STOREY = 1.2;
/** Minimum cell size of the spatial hash, in metres. */
const SQUARE = 2;
/** Below this distance in metres, the separation direction is arbitrary. */
const SAME_PLACE = 0.001;
/** Cells share buckets by a hash of their column and row. Must be a power of two. */
const LISTS = 1024;
const EMPTY = -1;

const walkers: Character[] = [];
const first = new Int32Array(LISTS);
/** Per walker: the next walker in its bucket, and its cell's column and row. */
let next = new Int32Array(64);
let columns = new Int32Array(64);
let rows = new Int32Array(64);

const listOf = (column: number, row: number): number =>
  (Math.imul(column, 73856093) ^ Math.imul(row, 19349663)) & (LISTS - 1);

/** Pushes overlapping characters on foot apart, using a spatial hash as the broad phase. */
export function separatePeople(world: PushingOut, characters: readonly Character[]): void {
  walkers.length = 0;
  let widest = 0;
  for (const person of characters) {
    if (person.state !== 'ground') continue;
    walkers.push(person);
    widest = Math.max(widest, person.radius);
  }
  if (walkers.length > 1) {
    sortIntoSquares(Math.max(SQUARE, 2 * widest));
    for (let n = 0; n < walkers.length; n++) partFromNeighbours(world, n);
  }
  walkers.length = 0;
}

function sortIntoSquares(size: number): void {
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
    const list = listOf(column, row);
    columns[n] = column;
    rows[n] = row;
    next[n] = first[list] ?? EMPTY;
    first[list] = n;
  }
}

function partFromNeighbours(world: PushingOut, n: number): void {
  const person = walkers[n];
  if (!person) return;
  for (let column = (columns[n] ?? 0) - 1; column <= (columns[n] ?? 0) + 1; column++) {
    for (let row = (rows[n] ?? 0) - 1; row <= (rows[n] ?? 0) + 1; row++) {
      for (let m = first[listOf(column, row)] ?? EMPTY; m >= 0; m = next[m] ?? EMPTY) {
        const other = walkers[m];
        const isHere = columns[m] === column && rows[m] === row;
        if (isHere && other && person.id < other.id) part(world, person, other);
      }
    }
  }
}

function part(world: PushingOut, a: Character, b: Character): void {
  const dx = b.pos.x - a.pos.x;
  const dz = b.pos.z - a.pos.z;
  const distance = Math.sqrt(dx * dx + dz * dz);
  const overlap = (a.radius + b.radius) * CLOSE - distance;
  if (!(overlap > 0) || Math.abs(b.pos.y - a.pos.y) > STOREY) return;
  const isTogether = distance <= SAME_PLACE;
  const x = (isTogether ? 1 : dx / distance) * (overlap / 2);
  const z = (isTogether ? 0 : dz / distance) * (overlap / 2);
  a.pos.x -= x;
  a.pos.z -= z;
  b.pos.x += x;
  b.pos.z += z;
  world.pushOut(a.pos, a.bodyHeight, a.radius);
  world.pushOut(b.pos, b.bodyHeight, b.radius);
}
