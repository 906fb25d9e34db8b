import { clamp } from '#core/math.ts';

export interface SmokeCloud {
  readonly pos: { readonly x: number; readonly y: number; readonly z: number };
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

export type SmokeSettings = Partial<Pick<SmokeCloud, 'radius' | 'duration' | 'grow' | 'fade'>>;

/** Metres from the source up to the cloud's centre. */
const RISES = 1.5;

/** Simulates smoke clouds that grow, linger and fade, independently of rendering. */
export class SmokeField {
  /** Oldest first. Copy-on-write. */
  clouds: readonly SmokeCloud[] = [];

  add({ x, y, z }: SmokeCloud['pos'], settings: SmokeSettings = {}): SmokeCloud {
    const { radius = 8, duration = 25, grow = 2, fade = 5 } = settings;
    const pos = { x, y: y + RISES, z };
    const cloud = { ...{ pos, radius, duration, grow, fade }, age: 0, size: 0, density: 0 };
    this.clouds = [...this.clouds, cloud];
    return cloud;
  }

  update(dt: number): void {
    for (const cloud of this.clouds) {
      const { duration, grow, fade, radius } = cloud;
      cloud.age += dt;
      cloud.density = clamp(Math.min(cloud.age / grow, (duration - cloud.age) / fade), 0, 1);
      cloud.size = radius * cloud.density;
    }
    if (this.clouds.some(isOver)) this.clouds = this.clouds.filter((cloud) => !isOver(cloud));
  }

  remove(cloud: SmokeCloud): void {
    this.clouds = this.clouds.filter((other) => other !== cloud);
  }

  clear(): void {
    this.clouds = [];
  }
}

const isOver = ({ age, duration }: SmokeCloud): boolean => age >= duration;
