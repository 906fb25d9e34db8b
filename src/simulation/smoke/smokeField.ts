import { clamp } from '#core/math.ts';
import type { HasMode, HasReplication, ModeScripts } from '../world.ts';

interface Point {
  readonly x: number;
  readonly y: number;
  readonly z: number;
}

export interface SmokeCloud {
  readonly pos: Point;
  /** Metres, at full size. */
  readonly radius: number;
  /** Seconds: the total lifetime, and the grow and fade times within it. */
  readonly duration: number;
  readonly grow: number;
  readonly fade: number;
  /** Seconds. */
  age: number;
  /** The current radius in metres and density from 0 to 1, derived from `age`. */
  size: number;
  density: number;
}

type SmokeSettings = Partial<Pick<SmokeCloud, 'radius' | 'duration' | 'grow' | 'fade'>>;

/** Metres from the source up to the cloud's centre. */
export const CENTRE_HEIGHT = 1.5;
/** Metres over which a cloud's opacity ramps up from its edge. */
const SOFT_EDGE = 2;
/** Metres of full-density smoke that block sight. */
const BLOCKING_DEPTH = 1.5;

type SmokeWorld = HasReplication & HasMode<ModeScripts>;

/** Simulates smoke clouds that grow, linger and fade, independently of rendering. */
export class SmokeField {
  /** Oldest first. Copy-on-write. */
  clouds: readonly SmokeCloud[] = [];
  readonly #world: SmokeWorld | undefined;

  /** Without a world, clouds are neither replicated nor owned by scripts. */
  constructor(world?: SmokeWorld) {
    this.#world = world;
  }

  add({ x, y, z }: Point, settings: SmokeSettings = {}): SmokeCloud {
    const { radius = 8, duration = 25, grow = 2, fade = 5 } = settings;
    const pos = { x, y: y + CENTRE_HEIGHT, z };
    const cloud = { pos, radius, duration, grow, fade, age: 0, size: 0, density: 0 };
    this.#world?.replication.track('smoke', cloud);
    this.clouds = [...this.clouds, cloud];
    return cloud;
  }

  update(dt: number): void {
    for (const cloud of this.clouds) {
      const { duration, grow, fade, radius } = cloud;
      cloud.age += dt;
      cloud.density = Math.min(ramp(cloud.age, grow), ramp(duration - cloud.age, fade));
      cloud.size = radius * cloud.density;
      if (cloud.age >= duration) this.remove(cloud);
    }
  }

  remove(cloud: SmokeCloud): void {
    this.#world?.mode?._runtime?.forget(cloud);
    this.clouds = this.clouds.filter((other) => other !== cloud);
  }

  clear(): void {
    for (const cloud of this.clouds) this.remove(cloud);
  }

  /** How opaque the smoke is at a point, 0 to 1. */
  opacityAt({ x, y, z }: Point): number {
    let opacity = 0;
    for (const { pos, size, density } of this.clouds) {
      const inside = size - Math.hypot(x - pos.x, y - pos.y, z - pos.z);
      opacity = Math.max(opacity, density * ramp(inside, SOFT_EDGE));
    }
    return opacity;
  }

  /** Whether the smoke between two points is too thick to see through. Overlapping clouds add up. */
  blocks(a: Point, b: Point): boolean {
    let depth = 0;
    for (const cloud of this.clouds) {
      depth += chordLength(cloud, a, b) * cloud.density;
      if (depth >= BLOCKING_DEPTH) return true;
    }
    return false;
  }
}

/** Rises from 0 to 1 as `value` goes from 0 to `length`, which may be 0. */
const ramp = (value: number, length: number): number => (value > 0 ? Math.min(1, value / length) : 0);

/** The metres of a segment that lie inside a cloud. */
function chordLength({ pos, size }: SmokeCloud, a: Point, b: Point): number {
  const length = Math.hypot(b.x - a.x, b.y - a.y, b.z - a.z);
  if (length === 0) return 0;
  const x = pos.x - a.x;
  const y = pos.y - a.y;
  const z = pos.z - a.z;
  const along = (x * (b.x - a.x) + y * (b.y - a.y) + z * (b.z - a.z)) / length;
  const halfSquared = size * size - (x * x + y * y + z * z - along * along);
  if (halfSquared <= 0) return 0;
  const half = Math.sqrt(halfSquared);
  return clamp(along + half, 0, length) - clamp(along - half, 0, length);
}
