// A small map with what imported and built maps have: houses, meshes at every slope, steep ground, and a pool.
import type { MapData, MapObject } from '#content/documents/mapDocument.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { box, quad } from '#simulation/map/staticMesh/testing/shapes.ts';
import { Course } from '../../obstacleCourse.ts';
import { housesWithDoors } from '../../pieceHouse.ts';

/** Metres. A mesh reaches at most half as far from its middle. */
const MESH_SIZE = 16;
const LOT = 17;
/** Metres from the middle to the map's edges. */
const EDGE = 80;
const RADIANS_PER_DEGREE = Math.PI / 180;

/** A flat wall that consists of many triangles, as compiled maps have them. */
const tiledWall = (width: number, height: number, tile: number): number[] => {
  const triangles: number[] = [];
  for (let x = -width / 2; x < width / 2; x += tile) {
    for (let y = 0; y < height; y += tile) {
      triangles.push(...quad([x, y, 0], [x + tile, y, 0], [x + tile, y + tile, 0], [x, y + tile, 0]));
    }
  }
  return [...triangles, ...box(0, height / 2, -0.15, width, height, 0.3)];
};

/** A wedge that rises towards −Z. */
const slope = (degrees: number, length: number): number[] => {
  const height = length * Math.tan(degrees * RADIANS_PER_DEGREE);
  const [front, back] = [length / 2, -length / 2];
  return [
    quad([-2, 0, front], [2, 0, front], [2, height, back], [-2, height, back]),
    quad([2, 0, back], [-2, 0, back], [-2, height, back], [2, height, back]),
    [2, 0, front, 2, 0, back, 2, height, back],
    [-2, 0, back, -2, 0, front, -2, height, back],
  ].flat();
};

const stairs = (rise: number, tread: number, count: number): number[] =>
  Array.from({ length: count }, (_, n) =>
    box(0, ((n + 1) * rise) / 2, 3 - n * tread - 1, 3, (n + 1) * rise, 2),
  ).flat();

/** A ceiling that comes down from 3 m to the ground, closed on one side. */
const leanTo = (): number[] => [
  ...quad([-3, 3, 4], [3, 3, 4], [3, 0, -4], [-3, 0, -4]),
  ...quad([-3, 3.2, 4], [-3, 0.2, -4], [3, 0.2, -4], [3, 3.2, 4]),
  ...box(3.1, 1.6, 0, 0.2, 3.2, 8),
];

/** Two walls that meet at an angle. */
function corner(degrees: number): number[] {
  const [x, z] = [Math.sin(degrees * RADIANS_PER_DEGREE) * 5, Math.cos(degrees * RADIANS_PER_DEGREE) * 5];
  const wall = (a: Vector3Tuple, b: Vector3Tuple): number[] =>
    quad(a, b, [b[0], 3, b[2]], [a[0], 3, a[2]]).concat(quad(b, a, [a[0], 3, a[2]], [b[0], 3, b[2]]));
  return [...wall([0, 0, 0], [0, 0, 5]), ...wall([0, 0, 0], [x, 0, z])];
}

const gap = (width: number): number[] => [
  ...box(-1.5 - width / 2, 1.5, 0, 3, 3, 2),
  ...box(1.5 + width / 2, 1.5, 0, 3, 3, 2),
];

/** A half pipe along Z, with vertical edges. */
function halfPipe(radius: number): number[] {
  const edge = (n: number): [number, number] => [
    -Math.cos((n * Math.PI) / 12) * radius,
    radius - Math.sin((n * Math.PI) / 12) * radius,
  ];
  return Array.from({ length: 12 }, (_, n) => {
    const [[x0, y0], [x1, y1]] = [edge(n), edge(n + 1)];
    return quad([x0, y0, 4], [x1, y1, 4], [x1, y1, -4], [x0, y0, -4]);
  }).flat();
}

const MESHES = [
  tiledWall(6, 3, 0.5),
  tiledWall(6, 3, 1),
  slope(25, 6),
  slope(40, 5),
  slope(50, 4),
  slope(60, 3),
  stairs(0.2, 0.3, 12),
  stairs(0.4, 0.5, 6),
  leanTo(),
  corner(30),
  corner(70),
  gap(0.85),
  gap(1),
  halfPipe(3),
  [...box(0, 0.45, 0, 2, 0.9, 2), ...box(2.5, 0.7, 0, 1.4, 1.4, 1.4), ...box(-2, 0.3, 1, 1, 0.6, 1)],
];

/** Blocks and doors: slabs, stairs, yards, and low things with and without a floor on top. */
function blocks(): MapObject[] {
  const course = new Course();
  course.at(-42, -25).slab(0.5).at(-42, -42, 0.4).stairs(0.2, 0.4, 10, true);
  course.at(-25, -42).yard(1.2).at(-8, -42, 0.7).openYard(1);
  course.at(9, -42);
  for (const [n, height] of [0.5, 0.9, 1.2, 1.6].entries()) {
    course.add('block', [n * 2.2 - 3, 0, 0], [1.1, height, 1.1], { properties: { walkable: n % 2 === 0 } });
  }
  course.add('block', [0, 1.3, 4], [6, 0.3, 2]).add('block', [0, 0, -4], [6, 1.1, 0.15]);
  return course.objects;
}

const meshes = (): MapObject[] =>
  MESHES.map((triangles, n) => ({
    id: `mesh-${n}`,
    type: 'mesh',
    position: [((n % 5) - 1) * LOT, 0, (Math.floor(n / 5) - 1) * LOT - 4],
    size: [MESH_SIZE, MESH_SIZE, MESH_SIZE],
    yaw: n % 2 === 0 ? 0 : 0.35,
    color: 0xd8ccb4,
    geometry: { positions: triangles.map((at) => at / MESH_SIZE) },
  }));

/** Level, but for a basin that gets 2.5 m deep in the south-east, and hills of 45 and 60° in the south-west. */
function heightAt(x: number, z: number): number {
  if (z < 34 || z > 60) return 0;
  if (x > 10 && x < 60) return -Math.min(2.5, (z - 34) / 8, x - 10, 60 - x);
  if (x > -55 && x < -35) return Math.min(x + 55, -35 - x, 4);
  if (x > -30 && x < -12) return Math.min(x + 30, -12 - x, 3) * 1.7;
  return 0;
}

export function meshMapData(): Pick<MapData, 'bounds' | 'objects' | 'terrain' | 'water'> {
  const samples = Array.from({ length: 2 * EDGE + 1 }, (_, n) => n - EDGE);
  return {
    bounds: { minX: -EDGE, maxX: EDGE, minZ: -EDGE, maxZ: EDGE },
    objects: [...housesWithDoors([{ x: -42, z: 0, yaw: 0 }]), ...blocks(), ...meshes()],
    terrain: {
      width: samples.length,
      depth: samples.length,
      cell: 1,
      origin: [-EDGE, 0, -EDGE],
      heights: samples.flatMap((z) => samples.map((x) => heightAt(x, z))),
    },
    water: [{ x: 35, z: 47, width: 50, depth: 26, level: -0.05 }],
  };
}
