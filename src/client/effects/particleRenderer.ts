// Renders particles with one instanced draw call per appearance.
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
import { fireballMaterial } from './fireballMaterial.ts';
import { InstanceBatch } from './instanceBatch.ts';
import type { ParticleStyle } from './particleKinds.ts';
import { MAX_PARTICLES, type Particle } from './particles.ts';
import { smokeMaterial } from './smokeMaterial.ts';

/** A streak lengthens by this fraction of its width per m/s. */
const STRETCH = 0.3;
/** Streak width relative to a chip's. */
const STREAK_WIDTH = 0.6;
const PUFF_OPACITY = 0.75;
/** Lifts rings above the rendered water, which deviates slightly from the simulated surface. In metres. */
const RING_LIFT = 0.04;
/** Chips and streaks shrink to nothing between these distances from the eye, in metres, so that they never fill the view. */
const NEAR_FADE = [0.3, 2.5] as const;

const transform = new Matrix4();
const size = new V();
const along = new V();
const across = new V();
const over = new V();

export class ParticleRenderer {
  /** Lit particles. */
  readonly #small: InstanceBatch;
  readonly #puffs: InstanceBatch;
  readonly #rings: InstanceBatch;
  /** Emissive particles. */
  readonly #sparks: InstanceBatch;
  readonly #flames: InstanceBatch;
  readonly #all: readonly InstanceBatch[];

  constructor(scene: Object3D) {
    const instances = (geometry: BufferGeometry, material: Material) =>
      new InstanceBatch(scene, geometry, material, MAX_PARTICLES);
    // Opaque particles are "transparent" too, like the rings and the flashes, to share their shader programs.
    const shared = { vertexColors: true, transparent: true };
    const lit = (depthWrite: boolean) =>
      new MeshLambertMaterial({ ...shared, flatShading: true, depthWrite });
    const bright = () => new MeshBasicMaterial(shared);
    const small = () => new IcosahedronGeometry(1, 0);
    const ring = new RingGeometry(0.86, 1, 24).rotateX(-Math.PI / 2);
    // Drawn in this order: what writes depth comes first, so that smoke veils it.
    this.#small = instances(small(), lit(true));
    this.#sparks = instances(small(), bright());
    this.#flames = instances(new IcosahedronGeometry(1, 1), fireballMaterial());
    this.#puffs = instances(new IcosahedronGeometry(1, 2), smokeMaterial());
    this.#rings = instances(ring, lit(false));
    this.#all = [this.#small, this.#puffs, this.#rings, this.#sparks, this.#flames];
  }

  show(particles: readonly Particle[], eye: V | undefined): void {
    for (const particle of particles) {
      const age = 1 - particle.life / particle.span;
      const { style, color, position } = particle;
      const matrix = TRANSFORMS[style.shape](particle, age);
      if (eye && (style.shape === 'chip' || style.shape === 'streak')) {
        matrix.scale(size.setScalar(smoothstep(NEAR_FADE[0], NEAR_FADE[1], position.distanceTo(eye))));
      }
      this.#batchFor(particle).add(matrix, color, opacityOf(style, age));
    }
    for (const instances of this.#all) instances.show();
  }

  dispose(): void {
    for (const instances of this.#all) instances.dispose();
  }

  #batchFor({ style: { shape, glow } }: Particle): InstanceBatch {
    if (shape === 'ring') return this.#rings;
    if (shape === 'puff') return glow ? this.#flames : this.#puffs;
    return glow ? this.#sparks : this.#small;
  }
}

/** Rings and smoke fade out; the other particles are opaque and shrink instead. */
function opacityOf({ shape, glow }: ParticleStyle, age: number): number {
  if (shape === 'ring') return 1 - age;
  return shape === 'puff' && !glow ? PUFF_OPACITY * (1 - smoothstep(0.2, 1, age)) : 1;
}

/** Smoke keeps expanding while it thins. */
const billowed = (age: number): number => 0.6 + 2.2 * Math.sqrt(age);
/** Shrinks a particle at the end of its life, so that it doesn't pop out. */
const shrunk = (age: number): number => Math.min(1, (1 - age) * 5);
const swollen = (age: number): number => 1.4 * smoothstep(-0.1, 0.35, age) * (1 - smoothstep(0.5, 1, age));

const EVEN = [1, 1, 1] as const;

const TRANSFORMS: Readonly<Record<ParticleStyle['shape'], (particle: Particle, age: number) => Matrix4>> = {
  chip({ style, radius, axis, angle, position }, age) {
    const [width, height, depth] = style.sides ?? EVEN;
    size.set(width, height, depth).multiplyScalar(radius * shrunk(age));
    return transform.makeRotationAxis(axis, angle).scale(size).setPosition(position);
  },
  puff({ style, radius, axis, span, position }, age) {
    size.setScalar(radius * (style.glow ? swollen(age) : billowed(age)));
    return transform.makeRotationAxis(axis, span).scale(size).setPosition(position);
  },
  streak({ radius, velocity, position }, age) {
    const speed = velocity.length();
    const width = radius * shrunk(age) * STREAK_WIDTH;
    if (speed > 0) along.copy(velocity).divideScalar(speed);
    else along.set(0, 1, 0);
    across.set(along.z, 0, -along.x);
    if (across.lengthSq() < 1e-6) across.set(1, 0, 0);
    across.normalize().multiplyScalar(width);
    over.crossVectors(along, across);
    along.multiplyScalar(width * (1 + STRETCH * speed));
    return transform.makeBasis(across, over, along).setPosition(position);
  },
  ring({ radius, axis, position: { x, y, z } }, age) {
    const width = radius * Math.sqrt(age);
    across.set(axis.y, -axis.x, 0).normalize();
    over.crossVectors(across, axis);
    transform.makeBasis(across, axis, over).scale(size.setScalar(width));
    return transform.setPosition(x, y + RING_LIFT, z);
  },
};
