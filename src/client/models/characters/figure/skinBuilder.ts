// Merges a character's parts into one skinned geometry, so that it renders in one draw call.
import { BufferAttribute, BufferGeometry, Color, Euler, Matrix4, Vector3 } from '#scene/three.ts';
import { JOINTS, type Joint } from './joints.ts';
import { lodIndicesOf } from './loft.ts';

/**
 * Defines a part's skin weights: joints, each with the height at which it has full weight, the lowest first. Vertices
 * between two stops blend both joints. Foot chains measure along z instead.
 */
export interface Chain {
  /** The body part; a build reshapes each one differently. */
  readonly of: 'trunk' | 'head' | 'arm' | 'hand' | 'leg' | 'foot';
  readonly along?: 'z';
  readonly stops: readonly (readonly [joint: Joint, at: number])[];
  /** Vertices below the hips are partly weighted to the thigh beneath them. */
  readonly drapes?: boolean;
}

/** Moves a vertex of the standard figure to its position in another build. */
export type Reshape = (point: Vector3, chain: Chain) => void;

/** Metres above the feet. */
const HIP_HEIGHT = 0.98;

const jointIndices = new Map<Joint, number>(JOINTS.map((joint, index) => [joint, index]));
const jointIndex = (joint: Joint): number => jointIndices.get(joint) ?? 0;
const mirrored = (joint: Joint): Joint =>
  joint.replace(/[LR]$/, (side) => (side === 'L' ? 'R' : 'L')) as Joint;

/** Output of a `Binder`: two joint indices and the second one's weight, 0 to 255. */
const influence = { first: 0, second: 0, weight: 0 };

/** Computes a vertex's skin weights; there is one for each side of the body. */
type Binder = (x: number, height: number) => void;

