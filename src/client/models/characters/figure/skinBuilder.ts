// Bakes the parts of a person into one skin over the skeleton, so that a whole person draws at once.
import { BufferAttribute, BufferGeometry, Color, Euler, Matrix4, Vector3 } from '#scene/three.ts';
import { JOINTS, type Joint } from './joints.ts';
import { distantTriangles } from './loft.ts';

/**
 * What a part moves with: joints and the heights at which a point moves with that joint alone, the lowest first. Points
 * between two of them move with both. Chains along feet count metres to the front instead.
 */
export interface Chain {
  /** What it belongs to; a build changes each of them in its own way. */
  readonly of: 'trunk' | 'head' | 'arm' | 'hand' | 'leg' | 'foot';
  readonly along?: 'z';
  readonly stops: readonly (readonly [joint: Joint, at: number])[];
  /** Whatever hangs below the hips goes along with the thigh beneath it. */
  readonly drapes?: boolean;
}

/** Moves a point of the standard figure to where a body of another build has it. */
export type Reshape = (point: Vector3, chain: Chain) => void;

/** Metres above the feet. */
const HIPS = 0.98;

const numberOf = new Map<Joint, number>(JOINTS.map((joint, number) => [joint, number]));
const number = (joint: Joint): number => numberOf.get(joint) ?? 0;
const mirrored = (joint: Joint): Joint =>
  joint.replace(/[LR]$/, (side) => (side === 'L' ? 'R' : 'L')) as Joint;

/** Who moves a point: two joints, and how much of 255 the second one has. */
const grip = { first: 0, second: 0, share: 0 };

/** Finds out who moves a point; one for each side of the body. */
type Binder = (x: number, height: number) => void;

function binder({ stops, drapes }: Chain, isMirrored: boolean): Binder {
  const joints = stops.map(([joint]) => number(isMirrored ? mirrored(joint) : joint));
  const heights = stops.map(([, at]) => at);
  const [body, left, right] = [number('Body'), number('UpperLegL'), number('UpperLegR')];
  return (x, at) => {
    const below = HIPS - at;
    if (drapes && below > 0) {
      grip.first = body;
      grip.second = x > 0 ? left : right;
      grip.share = Math.round(255 * Math.min(1, Math.abs(x) / 0.06) * Math.min(0.6, below * 6));
      return;
    }
    let above = 0;
    while (above < heights.length && (heights[above] ?? 0) <= at) above++;
    const from = heights[above - 1] ?? 0;
    const to = heights[above] ?? 0;
    grip.first = joints[Math.max(0, above - 1)] ?? 0;
    grip.second = joints[Math.min(above, joints.length - 1)] ?? 0;
    grip.share = above === 0 || above === heights.length ? 0 : Math.round((255 * (at - from)) / (to - from));
  };
}

const binders = new WeakMap<Chain, readonly [own: Binder, other: Binder]>();

function bindersOf(chain: Chain): readonly [own: Binder, other: Binder] {
  let both = binders.get(chain);
  if (!both) {
    both = [binder(chain, false), binder(chain, true)];
    binders.set(chain, both);
  }
  return both;
}

/** Room for the most richly dressed person; every skin is copied out of it. */
const MOST_CORNERS = 16_384;
const positions = new Float32Array(MOST_CORNERS * 3);
const colors = new Float32Array(MOST_CORNERS * 3);
const normals = new Float32Array(MOST_CORNERS * 3);
const joints = new Uint8Array(MOST_CORNERS * 4);
const weights = new Uint8Array(MOST_CORNERS * 4);
const indexes = new Uint16Array(MOST_CORNERS * 6);
const distant = new Uint16Array(MOST_CORNERS * 6);
/** Metres: smaller parts can't be seen from afar. */
const SMALL = 0.06;

const place = new Matrix4();
const turn = new Euler();
const tint = new Color();
const point = new Vector3();

/** Builds one skin; no other one may begin before `build`. */
export class SkinBuilder {
  readonly #reshape: Reshape | undefined;
  #chain: Chain = { of: 'trunk', stops: [['Body', 0]] };
  #isPaired = false;
  #corners = 0;
  #indexes = 0;
  #distant = 0;

  constructor(reshape?: Reshape) {
    this.#reshape = reshape;
  }

  /** What the parts added from now on move with. Parts of the left side are added for both sides, unless they are alone. */
  follow(chain: Chain, { alone = false } = {}): this {
    this.#chain = chain;
    this.#isPaired = !alone && chain.stops.some(([joint]) => joint.endsWith('L'));
    return this;
  }

