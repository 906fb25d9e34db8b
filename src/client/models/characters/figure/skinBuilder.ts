// Bakes the parts of a person into one skin over the skeleton, so that a whole person draws at once.
import { BufferAttribute, BufferGeometry, Color, Euler, Matrix4, Vector3 } from '#scene/three.ts';
import { JOINTS, type Joint } from './joints.ts';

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

const place = new Matrix4();
const turn = new Euler();
const tint = new Color();
const point = new Vector3();

/** Metres above the feet. */
const HIPS = 0.98;

const numberOf = new Map<Joint, number>(JOINTS.map((joint, number) => [joint, number]));
/** The joint on the other side. */
const otherSide = JOINTS.map((joint) => {
  const twin = joint.replace(/(L|R)$/, (side) => (side === 'L' ? 'R' : 'L')) as Joint;
  return numberOf.get(twin) ?? 0;
});

export class SkinBuilder {
  readonly #reshape: Reshape | undefined;
  #chain: Chain = { of: 'trunk', stops: [['Body', 0]] };
  #paired = false;
  #corners = 0;
  readonly #positions: number[] = [];
  readonly #colors: number[] = [];
  readonly #joints: number[] = [];
  readonly #weights: number[] = [];
  readonly #indexes: number[] = [];

  constructor(reshape?: Reshape) {
    this.#reshape = reshape;
  }

  /** What the parts added from now on move with. Parts of the left side are added for both sides, unless they are alone. */
  follow(chain: Chain, { alone = false } = {}): this {
    this.#chain = chain;
    this.#paired = !alone && chain.stops.some(([joint]) => joint.endsWith('L'));
    return this;
  }

  /** Takes a part over, like the builder of rigid models does: metres, radians, 0xRRGGBB. */
  add(geo: BufferGeometry, color: number, x = 0, y = 0, z = 0, rx = 0, ry = 0, rz = 0): this {
    place.makeRotationFromEuler(turn.set(rx, ry, rz)).setPosition(x, y, z);
    tint.setHex(color);
    this.#bake(geo, false);
    if (this.#paired) this.#bake(geo, true);
    geo.dispose();
    return this;
  }

  build(): BufferGeometry {
    const geometry = new BufferGeometry()
      .setAttribute('position', new BufferAttribute(new Float32Array(this.#positions), 3))
      .setAttribute('color', new BufferAttribute(new Float32Array(this.#colors), 3))
      .setAttribute('skinIndex', new BufferAttribute(new Uint8Array(this.#joints), 4))
      .setAttribute('skinWeight', new BufferAttribute(new Uint8Array(this.#weights), 4, true))
      .setIndex(new BufferAttribute(new Uint16Array(this.#indexes), 1));
    geometry.computeVertexNormals();
    return geometry;
  }

  #bake(geo: BufferGeometry, mirrored: boolean): void {
    const position = geo.getAttribute('position');
    const first = this.#corners;
    for (let i = 0; i < position.count; i++) {
      point.fromBufferAttribute(position, i).applyMatrix4(place);
      this.#reshape?.(point, this.#chain);
      this.#bind(mirrored);
      this.#positions.push(mirrored ? -point.x : point.x, point.y, point.z);
      this.#colors.push(tint.r, tint.g, tint.b);
    }
    this.#corners += position.count;
    const count = geo.index?.count ?? position.count;
    for (let i = 0; i < count; i += 3) {
      const [a, b, c] = mirrored ? [i, i + 2, i + 1] : [i, i + 1, i + 2];
      for (const corner of [a, b, c]) this.#indexes.push(first + (geo.index?.getX(corner) ?? corner));
    }
  }

  #bind(mirrored: boolean): void {
    const { stops, along, drapes } = this.#chain;
    const below = HIPS - point.y;
    if (drapes && below > 0) {
      const beside = Math.min(1, Math.abs(point.x) / 0.06);
      const share = Math.round(255 * beside * Math.min(0.6, below * 6));
      this.#joints.push(
        numberOf.get('Body') ?? 0,
        numberOf.get(point.x > 0 ? 'UpperLegL' : 'UpperLegR') ?? 0,
        0,
        0,
      );
      this.#weights.push(255 - share, share, 0, 0);
      return;
    }
    const at = along === 'z' ? point.z : point.y;
    let above = stops.findIndex(([, stop]) => stop > at);
    if (above < 0) above = stops.length;
    const [lower, from] = stops[above - 1] ?? stops[0] ?? ['Body', 0];
    const [upper, to] = stops[above] ?? [lower, from];
    const share = to > from && at > from ? Math.round((255 * (at - from)) / (to - from)) : 0;
    const [a, b] = [numberOf.get(lower) ?? 0, numberOf.get(upper) ?? 0];
    this.#joints.push(mirrored ? (otherSide[a] ?? a) : a, mirrored ? (otherSide[b] ?? b) : b, 0, 0);
    this.#weights.push(255 - share, share, 0, 0);
  }
}
