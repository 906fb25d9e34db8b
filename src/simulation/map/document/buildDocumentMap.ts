import type { MapData, MapDocument, MapObject } from '#content/documents/mapDocument.ts';
import { cloneData } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import { CreatorModels } from '#scene/creatorModels.ts';
import { MeshMaterials } from '#scene/meshMaterials.ts';
import { Group } from '#scene/three.ts';
import type { MapBuilder } from '../mapDefinition.ts';
import type { ChunkUserData, MapRecord } from '../mapRecord.ts';
import { StaticMeshIndex } from '../staticMesh/staticMeshIndex.ts';
import { coastHeight, coastTriangles } from './documentCoast.ts';
import { coastMesh, groundMesh, waterPlanes } from './documentGround.ts';
import { documentKit } from './documentKit.ts';
import { documentSpots } from './documentSpots.ts';
import { type TriangleList, terrainHeight, terrainTriangles } from './documentTerrain.ts';
import { nearestShore } from './nearestShore.ts';
import { placeObjects } from './placeObjects.ts';

/** Builds an authored map. Without a scene it has the same collision and no visuals. */
export const buildDocumentMap: MapBuilder = async (scene, definition) => {
  const { data } = definition.mapDocument as MapDocument;
  const { terrain, spawn, bounds, objects } = data;
  const hasOcean = data.ocean !== false;
  const groundHeight = hasOcean ? coastHeight : terrainHeight;
  const heightAt = (x: number, z: number): number => groundHeight(terrain, x, z);
  let cached: { heights: readonly number[]; triangles: TriangleList } | undefined;
  const groundTriangles = (): TriangleList => {
    // The Studio replaces the heights of a running map.
    if (cached?.heights !== terrain.heights) {
      cached = { heights: terrain.heights, triangles: terrainTriangles(terrain) };
    }
    return cached.triangles;
  };

  // Everything goes into one group that is added to the scene last, so a failed build leaves nothing behind.
  const root = scene && new Group();
  const kit = documentKit(root, { heightAt, bounds });
  const meshes = new StaticMeshIndex();
  const materials = root && new MeshMaterials(data);
  const models = new CreatorModels();
  if (root) {
    root.name = 'document';
    const land = groundMesh(terrain, groundTriangles().vertices);
    if (hasOcean) land.add(coastMesh(terrain));
    const ground = [land, ...waterPlanes(data.water ?? [])];
    root.add(...ground);
    kit.chunks.push(...ground);
  }
  try {
    await placeObjects(objects, { scene: root, kit, meshes, materials, models });
    const others = kit.chunks.length;
    kit.finish();
    // A tile with only a small building casts shadows, too.
    for (const { userData } of kit.chunks.slice(others)) (userData as ChunkUserData).structuralShadow = true;
    await materials?.ready();
  } catch (failure) {
    materials?.dispose();
    throw failure;
  }
  if (scene && root) scene.add(root);

  const isSea = (x: number, z: number): boolean => hasOcean && heightAt(x, z) < 0;
  const record: MapRecord = {
    heightAt,
    waterHeightAt: waterHeights(data),
    nearestLand: (x, z) => nearestShore(record, x, z) ?? (isSea(x, z) ? new V(...spawn) : undefined),
    regionAt: (x, z) => (isSea(x, z) ? 'sea' : 'world'),
    solidsAt: (x, z) => kit.solidIndex.at(x, z),
    collidersAt: (x, z) => kit.colliderIndex.at(x, z),
    platformsAt: (x, z) => kit.platformIndex.at(x, z),
    terrainTriangles: groundTriangles,
    coastTriangles: hasOcean ? () => coastTriangles(terrain) : undefined,
    solidIndex: kit.solidIndex,
    colliderIndex: kit.colliderIndex,
    platformIndex: kit.platformIndex,
    staticMeshes: meshes.triangleCount > 0 ? meshes : undefined,
    materialLibrary: materials,
    creatorModels: models,
    doorDefinitions: objects.filter(isDoor).map(cloneData),
    ...documentSpots(data),
    boatSpots: [],
    boatColliders: [],
    lamps: [],
    benches: [],
    chunks: kit.chunks,
    bounds: { ...bounds },
    center: { x: (bounds.minX + bounds.maxX) / 2, z: (bounds.minZ + bounds.maxZ) / 2 },
    stats: {
      solids: kit.solidCount,
      colliders: 0,
      platforms: kit.platforms.length,
      models: 0,
      tris: 0,
      meshes: kit.chunks.length,
      modelFiles: 0,
    },
    layout: { blocks: [{ name: 'world', cx: 0, cz: 0 }] },
    ocean: hasOcean,
  };
  return record;
};

const isDoor = ({ type }: MapObject): boolean => type === 'door';

/** Returns a query for the highest water level at a point. Region edges are inclusive. */
function waterHeights({ water = [] }: MapData): NonNullable<MapRecord['waterHeightAt']> {
  const highestFirst = water.toSorted((a, b) => b.level - a.level);
  return (x, z) => {
    for (const region of highestFirst) {
      if (Math.abs(x - region.x) <= region.width / 2 && Math.abs(z - region.z) <= region.depth / 2) {
        return region.level;
      }
    }
    return undefined;
  };
}