function binder({ stops, drapes }: Chain, isMirrored: boolean): Binder {
  const joints = stops.map(([joint]) => jointIndex(isMirrored ? mirrored(joint) : joint));
  const heights = stops.map(([, at]) => at);
  const [body, left, right] = [jointIndex('Body'), jointIndex('UpperLegL'), jointIndex('UpperLegR')];
  return (x, at) => {
    const below = HIP_HEIGHT - at;
    if (drapes && below > 0) {
      influence.first = body;
      influence.second = x > 0 ? left : right;
      influence.weight = Math.round(255 * Math.min(1, Math.abs(x) / 0.06) * Math.min(0.6, below * 6));
      return;
    }
    let above = 0;
    while (above < heights.length && (heights[above] ?? 0) <= at) above++;
    const from = heights[above - 1] ?? 0;
    const to = heights[above] ?? 0;
    influence.first = joints[Math.max(0, above - 1)] ?? 0;
    influence.second = joints[Math.min(above, joints.length - 1)] ?? 0;
    influence.weight =
      above === 0 || above === heights.length ? 0 : Math.round((255 * (at - from)) / (to - from));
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

/** Capacity of the shared scratch buffers, enough for the most complex outfit. */
const MAX_VERTICES = 16_384;
const positions = new Float32Array(MAX_VERTICES * 3);
const colors = new Float32Array(MAX_VERTICES * 3);
const normals = new Float32Array(MAX_VERTICES * 3);
const joints = new Uint8Array(MAX_VERTICES * 4);
const weights = new Uint8Array(MAX_VERTICES * 4);
const indexes = new Uint16Array(MAX_VERTICES * 6);
const distant = new Uint16Array(MAX_VERTICES * 6);
/** Metres: smaller parts are left out of the low-detail level. */
const MIN_LOD_PART_SIZE = 0.06;

const transform = new Matrix4();
const euler = new Euler();
const tint = new Color();
const point = new Vector3();

/** Builds one skinned geometry. Builders share scratch buffers: call `build` before starting another. */
export class SkinBuilder {
  readonly #reshape: Reshape | undefined;
  #chain: Chain = { of: 'trunk', stops: [['Body', 0]] };
  #isPaired = false;
  #vertexCount = 0;
  #indexes = 0;
  #distant = 0;

  constructor(reshape?: Reshape) {
    this.#reshape = reshape;
  }

  /** Sets the chain for subsequent parts. Left-side parts are mirrored to the right unless `alone` is set. */
  follow(chain: Chain, { alone = false } = {}): this {
    this.#chain = chain;
    this.#isPaired = !alone && chain.stops.some(([joint]) => joint.endsWith('L'));
    return this;
  }

  /** Adds a part and disposes its geometry, like `PartBuilder`: metres, radians, 0xRRGGBB. */
  add(geo: BufferGeometry, color: number, x = 0, y = 0, z = 0, rx = 0, ry = 0, rz = 0): this {
    transform.makeRotationFromEuler(euler.set(rx, ry, rz)).setPosition(x, y, z);
    tint.setHex(color);
    this.#bake(geo, false);
    if (this.#isPaired) this.#bake(geo, true);
    geo.dispose();
    return this;
  }

  /** Returns the geometry, and low-detail indices over the same vertices. */
  build(): { near: BufferGeometry; distant: Uint16Array } {
    const vertexCount = this.#vertexCount;
    computeNormals(vertexCount, this.#indexes);
    const near = new BufferGeometry()
      .setAttribute('position', new BufferAttribute(positions.slice(0, vertexCount * 3), 3))
      .setAttribute('normal', new BufferAttribute(normals.slice(0, vertexCount * 3), 3))
      .setAttribute('color', new BufferAttribute(colors.slice(0, vertexCount * 3), 3))
      .setAttribute('skinIndex', new BufferAttribute(joints.slice(0, vertexCount * 4), 4))
      .setAttribute('skinWeight', new BufferAttribute(weights.slice(0, vertexCount * 4), 4, true))
      .setIndex(new BufferAttribute(indexes.slice(0, this.#indexes), 1));
    return { near, distant: distant.slice(0, this.#distant) };
  }

  #bake(geo: BufferGeometry, isMirrored: boolean): void {
    const source = geo.getAttribute('position').array;
    const count = source.length / 3;
    const first = this.#vertexCount;
    if (first + count > MAX_VERTICES) throw new Error('The outfit has too many vertices');
    const [m0, m1, m2, , m4, m5, m6, , m8, m9, m10, , m12, m13, m14] = transform.elements;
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
      joints[slot] = influence.first;
      joints[slot + 1] = influence.second;
      weights[slot] = 255 - influence.weight;
      weights[slot + 1] = influence.weight;
    }
    this.#vertexCount += count;
    const triangles = geo.index?.array;
    this.#indexes = appendIndices(indexes, this.#indexes, triangles, count, first, isMirrored);
    if (!isSmall(first * 3, this.#vertexCount * 3)) {
      const lowDetail = lodIndicesOf(geo) ?? triangles;
      this.#distant = appendIndices(distant, this.#distant, lowDetail, count, first, isMirrored);
    }
  }
}

function isSmall(from: number, to: number): boolean {
  for (let axis = 0; axis < 3; axis++) {
    let low = Infinity;
    let high = -Infinity;
    for (let at = from + axis; at < to; at += 3) {
      const value = positions[at] ?? 0;
      if (value < low) low = value;
      if (value > high) high = value;
    }
    if (high - low > MIN_LOD_PART_SIZE) return false;
  }
  return true;
}

/** Appends a part's indices, with reversed winding if mirrored. Returns the next write offset. */
function appendIndices(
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

/** Computes smooth, area-weighted vertex normals. */
function computeNormals(vertexCount: number, count: number): void {
  normals.fill(0, 0, vertexCount * 3);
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
    for (let vertex = 0; vertex < 3; vertex++) {
      const at = vertex === 0 ? a : vertex === 1 ? b : c;
      normals[at] = (normals[at] ?? 0) + x;
      normals[at + 1] = (normals[at + 1] ?? 0) + y;
      normals[at + 2] = (normals[at + 2] ?? 0) + z;
    }
  }
  for (let at = 0; at < vertexCount * 3; at += 3) {
    const x = normals[at] ?? 0;
    const y = normals[at + 1] ?? 0;
    const z = normals[at + 2] ?? 0;
    const length = Math.sqrt(x * x + y * y + z * z);
    normals[at] = length > 0 ? x / length : 0;
    normals[at + 1] = length > 0 ? y / length : 1;
    normals[at + 2] = length > 0 ? z / length : 0;
  }
}
