// Authored test maps with stairs, slabs, ramps, walls and doors.
import type { MapObject, MapObjectType } from '#content/documents/mapDocument.ts';
import { mulberry32 } from '#core/random.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';

/** Places objects around an origin on the ground, turned by a yaw, and collects the spots that can be walked to. */
export class Course {
  readonly objects: MapObject[] = [];
  readonly goals: V[] = [];
  #origin = new V();
  #yaw = 0;

  at(x: number, z: number, yaw = 0): this {
    this.#origin = new V(x, 0, z);
    this.#yaw = yaw;
    return this;
  }

  /** `base` is the middle of its underside. */
  add(type: MapObjectType, base: Vector3Tuple, size: Vector3Tuple, more: Partial<MapObject> = {}): this {
    const position = this.#toWorld([base[0], base[1] + size[1] / 2, base[2]]).toArray();
    this.objects.push({
      id: `course-${this.objects.length}`,
      type,
      position,
      size,
      yaw: this.#yaw,
      color: 0xd8ccb4,
      ...more,
    });
    return this;
  }

  slab(height: number): this {
    return this.add('block', [0, 0, 0], [5, height, 5]).#goal([0, height, 0]);
  }

  /** Steps up to a landing: solid to the ground, or separate treads. */
  stairs(rise: number, tread: number, count: number, isOpen = false): this {
    for (let step = 1; step <= count; step++) {
      const base = isOpen ? (step - 1) * rise : 0;
      this.add('block', [0, base, (step - count - 0.5) * tread], [2.5, step * rise - base, tread]);
    }
    return this.#landing(count * rise);
  }

  /** A mesh ramp up to a landing. */
  ramp(degrees: number, length: number): this {
    const height = length * Math.tan((degrees * Math.PI) / 180);
    const [a, b, c, d] = [
      [-0.5, -0.5, -0.5],
      [0.5, -0.5, -0.5],
      [0.5, 0.5, 0.5],
      [-0.5, 0.5, 0.5],
    ];
    const [e, f] = [
      [0.5, -0.5, 0.5],
      [-0.5, -0.5, 0.5],
    ];
    const geometry = { positions: [a, d, c, a, c, b, b, c, e, a, f, d].flat() };
    return this.add('mesh', [0, 0, -length / 2], [3, height, length], { geometry }).#landing(height);
  }

  /** A walled yard with one door. */
  yard(doorWidth: number, hinge: 'left' | 'right' = 'left'): this {
    return this.openYard(doorWidth).add('door', [0, 0, -4], [doorWidth, 2.1, 0.1], { properties: { hinge } });
  }

  /** A walled yard with an empty doorway. */
  openYard(doorWidth: number): this {
    const jamb = (8 - doorWidth) / 2;
    for (const side of [-1, 1]) {
      this.add('block', [side * 4, 0, 0], [0.2, 3, 8]);
      this.add('block', [(side * (doorWidth + jamb)) / 2, 0, -4], [jamb, 3, 0.2]);
    }
    this.add('block', [0, 0, 4], [8, 3, 0.2]);
    return this.add('block', [0, 2.1, -4], [doorWidth, 0.9, 0.2]).#goal([0, 0, 1]);
  }

  #landing(height: number): this {
    return this.add('block', [0, 0, 2], [4, height, 4]).#goal([0, height, 2]);
  }

  #goal(point: Vector3Tuple): this {
    this.goals.push(this.#toWorld(point));
    return this;
  }

  #toWorld(point: Vector3Tuple): V {
    return new V(...point).applyAxisAngle(new V(0, 1, 0), this.#yaw).add(this.#origin);
  }
}

/** Eight random structures around the origin, each with one goal. */
export function randomCourse(seed: number): Course {
  const random = mulberry32(seed);
  const between = (low: number, high: number): number => low + random() * (high - low);
  const course = new Course();
  const structures = [
    () => course.slab(between(0.1, 0.7)),
    () => course.stairs(between(0.12, 0.22), between(0.3, 0.5), Math.floor(between(6, 16)), random() < 0.5),
    () => course.ramp(between(4, 28), between(6, 12)),
    () => course.yard(random() < 0.5 ? 1 : between(1, 1.5), random() < 0.5 ? 'left' : 'right'),
    () => course.openYard(random() < 0.5 ? 1 : between(1, 2)),
  ];
  const lots = [-24, 0, 24].flatMap((x) => [-24, 0, 24].flatMap((z) => (x || z ? [[x, z] as const] : [])));
  for (const [n, [x, z]] of lots.entries()) {
    course.at(x + between(-1, 1), z + between(-1, 1), random() < 0.3 ? 0 : between(0, 2 * Math.PI));
    structures[(n + seed) % structures.length]?.();
  }
  return course;
}

/** Random points on and around the structures, on the top surface: treads, edges and corners. Some are unreachable. */
export function randomSpots({ goals }: Course, world: World, seed: number): V[] {
  const random = mulberry32(seed);
  return goals.map((goal) => {
    const [x, z] = [goal.x + (random() - 0.5) * 10, goal.z + (random() - 0.5) * 10];
    return new V(x, world.groundHeight(x, z), z);
  });
}
