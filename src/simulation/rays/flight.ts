import { V } from '#core/vector.ts';

/** A target with a point containment test. */
export interface Hittable {
  hitTest(point: V): boolean;
}

/** A vertical bounding cylinder, in metres. */
export interface Column {
  x: number;
  z: number;
  radius: number;
  bottom: number;
  top: number;
}

const point = new V();

/** A shot's ray, shortened as nearer hits are found. */
export class Flight {
  readonly origin: V;
  readonly direction: V;
  /** Metres to the nearest hit so far. */
  reach: number;

  constructor(origin: V, direction: V, reach: number) {
    this.origin = origin;
    this.direction = direction;
    this.reach = reach;
  }

  /**
   * Marches the ray through the body's bounding cylinder, starting `from` metres out in steps of `stride` metres. On a
   * hit within `reach`, shortens `reach` and returns true.
   */
  enters(body: Hittable, { x, z, radius, bottom, top }: Column, from: number, stride: number): boolean {
    const { origin, direction } = this;
    const flat = direction.x * direction.x + direction.z * direction.z;
    const dx = x - origin.x;
    const dz = z - origin.z;
    const beside = dx * direction.z - dz * direction.x;
    const room = radius * radius * flat - beside * beside;
    if (room < 0 || bottom >= top) return false;

    let enter = from;
    let leave = this.reach;
    if (flat > 0) {
      const middle = (dx * direction.x + dz * direction.z) / flat;
      const half = Math.sqrt(room) / flat;
      enter = Math.max(enter, middle - half);
      leave = Math.min(leave, middle + half);
    } else if (dx * dx + dz * dz > radius * radius) {
      return false;
    }
    if (direction.y !== 0) {
      const low = (bottom - origin.y) / direction.y;
      const high = (top - origin.y) / direction.y;
      enter = Math.max(enter, Math.min(low, high));
      leave = Math.min(leave, Math.max(low, high));
    } else if (origin.y < bottom || origin.y > top) {
      return false;
    }

    for (let t = enter; t <= leave; t += stride) {
      if (!body.hitTest(point.copy(direction).multiplyScalar(t).add(origin))) continue;
      this.reach = t;
      return true;
    }
    return false;
  }

  /** The point at a distance along the ray. */
  at(distance: number): V {
    return this.direction.clone().multiplyScalar(distance).add(this.origin);
  }

  /** The current end point and its distance. */
  end(): { point: V; distance: number } {
    return { point: this.at(this.reach), distance: this.reach };
  }
}
