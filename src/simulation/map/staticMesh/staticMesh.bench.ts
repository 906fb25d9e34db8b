// Queries on a map at the triangle limit, compared with three-mesh-bvh on the same triangles.
import { BufferAttribute, BufferGeometry, DoubleSide, Ray } from 'three';
import { MeshBVH } from 'three-mesh-bvh';
import type { MapObject } from '#content/documents/mapDocument.ts';
import { mulberry32 } from '#core/random.ts';
import { V } from '#core/vector.ts';
import { compare, report, time } from '#testing/bench/measure.ts';
import { StaticMeshIndex } from './staticMeshIndex.ts';
import { box } from './testing/shapes.ts';

const SIZE = 500;
const LIMIT = 1.2;
/**
 * The fixed seed repeats the same town and rays on each run. An added or reordered draw changes
 * everything generated after it.
 */
const random = mulberry32(11);
const randomCoordinate = (): number => (random() - 0.5) * SIZE;

/** A dense town: 15,000 boxes from steps to houses, in 100 meshes. */
const town = Array.from({ length: 100 }, (_, n): MapObject => {
  // Positions and dimensions are divided by SIZE because the object's `size` multiplies them
  // again: a width of 5 m is stored as 0.01.
  const positions = Array.from({ length: 150 }, () => {
    const [w, h, d] = [0.5 + random() * 8, 0.2 + random() * 4, 0.5 + random() * 8];
    return box(
      randomCoordinate() / SIZE,
      (random() * 20) / SIZE,
      randomCoordinate() / SIZE,
      w / SIZE,
      h / SIZE,
      d / SIZE,
    );
  }).flat();
  return {
    id: `mesh-${n}`,
    type: 'mesh',
    position: [0, 0, 0],
    size: [SIZE, SIZE, SIZE],
    yaw: 0,
    color: 0,
    geometry: { positions },
  };
});

const index = new StaticMeshIndex();
for (const mesh of town) index.add(mesh);
/**
 * Read back from the index once the whole town is added, so that the library gets the triangles
 * that the index holds.
 */
const corners = index.physics.flatMap((positions) => [...positions]);
const geometry = new BufferGeometry();
geometry.setAttribute('position', new BufferAttribute(Float32Array.from(corners), 3));
report('triangles', index.triangleCount, '');
const peer = new MeshBVH(geometry);

/**
 * The vertical part is at most 0.15 before normalising, so most rays run rather flat. The later
 * measurements reuse the origins as query points.
 */
const rays = Array.from({ length: 5000 }, () => {
  const direction = new V(random() - 0.5, (random() - 0.5) * 0.3, random() - 0.5).normalize();
  return new Ray(new V(randomCoordinate(), random() * 25, randomCoordinate()), direction);
});

compare(
  '5,000 rays of 100 m',
  time(() => {
    for (const { origin, direction } of rays) index.ray(origin, direction, 100);
  }),
  'the library’s first hit',
  time(() => {
    // DoubleSide also counts hits on the back of a triangle.
    for (const ray of rays) peer.raycastFirst(ray, DoubleSide, 0, 100);
  }),
  LIMIT,
);

/**
 * Reused for each point, so that the timing doesn't include creating rays.
 */
const line = new Ray(new V(), new V(0, -1, 0));
compare(
  'floors at 5,000 points',
  time(() => {
    for (const { origin } of rays) index.heights(origin.x, origin.z);
  }),
  'the library’s hits straight down',
  time(() => {
    for (const { origin } of rays) {
      // Starts far above the town, whose boxes are placed below 20 m, so that every surface under
      // the point is ahead of the ray.
      line.origin.set(origin.x, 1000, origin.z);
      // Collects all hits rather than the first, since a point can have several floors above each
      // other.
      peer.raycast(line, DoubleSide);
    }
  }),
  LIMIT,
);

const up = new Ray(new V(), new V(0, 1, 0));
const RADIUS = 0.45;
const HEIGHT = 1.95;
compare(
  'headroom at 5,000 points',
  time(() => {
    for (const { origin } of rays) index.headroom(origin.x, origin.z, origin.y, HEIGHT, RADIUS, 0.35);
  }),
  'the library’s rays up, until one hits',
  time(() => {
    for (const { origin } of rays) {
      for (const [x, z] of [
        [0, 0],
        [RADIUS, 0],
        [-RADIUS, 0],
        [0, RADIUS],
        [0, -RADIUS],
      ] as const) {
        up.origin.set(origin.x + x, origin.y + 0.05, origin.z + z);
        // The ray starts 0.05 m above the feet and is shortened by as much, so it ends at the
        // head: 0.05 + 1.90 = 1.95 m. One hit settles the point, so the other probes are skipped.
        if (peer.raycastFirst(up, DoubleSide, 0, HEIGHT - 0.05)) break;
      }
    }
  }),
  LIMIT,
);

const body = new V();
report(
  'capsule fit at 5,000 points',
  time(() => {
    for (const { origin } of rays) index.fits(origin.x, origin.z, origin.y, HEIGHT, RADIUS);
  }).median,
  'ms',
);
report(
  'steps up at 5,000 points',
  time(() => {
    // Copies into one vector, so that the shared ray origins stay untouched.
    for (const { origin } of rays) index.supportHeight(body.copy(origin), HEIGHT, RADIUS, 0.35);
  }).median,
  'ms',
);
report(
  'BVH build',
  time(
    () => {
      const fresh = new StaticMeshIndex();
      for (const mesh of town) fresh.add(mesh);
      // One query belongs to the timed run, so that any work put off until the first query is
      // counted too.
      fresh.heights(0, 0);
    },
    { runs: 5 },
  ).median,
  'ms',
);
