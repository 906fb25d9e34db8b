// Particle emission and simulation.
import type { ParticleKind } from '#content/stock/particleKind.ts';
import { PHYSICS } from '#content/stock/physics.ts';
import { rand } from '#core/random.ts';
import { V } from '#core/vector.ts';
import { Color } from '#scene/three.ts';
import type { BurstOptions } from '#simulation/characters/characterWorld.ts';
import { LifetimePool } from './lifetimePool.ts';
import { PARTICLE_KINDS, type ParticleStyle, stylesOf } from './particleKinds.ts';

/** Above this many live particles, a burst emits at most `THROTTLED_BURST_COUNT`. */
const BUSY = 700;
const THROTTLED_BURST_COUNT = 2;
export const MAX_PARTICLES = 1024;

/** In metres. */
const RADIUS = 0.055;
const TUMBLE_RADIANS_PER_SECOND = 5;
/** A particle is removed this far below the water surface, in metres. */
const MAX_DEPTH = 0.3;
/** A ring survives only within this distance of the water surface, in metres. */
const MAX_RING_DISTANCE = 1;

export interface Particle {
  style: ParticleStyle;
  readonly color: Color;
  readonly position: V;
  /** In m/s. */
  readonly velocity: V;
  /** In m/s²; negative for rising particles. */
  gravity: number;
  /** In metres. */
  radius: number;
  /** Remaining and total lifetime, in seconds. */
  life: number;
  span: number;
  /** Tumble axis and angle in radians. For a ring, the axis is the water's normal. */
  readonly axis: V;
  angle: number;
}

/** The height of a surface at a ground point. */
export type Surface = (x: number, z: number) => number;

const newParticle = (): Particle => ({
  style: PARTICLE_KINDS.stone[0],
  color: new Color(),
  position: new V(),
  velocity: new V(),
  axis: new V(),
  gravity: 0,
  radius: 0,
  life: 0,
  span: 0,
  angle: 0,
});

export class ParticleSystem {
  readonly live = new LifetimePool<Particle>(MAX_PARTICLES, newParticle);

  emit(
    at: V,
    kind: ParticleKind,
    count: number,
    spread: number,
    up: number,
    options: BurstOptions = {},
  ): void {
    const { size = 1, gravity = PHYSICS.rockGravity, life = 1 } = options;
    const styles = stylesOf(kind);
    const emitted = this.live.list.length > BUSY ? Math.min(count, THROTTLED_BURST_COUNT) : count;
    for (let n = 0; n < emitted; n++) {
      const particle = this.live.add();
      if (!particle) return;
      const style = styles[n % styles.length] ?? particle.style;
      particle.style = style;
      particle.color.set(style.color).multiplyScalar(style.glow ?? 1);
      particle.position.copy(at);
      particle.velocity.set(rand(-1, 1) * spread, rand(0.3, 1) * up, rand(-1, 1) * spread);
      particle.gravity = gravity * (style.weight ?? 1);
      particle.radius = RADIUS * rand(0.6, 2) * size * (style.size ?? 1);
      particle.life = particle.span = rand(0.6, 1.3) * life;
      particle.axis.randomDirection();
      particle.angle = rand(0, Math.PI);
    }
  }

  /** Advances the particles, removing those under water or below the ground. */
  simulate(dt: number, water: Surface, floor: Surface): void {
    for (const particle of this.live.list) {
      if (particle.style.shape === 'ring') float(particle, water);
      else move(particle, dt);
      const { x, y, z } = particle.position;
      if (y < water(x, z) - MAX_DEPTH || y < floor(x, z)) particle.life = 0;
    }
    this.live.age(dt);
  }
}

function move(particle: Particle, dt: number): void {
  const { style, position, velocity, gravity } = particle;
  velocity.y -= gravity * dt;
  if (style.drag) velocity.multiplyScalar(Math.exp(-style.drag * dt));
  position.addScaledVector(velocity, dt);
  particle.angle += TUMBLE_RADIANS_PER_SECOND * dt;
}

function float(particle: Particle, water: Surface): void {
  const { position, axis } = particle;
  const { x, z } = position;
  const surface = water(x, z);
  if (!(Math.abs(surface - position.y) < MAX_RING_DISTANCE)) particle.life = 0;
  position.y = surface;
  axis.set(water(x - 0.5, z) - water(x + 0.5, z), 1, water(x, z - 0.5) - water(x, z + 0.5)).normalize();
}
