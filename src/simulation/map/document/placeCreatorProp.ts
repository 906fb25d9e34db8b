import { creatorAsset, solidBoxes } from '#content/documents/creatorProps.ts';
import type { MapObject, Shared } from '#content/documents/mapDocument.ts';
import { addLampLight } from '#scene/bulbs.ts';
import { CreatorModels, fittedModel } from '#scene/creatorModels.ts';
import { Box3, Group, type Object3D, Sphere } from '#scene/three.ts';
import type { Kit } from '../kit.ts';
import type { ChunkUserData } from '../mapRecord.ts';
import type { StaticMeshIndex } from '../staticMesh/staticMeshIndex.ts';

/**
 * Adds an installed model to a map: its collision synchronously, then its visual if there is a scene. Without `meshes`, a
 * ramp has steps.
 */
export async function placeCreatorProp(
  scene: Object3D | undefined,
  kit: Kit,
  prop: Shared<MapObject>,
  models = new CreatorModels(),
  meshes?: StaticMeshIndex,
): Promise<void> {
  const asset = creatorAsset(prop.asset ?? '');
  const [x, y, z] = prop.position;
  const base = y - prop.size[1] / 2;
  const { slope } = asset.creator;
  if (slope && meshes) meshes.addConvex({ ...prop, geometry: { positions: slope } });
  else if (prop.properties?.solid !== false) addFootprint(kit, prop, base);
  if (!scene) return;

  const group = new Group().add(await fittedModel(asset, prop.size, models));
  group.position.set(x, base, z);
  group.rotation.y = prop.yaw;
  scene.add(group);
  group.updateWorldMatrix(true, true);
  addLampLight(group);
  const chunk: ChunkUserData = {
    chunkSphere: new Box3().setFromObject(group).getBoundingSphere(new Sphere()),
    foliage: asset.creator.category === 'Nature',
  };
  Object.assign(group.userData, chunk, { id: prop.id });
  kit.chunks.push(group);
}

function addFootprint(
  kit: Kit,
  { asset, position, size, yaw, properties }: Shared<MapObject>,
  base: number,
): void {
  const cos = Math.cos(yaw);
  const sin = Math.sin(yaw);
  // A map's prop has no turn of its own inside its box.
  for (const { x, z, width, depth, low, high } of solidBoxes({ asset, size })) {
    kit.authoredSolid(
      position[0] + x * cos + z * sin,
      position[2] - x * sin + z * cos,
      width,
      depth,
      yaw,
      base + low,
      base + high,
      properties?.walkable !== false,
    );
  }
}
