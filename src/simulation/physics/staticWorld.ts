// The static colliders of a map.
import { PHYSICS } from '#content/stock/physics.ts';
import type { BuiltMap } from '../map/builtMap.ts';
import { PLATFORM_THICKNESS } from '../map/mapRecord.ts';
import { waterSurface } from '../map/waterSurface.ts';
import { GROUPS } from './collisionGroups.ts';
import type { Collider, ColliderDesc, Engine } from './engine.ts';
import type { PhysicsState } from './physicsState.ts';
import { type Block, blocksOf, distinct } from './staticBlocks.ts';

/** Metres that posts extend into the ground. */
const POST_BURIED_DEPTH = 1;
const MIN_POST_HALF_HEIGHT = 0.1;
/** In metres: boats fit below decks from this height above the water, and stop at lower ones down to this depth. */
export const BOAT_CLEARANCE = { height: 1, depth: 1 };

type Ground = Pick<PhysicsState, 'R' | 'rw' | 'chunks'>;

/** Creates the colliders of what stands on the terrain, except for doors, whose leaves have their own bodies. */
export function buildStatic(physics: Ground, map: BuiltMap): void {
  const { R, rw, chunks } = physics;
  const add = (shape: ColliderDesc): Collider => rw.createCollider(shape.setCollisionGroups(GROUPS.static));

  const solids = blocksOf(map, ({ dynamicDoor }) => !dynamicDoor);
  for (const [key, blocks] of byChunk([...solids, ...blocksBelowJetties(map)])) {
    chunks.set(key, add(blockMesh(R, blocks)));
  }
  for (const { x, z, r, top } of distinct(map.colliderIndex)) {
    const base = map.heightAt(x, z) - POST_BURIED_DEPTH;
    const half = Math.max(MIN_POST_HALF_HEIGHT, (top - base) / 2);
    add(R.ColliderDesc.cylinder(half, r).setTranslation(x, base + half, z));
  }
  for (const corners of map.staticMeshes?.physics ?? []) {
    const indices = Uint32Array.from({ length: corners.length / 3 }, (_, corner) => corner);
    if (indices.length > 0) add(surface(R, corners, indices));
  }
  for (const corners of map.staticMeshes?.convex ?? []) {
    const hull = R.ColliderDesc.convexHull(corners);
    if (hull) add(hull);
  }
}

/** Keeps boats from sliding under decks that are lower than their sides, and getting stuck there. */
function* blocksBelowJetties(map: BuiltMap): Generator<Block> {
  for (const { rect, top } of distinct(map.platformIndex)) {
    const bottom = top - PLATFORM_THICKNESS;
    for (const [along, across] of [[0, 0] as const, ...CORNERS]) {
      const { x, z } = rect.toWorld(along * rect.halfLen, across * rect.halfWid);
      const water = waterSurface(map, x, z);
      const depth = water - BOAT_CLEARANCE.depth;
      if (map.heightAt(x, z) >= water || bottom >= water + BOAT_CLEARANCE.height || bottom <= depth) continue;
      yield { rect, bottom: depth, top: bottom };
      break;
    }
  }
}

export function buildTerrain({ R, rw }: Ground, map: BuiltMap): Collider {
  const terrain = terrainWithCoast(map);
  const shape = terrain ? surface(R, terrain.vertices, terrain.indices) : heightField(R, map);
  return rw.createCollider(shape.setCollisionGroups(GROUPS.static));
}

/** In one mesh, so that nothing catches on the edge between them. */
function terrainWithCoast(map: BuiltMap) {
  const terrain = map.terrainTriangles?.();
  const coast = map.coastTriangles?.();
  if (!terrain || !coast) return terrain;
  const vertices = new Float32Array(terrain.vertices.length + coast.length);
  vertices.set(terrain.vertices);
  vertices.set(coast, terrain.vertices.length);
  const indices = new Uint32Array(terrain.indices.length + coast.length / 3);
  indices.set(terrain.indices);
  const firstVertex = terrain.vertices.length / 3;
  for (let n = terrain.indices.length, vertex = firstVertex; n < indices.length; n++) indices[n] = vertex++;
  return { vertices, indices };
}

/** A trimesh with internal edges fixed on both sides, so that sliding bodies don't catch on them. */
const surface = (R: Engine, vertices: Float32Array, indices: Uint32Array): ColliderDesc =>
  R.ColliderDesc.trimesh(vertices, indices, R.TriMeshFlags.FIX_INTERNAL_EDGES_TWO_SIDED);

/** Groups blocks by the chunk containing their centre, for one collider per chunk instead of thousands. */
function byChunk(blocks: Iterable<Block>): Map<string, Block[]> {
  const chunks = new Map<string, Block[]>();
  for (const block of blocks) {
    const column = Math.floor(block.rect.cx / PHYSICS.staticChunk);
    const row = Math.floor(block.rect.cz / PHYSICS.staticChunk);
    const key = `${column},${row}`;
    const chunk = chunks.get(key);
    if (chunk) chunk.push(block);
    else chunks.set(key, [block]);
  }
  return chunks;
}

/** The corners of a block's footprint as (along, across). Each gives a bottom and a top vertex. */
const CORNERS = [
  [-1, -1],
  [1, -1],
  [1, 1],
  [-1, 1],
] as const;
/** Twelve outward-facing triangles. */
const TRIANGLES = [
  ...[0, 2, 4, 0, 4, 6, 1, 5, 3, 1, 7, 5],
  ...[0, 3, 2, 0, 1, 3, 2, 5, 4, 2, 3, 5, 4, 7, 6, 4, 5, 7, 6, 1, 0, 6, 7, 1],
] as const;

function blockMesh(R: Engine, blocks: readonly Block[]): ColliderDesc {
  const vertices = new Float32Array(blocks.length * 24);
  const indices = new Uint32Array(blocks.length * TRIANGLES.length);
  let to = 0;
  let index = 0;
  for (const { rect, bottom, top } of blocks) {
    const first = to / 3;
    for (const corner of TRIANGLES) indices[index++] = first + corner;
    for (const [along, across] of CORNERS) {
      const { x, z } = rect.toWorld(along * rect.halfLen, across * rect.halfWid);
      for (const y of [bottom, top]) {
        vertices[to++] = x;
        vertices[to++] = y;
        vertices[to++] = z;
      }
    }
  }
  return R.ColliderDesc.trimesh(vertices, indices);
}

/** Samples the terrain in whole cells, so the last ones may extend past the map's bounds. */
function heightField(R: Engine, { bounds, heightAt }: BuiltMap): ColliderDesc {
  const { minX, maxX, minZ, maxZ } = bounds;
  const cell = PHYSICS.groundCell;
  const columns = Math.ceil((maxX - minX) / cell);
  const rows = Math.ceil((maxZ - minZ) / cell);
  const heights = new Float32Array((columns + 1) * (rows + 1));
  let to = 0;
  for (let i = 0; i <= columns; i++) {
    for (let j = 0; j <= rows; j++) heights[to++] = heightAt(minX + i * cell, minZ + j * cell);
  }
  const size = { x: columns * cell, y: 1, z: rows * cell };
  const smooth = R.HeightFieldFlags.FIX_INTERNAL_EDGES;
  return R.ColliderDesc.heightfield(rows, columns, heights, size, smooth).setTranslation(
    minX + size.x / 2,
    0,
    minZ + size.z / 2,
  );
}