  /** Takes a part over, like the builder of rigid models does: metres, radians, 0xRRGGBB. */
  add(geo: BufferGeometry, color: number, x = 0, y = 0, z = 0, rx = 0, ry = 0, rz = 0): this {
    place.makeRotationFromEuler(turn.set(rx, ry, rz)).setPosition(x, y, z);
    tint.setHex(color);
    this.#bake(geo, false);
    if (this.#isPaired) this.#bake(geo, true);
    geo.dispose();
    return this;
  }

  /** The skin, and fewer triangles over the same corners to draw it with from afar. */
  build(): { near: BufferGeometry; distant: Uint16Array } {
    const corners = this.#corners;
    shadeCorners(corners, this.#indexes);
    const near = new BufferGeometry()
      .setAttribute('position', new BufferAttribute(positions.slice(0, corners * 3), 3))
      .setAttribute('normal', new BufferAttribute(normals.slice(0, corners * 3), 3))
      .setAttribute('color', new BufferAttribute(colors.slice(0, corners * 3), 3))
      .setAttribute('skinIndex', new BufferAttribute(joints.slice(0, corners * 4), 4))
      .setAttribute('skinWeight', new BufferAttribute(weights.slice(0, corners * 4), 4, true))
      .setIndex(new BufferAttribute(indexes.slice(0, this.#indexes), 1));
    return { near, distant: distant.slice(0, this.#distant) };
  }

  #bake(geo: BufferGeometry, isMirrored: boolean): void {
    const source = geo.getAttribute('position').array;
    const count = source.length / 3;
    const first = this.#corners;
    if (first + count > MOST_CORNERS) throw new Error('Nobody can wear that much');
    const [m0, m1, m2, , m4, m5, m6, , m8, m9, m10, , m12, m13, m14] = place.elements;
    const chain = this.#chain;
    const bind = bindersOf(chain)[isMirrored ? 1 : 0];
    const reshape = this.#reshape;
    const side = isMirrored ? -1 : 1;
    for (let i = 0; i < count; i++) {
      const x = source[i * 3] ?? 0;
      const y = source[i * 3 + 1] ?? 0;
      const z = source[i * 3 + 2] ?? 0;
      point.x = m0 * x + m4 * y + m8 * z + m12;
      point.y = m1 * x + m5 * y + m9 * z + m13;
      point.z = m2 * x + m6 * y + m10 * z + m14;
      reshape?.(point, chain);
      bind(point.x, chain.along === 'z' ? point.z : point.y);
      const at = (first + i) * 3;
      positions[at] = point.x * side;
      positions[at + 1] = point.y;
      positions[at + 2] = point.z;
      colors[at] = tint.r;
      colors[at + 1] = tint.g;
      colors[at + 2] = tint.b;
      const slot = (first + i) * 4;
      joints[slot] = grip.first;
      joints[slot + 1] = grip.second;
      weights[slot] = 255 - grip.share;
      weights[slot + 1] = grip.share;
    }
    this.#corners += count;
    const triangles = geo.index?.array;
    this.#indexes = join(indexes, this.#indexes, triangles, count, first, isMirrored);
    if (!isSmall(first * 3, this.#corners * 3)) {
      const fewer = distantTriangles(geo) ?? triangles;
      this.#distant = join(distant, this.#distant, fewer, count, first, isMirrored);
    }
  }
}

function isSmall(from: number, to: number): boolean {
  for (let axis = 0; axis < 3; axis++) {
    let low = Infinity;
    let high = -Infinity;
    for (let at = from + axis; at < to; at += 3) {
      const place = positions[at] ?? 0;
      if (place < low) low = place;
      if (place > high) high = place;
    }
    if (high - low > SMALL) return false;
  }
  return true;
}

/** Appends a part's triangles, turned around where the part is mirrored; answers where the next ones go. */
function join(
  list: Uint16Array,
  at: number,
  source: ArrayLike<number> | undefined,
  count: number,
  first: number,
  isMirrored: boolean,
): number {
  const total = source?.length ?? count;
  let next = at;
  for (let i = 0; i < total; i += 3) {
    const b = isMirrored ? i + 2 : i + 1;
    const c = isMirrored ? i + 1 : i + 2;
    list[next++] = first + (source ? (source[i] ?? 0) : i);
    list[next++] = first + (source ? (source[b] ?? 0) : b);
    list[next++] = first + (source ? (source[c] ?? 0) : c);
  }
  return next;
}

/** Gives every corner the middle of the directions that its triangles face. */
function shadeCorners(corners: number, count: number): void {
  normals.fill(0, 0, corners * 3);
  for (let i = 0; i < count; i += 3) {
    const a = (indexes[i] ?? 0) * 3;
    const b = (indexes[i + 1] ?? 0) * 3;
    const c = (indexes[i + 2] ?? 0) * 3;
    const ax = positions[a] ?? 0;
    const ay = positions[a + 1] ?? 0;
    const az = positions[a + 2] ?? 0;
    const bx = (positions[b] ?? 0) - ax;
    const by = (positions[b + 1] ?? 0) - ay;
    const bz = (positions[b + 2] ?? 0) - az;
    const cx = (positions[c] ?? 0) - ax;
    const cy = (positions[c + 1] ?? 0) - ay;
    const cz = (positions[c + 2] ?? 0) - az;
    const x = by * cz - bz * cy;
    const y = bz * cx - bx * cz;
    const z = bx * cy - by * cx;
    for (let corner = 0; corner < 3; corner++) {
      const at = corner === 0 ? a : corner === 1 ? b : c;
      normals[at] = (normals[at] ?? 0) + x;
      normals[at + 1] = (normals[at + 1] ?? 0) + y;
      normals[at + 2] = (normals[at + 2] ?? 0) + z;
    }
  }
  for (let at = 0; at < corners * 3; at += 3) {
    const x = normals[at] ?? 0;
    const y = normals[at + 1] ?? 0;
    const z = normals[at + 2] ?? 0;
    const length = Math.sqrt(x * x + y * y + z * z);
    normals[at] = length > 0 ? x / length : 0;
    normals[at + 1] = length > 0 ? y / length : 1;
    normals[at + 2] = length > 0 ? z / length : 0;
  }
}
