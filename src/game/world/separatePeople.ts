import type { V } from '#core/vector.ts';
import type { Character } from '#simulation/characters/character.ts';

interface PushingOut {
  pushOut(pos: V, height: number, radius: number): void;
}

/** Of both radii together: people touch a little before they push each other. */
const CLOSE = 0.85;
/** Metres: whoever stands higher than this above somebody is not in their way. */
const STOREY = 1.2;
/** Metres along a side of the squares that people are sorted into, at least. */
const SQUARE = 2;
/** Metres: for two at the same place every way apart is as good. */
const SAME_PLACE = 0.001;
/** Lists that squares share by a hash of their column and row. */
const LISTS = 1024;
const EMPTY = -1;

const walkers: Character[] = [];
const first = new Int32Array(LISTS);
/** By walker: the next one in its list, and the column and row of its square. */
let next = new Int32Array(64);
let columns = new Int32Array(64);
let rows = new Int32Array(64);

const listOf = (column: number, row: number): number =>
  (Math.imul(column, 73856093) ^ Math.imul(row, 19349663)) & (LISTS - 1);

/** Pushes people on foot apart who stand in each other. Nobody is compared with who is far away. */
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
  // From the last one on, so that every list has the order of the walkers.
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
