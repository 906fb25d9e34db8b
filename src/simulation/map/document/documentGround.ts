// The terrain and water meshes of a map document.
import type { WaterRegion } from '#content/documents/mapDocument.ts';
import type { TerrainGrid } from '#content/documents/terrainGrid.ts';
import { blendedTerrainMaterial } from '#scene/ground/groundMaterial.ts';
import { updateTerrainPaint } from '#scene/ground/terrainPaint.ts';
import {
  BufferAttribute,
  BufferGeometry,
  DoubleSide,
  Mesh,
  MeshStandardMaterial,
  PlaneGeometry,
  Sphere,
  Vector3,
} from '#scene/three.ts';
import type { ChunkUserData } from '../mapRecord.ts';
import { coastTriangles } from './documentCoast.ts';

/** The editor looks the terrain mesh up by this name to update it while sculpting. */
export const GROUND = 'authoring-terrain';
/** The presentation looks the water planes up by this name. */
export const LAKE = 'authoring-water';

export function groundGeometry(grid: TerrainGrid, vertices: Float32Array): BufferGeometry {
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(vertices, 3));
  geometry.computeVertexNormals();
  geometry.computeBoundingSphere();
  updateTerrainPaint(geometry, grid);
  return geometry;
}

export function groundMesh(grid: TerrainGrid, vertices: Float32Array): Mesh {
  const mesh = new Mesh(groundGeometry(grid, vertices), blendedTerrainMaterial());
  mesh.name = GROUND;
  mesh.receiveShadow = true;
  return mesh;
}

export const coastGeometry = (grid: TerrainGrid): BufferGeometry =>
  groundGeometry(grid, coastTriangles(grid));

/** The ground around the terrain. It is a child of the ground mesh, so that both are shown and hidden together. */
export function coastMesh(grid: TerrainGrid): Mesh {
  const mesh = new Mesh(coastGeometry(grid), blendedTerrainMaterial());
  mesh.receiveShadow = true;
  return mesh;
}

/** Draws ponds over the sea, which would otherwise show through where their bed is below it; effects are drawn at 1. */
const WATER_RENDER_ORDER = 0.5;

/** Flat planes for the document's water regions, sharing one material. */
export function waterPlanes(regions: readonly WaterRegion[]): Mesh[] {
  if (regions.length === 0) return [];
  const material = new MeshStandardMaterial({
    color: 0x388ca5,
    transparent: true,
    opacity: 0.7,
    roughness: 0.25,
    side: DoubleSide,
    depthWrite: false,
  });
  return regions.map(({ x, z, width, depth, level }) => {
    const mesh = new Mesh(new PlaneGeometry(width, depth).rotateX(-Math.PI / 2), material);
    mesh.name = LAKE;
    mesh.renderOrder = WATER_RENDER_ORDER;
    mesh.position.set(x, level, z);
    const chunk: ChunkUserData = {
      chunkSphere: new Sphere(new Vector3(x, level, z), Math.hypot(width, depth) / 2),
    };
    Object.assign(mesh.userData, chunk);
    return mesh;
  });
}
