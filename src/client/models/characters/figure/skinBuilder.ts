// Merges a character's parts into one skinned geometry, so that it renders in one draw call.
import { BufferAttribute, BufferGeometry, Color, Euler, Matrix4, Vector3 } from '#scene/three.ts';
import { lodIndicesOf } from './loft.ts';
import { bindersOf, type Chain, influence, JOINT_PARTS } from './skinWeights.ts';
import { vertexNormals } from './vertexNormals.ts';

/** Moves a vertex of the standard figure to its position in another build. */
export type Reshape = (point: Vector3, part: Pick<Chain, 'of'>) => void;

export interface SkinGeometry {
  readonly near: BufferGeometry;
  /** Low-detail indices over the same vertices. */
  readonly distant: Uint16Array;
}

/** Capacity of the shared scratch buffers, enough for the most complex outfit. */
const MAX_VERTICES = 16_384;
const positions = new Float32Array(MAX_VERTICES * 3);
const colors = new Float32Array(MAX_VERTICES * 3);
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

  /**
   * Adds a mesh of a stock character file, multiplying its vertex colours by `color`. Its joint indices follow
   * `JOINTS`, and `userData.lodIndices` is its low-detail level.
   */
  addSkinned(geometry: BufferGeometry, color: Color, metresPerUnit: number): this {
    const [position, shade, joint, weight] = ['position', 'color', 'skinIndex', 'skinWeight'].map((name) =>
      geometry.getAttribute(name),
    );
    if (!position || !shade || !joint || !weight) return this;
    const { count } = position;
    const first = this.#reserve(count);
    for (let i = 0; i < count; i++) {
      const part = JOINT_PARTS[joint.getX(i)];
      point.fromBufferAttribute(position, i).multiplyScalar(metresPerUnit);
      if (part) {
        point.x *= part.side;
        this.#reshape?.(point, part);
        point.x *= part.side;
      }
      tint.fromBufferAttribute(shade, i).multiply(color);
      writeVertex(first + i, joint.getX(i), joint.getY(i), Math.round(weight.getY(i) * 255));
    }
    const triangles = geometry.index?.array;
    const lowDetail: ArrayLike<number> | undefined = geometry.userData.lodIndices ?? triangles;
    this.#indexes = appendIndices(indexes, this.#indexes, triangles, count, first, false);
    this.#distant = appendIndices(distant, this.#distant, lowDetail, count, first, false);
    return this;
  }

  build(): SkinGeometry {
    const vertexCount = this.#vertexCount;
    const position = positions.slice(0, vertexCount * 3);
    const index = indexes.slice(0, this.#indexes);
    const near = new BufferGeometry()
      .setAttribute('position', new BufferAttribute(position, 3))
      .setAttribute('normal', new BufferAttribute(vertexNormals(position, index), 3))
      .setAttribute('color', new BufferAttribute(colors.slice(0, vertexCount * 3), 3))
      .setAttribute('skinIndex', new BufferAttribute(joints.slice(0, vertexCount * 4), 4))
      .setAttribute('skinWeight', new BufferAttribute(weights.slice(0, vertexCount * 4), 4, true))
      .setIndex(new BufferAttribute(index, 1));
    return { near, distant: distant.slice(0, this.#distant) };
  }

  /** Returns the index of the first new vertex. */
  #reserve(count: number): number {
    const first = this.#vertexCount;
    if (first + count > MAX_VERTICES) throw new Error('The outfit has too many vertices');
    this.#vertexCount += count;
    return first;
  }

  #bake(geo: BufferGeometry, isMirrored: boolean): void {
    const source = geo.getAttribute('position').array;
    const count = source.length / 3;
    const first = this.#reserve(count);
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
      bind(point);
      point.x *= side;
      writeVertex(first + i, influence.first, influence.second, influence.weight);
    }
    const triangles = geo.index?.array;
    this.#indexes = appendIndices(indexes, this.#indexes, triangles, count, first, isMirrored);
    if (!isSmall(first * 3, this.#vertexCount * 3)) {
      const lowDetail = lodIndicesOf(geo) ?? triangles;
      this.#distant = appendIndices(distant, this.#distant, lowDetail, count, first, isMirrored);
    }
  }
}

/** Stores `point` and `tint` with two joints; `weight` is the second one's, 0 to 255. */
function writeVertex(vertex: number, first: number, second: number, weight: number): void {
  point.toArray(positions, vertex * 3);
  tint.toArray(colors, vertex * 3);
  const slot = vertex * 4;
  joints[slot] = first;
  joints[slot + 1] = second;
  weights[slot] = 255 - weight;
  weights[slot + 1] = weight;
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
