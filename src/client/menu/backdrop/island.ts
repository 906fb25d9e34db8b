import type { Vector3Tuple } from '#core/vector.ts';
import { BufferGeometry, Float32BufferAttribute, Group, type Mesh } from '#scene/three.ts';
import { box, cloud, crate, deepColor, material, mesh, rock, tree } from './solids.ts';

const RIM_POINTS = 28;
const RINGS = 6;
const BASE_HEIGHT = -2.8;
const RADIUS_X = 14;
const RADIUS_Z = 10;

// biome-ignore format: a table.
const ROCKS = [[-7, 5, 1.2], [-1, -2, 0.8], [3, 1, 0.9], [11, -2, 1.1], [-9, -1, 0.55], [3, 6, 0.7]] as const;
// biome-ignore format: a table.
const BUSHES = [[1, 5], [2, 5.5], [3.2, 5.2], [8, -3], [-5, -4]] as const;

export function buildIsland(): Group {
  const cube = (centre: Vector3Tuple, side: number, color: number): Mesh =>
    box(centre, [side, side, side], color);
  const peak = rock([1, 4, -5], 3, 0x9a9690);
  peak.scale.set(1, 1.9, 0.95);
  const white = material(0xfff8e7);
  return new Group().add(
    grass(),
    earth(),
    peak,
    ...tree([-7, 1.7, -2], 1.15),
    ...tree([8, 2.1, -4], 1.3),
    ...tree([11, 1.3, 1], 0.85),
    ...tree([-10, 1.1, 4], 0.95),
    box([5, 2.2, -6], [3, 2.5, 3], 0x8b9360),
    box([5, 3.6, -6], [3.1, 0.4, 3.1], 0xa6b955),
    box([8, 3.1, -7], [2, 4, 2], 0xcc825c),
    cube([-4, 2.1, -5], 1.5, 0xf0bd4c),
    ...crate([-3, 1.2, 4], 1.7),
    ...crate([6, 1.2, 2], 1.7),
    ...crate([8, 1.2, 2.5], 1.8),
    cube([-0.5, 1.7, 1.5], 2, 0xe68a60),
    cube([5, 2.4, -1], 1.9, 0x72a5bf),
    cube([-0.8, 1.25, 6], 2, 0x6d9db4),
    cube([9, 1.25, 5], 1.5, 0xe8ba4e),
    ...ROCKS.map(([x, z, radius]) => rockOnGround(x, z, radius, 0xb3a08a)),
    ...BUSHES.map(([x, z]) => rockOnGround(x, z, 0.7, 0x739844)),
    ...cloud([-7, 9, -8], 1.3, white),
    ...cloud([8, 11, -10], 1, white),
  );
}

/** The ground rises towards the back. `reach` is 0 at the centre and 1 on the rim. */
const groundHeight = (x: number, z: number, reach: number): number =>
  0.9 + 0.28 * Math.max(0, -z - 1) + 0.22 * Math.sin(0.46 * x + 0.3 * z) + 0.35 * (1 - reach);

function rockOnGround(x: number, z: number, radius: number, color: number): Mesh {
  const y = groundHeight(x, z, Math.hypot(x / RADIUS_X, z / RADIUS_Z));
  return rock([x, y + 0.3 * radius, z], radius, color);
}

/** A vertex of the ground, which is an irregular ellipse. */
function groundPoint(index: number, reach: number): Vector3Tuple {
  const angle = (2 * Math.PI * index) / RIM_POINTS;
  const radius = reach * (1 + 0.07 * Math.sin(2.7 * index) + 0.04 * Math.cos(4.1 * index));
  const x = RADIUS_X * radius * Math.cos(angle);
  const z = RADIUS_Z * radius * Math.sin(angle);
  return [x, groundHeight(x, z, reach), z];
}

function geometryOf(points: readonly Vector3Tuple[], triangles?: number[]): BufferGeometry {
  const geometry = new BufferGeometry().setAttribute(
    'position',
    new Float32BufferAttribute(points.flat(), 3),
  );
  if (triangles) geometry.setIndex(triangles);
  geometry.computeVertexNormals();
  return geometry;
}

function grass(): Mesh {
  const points: Vector3Tuple[] = [];
  const colors: number[] = [];
  const triangles: number[] = [];
  for (let ring = 0; ring <= RINGS; ring++) {
    for (let index = 0; index < RIM_POINTS; index++) {
      const reach = ring / RINGS;
      points.push(groundPoint(index, reach));
      const color = deepColor(0xb5c66d).lerp(deepColor(0x9daf56), 0.7 * reach);
      colors.push(...color.multiplyScalar(0.94 + 0.07 * Math.sin(3 * index + ring)));
      const a = ring * RIM_POINTS + index;
      const b = ring * RIM_POINTS + ((index + 1) % RIM_POINTS);
      if (ring < RINGS) triangles.push(a, b, a + RIM_POINTS, b, b + RIM_POINTS, a + RIM_POINTS);
    }
  }
  const geometry = geometryOf(points, triangles).setAttribute('color', new Float32BufferAttribute(colors, 3));
  return mesh(geometry, material(0xffffff));
}

/** The band of earth below the rim. */
function earth(): Mesh {
  const lowered = ([x, , z]: Vector3Tuple): Vector3Tuple => [x, BASE_HEIGHT, z];
  const points = Array.from({ length: RIM_POINTS }, (_, index) => {
    const [p, q] = [groundPoint(index, 1), groundPoint((index + 1) % RIM_POINTS, 1)];
    return [p, q, lowered(p), q, lowered(q), lowered(p)];
  });
  return mesh(geometryOf(points.flat()), material(0x9ca05f));
}
