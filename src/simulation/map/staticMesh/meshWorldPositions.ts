/*
 * Places an object's local triangles in the world: each vertex is scaled, turned about the y axis
 * and then moved, into a new array.
 */
import type { MapObject, Shared } from '#content/documents/mapDocument.ts';

/** An object's world-space triangle vertices, three floats each; empty without geometry. */
export function meshWorldPositions({
  geometry,
  position,
  size,
  yaw,
}: Shared<Pick<MapObject, 'geometry' | 'position' | 'size' | 'yaw'>>): Float32Array {
  const local = geometry?.positions ?? [];
  const [px, py, pz] = position;
  const [sx, sy, sz] = size;
  const cos = Math.cos(yaw);
  const sin = Math.sin(yaw);
  const world = new Float32Array(local.length);
  for (let at = 0; at < local.length; at += 3) {
    const x = (local[at] ?? 0) * sx;
    const z = (local[at + 2] ?? 0) * sz;
    // A quarter turn (yaw = π/2) takes a scaled offset of (1, 0, 0) to (0, 0, -1).
    world[at] = px + x * cos + z * sin;
    world[at + 1] = py + (local[at + 1] ?? 0) * sy;
    world[at + 2] = pz - x * sin + z * cos;
  }
  return world;
}
