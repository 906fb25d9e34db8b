// How pieces are drawn: all that look alike in a single draw.
import { smoothstep } from '#core/math.ts';
import { V } from '#core/vector.ts';
import {
  type BufferGeometry,
  IcosahedronGeometry,
  type Material,
  Matrix4,
  MeshBasicMaterial,
  MeshLambertMaterial,
  type Object3D,
  RingGeometry,
} from '#scene/three.ts';
import { Instances } from './instances.ts';
import type { PieceLook } from './kinds.ts';
import { MOST_PIECES, type Piece } from './pieces.ts';

/** A streak grows by this share of its width with every m/s. */
const STRETCH = 0.3;
/** Of the width of a chip. */
const SLIM = 0.6;
/** Metres: the drawn water is a little off the true one. */
const OVER_WATER = 0.04;

const place = new Matrix4();
const size = new V();
const along = new V();
const across = new V();
const over = new V();

export class DrawnPieces {
  /** The light of the world falls on these, */
  readonly #small: Instances;
  readonly #puffs: Instances;
  readonly #rings: Instances;
  /** and these shine. */
  readonly #sparks: Instances;
  readonly #flames: Instances;
  readonly #all: readonly Instances[];

  constructor(scene: Object3D) {
    const instances = (geometry: BufferGeometry, material: Material) =>
      new Instances(scene, geometry, material, MOST_PIECES);
    const lit = (settings: object) => new MeshLambertMaterial({ vertexColors: true, ...settings });
    const bright = () => new MeshBasicMaterial({ vertexColors: true });
    const small = () => new IcosahedronGeometry(1, 0);
    const round = () => new IcosahedronGeometry(1, 1);
    const ring = new RingGeometry(0.86, 1, 24).rotateX(-Math.PI / 2);
    this.#small = instances(small(), lit({ flatShading: true }));
    this.#puffs = instances(round(), lit({ flatShading: true }));
    this.#rings = instances(ring, lit({ transparent: true, depthWrite: false }));
    this.#sparks = instances(small(), bright());
    this.#flames = instances(round(), bright());
    this.#all = [this.#small, this.#puffs, this.#rings, this.#sparks, this.#flames];
  }

  show(pieces: readonly Piece[]): void {
    for (const piece of pieces) {
      const age = 1 - piece.life / piece.span;
      const { shape } = piece.look;
      this.#drawing(piece).add(PLACES[shape](piece, age), piece.color, shape === 'ring' ? 1 - age : 1);
    }
    for (const instances of this.#all) instances.show();
  }

  dispose(): void {
    for (const instances of this.#all) instances.dispose();
  }

  #drawing({ look: { shape, glow } }: Piece): Instances {
    if (shape === 'ring') return this.#rings;
    if (shape === 'puff') return glow ? this.#flames : this.#puffs;
    return glow ? this.#sparks : this.#small;
  }
}

/** Nothing vanishes at once. */
const shrunk = (age: number): number => Math.min(1, (1 - age) * 5);
const swollen = (age: number): number => 1.4 * smoothstep(-0.1, 0.35, age) * (1 - smoothstep(0.5, 1, age));

const EVEN = [1, 1, 1] as const;

const PLACES: Readonly<Record<PieceLook['shape'], (piece: Piece, age: number) => Matrix4>> = {
  chip({ look, radius, axis, angle, position }, age) {
    const [width, height, depth] = look.sides ?? EVEN;
    size.set(width, height, depth).multiplyScalar(radius * shrunk(age));
    return place.makeRotationAxis(axis, angle).scale(size).setPosition(position);
  },
  puff({ radius, axis, span, position }, age) {
    size.setScalar(radius * swollen(age));
    return place.makeRotationAxis(axis, span).scale(size).setPosition(position);
  },
  streak({ radius, velocity, position }, age) {
    const speed = velocity.length();
    const width = radius * shrunk(age) * SLIM;
    if (speed > 0) along.copy(velocity).divideScalar(speed);
    else along.set(0, 1, 0);
    across.set(along.z, 0, -along.x);
    if (across.lengthSq() < 1e-6) across.set(1, 0, 0);
    across.normalize().multiplyScalar(width);
    over.crossVectors(along, across);
    along.multiplyScalar(width * (1 + STRETCH * speed));
    return place.makeBasis(across, over, along).setPosition(position);
  },
  ring({ radius, axis, position: { x, y, z } }, age) {
    const width = radius * Math.sqrt(age);
    across.set(axis.y, -axis.x, 0).normalize();
    over.crossVectors(across, axis);
    place.makeBasis(across, axis, over).scale(size.setScalar(width));
    return place.setPosition(x, y + OVER_WATER, z);
  },
};
