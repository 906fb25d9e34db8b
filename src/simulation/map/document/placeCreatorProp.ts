import { creatorAsset } from '#content/documents/creatorProps.ts';
import type { MapObject, Shared } from '#content/documents/mapDocument.ts';
import { CreatorModels, fittedModel } from '#scene/creatorModels.ts';
import { Box3, Group, type Object3D, Sphere } from '#scene/three.ts';
import type { Kit } from '../kit.ts';
import type { ChunkUserData } from '../mapRecord.ts';

/** Adds an installed model to a map: its collision synchronously, then its visual if there is a scene. */
export async function placeCreatorProp(
  scene: Object3D | undefined,
  kit: Kit,
  prop: Shared<MapObject>,
  models = new CreatorModels(),
): Promise<void> {
  const asset = creatorAsset(prop.asset ?? '');
  const [x, y, z] = prop.position;
  const base = y - prop.size[1] / 2;
  if (prop.properties?.solid !== false) addFootprint(kit, prop, base);
  if (!scene) return;

  const group = new Group().add(await fittedModel(asset, prop.size, models));
  group.position.set(x, base, z);
  group.rotation.y = prop.yaw;
  scene.add(group);
  group.updateWorldMatrix(true, true);
  const chunk: ChunkUserData = {
    chunkSphere: new Box3().setFromObject(group).getBoundingSphere(new Sphere()),
    foliage: asset.creator.category === 'Nature',
  };
  Object.assign(group.userData, chunk, { id: prop.id });
  kit.chunks.push(group);
}

function addFootprint(
  kit: Kit,
  { asset = '', position, size, yaw, properties }: Shared<MapObject>,
  base: number,
): void {
  const { size: natural, footprint } = creatorAsset(asset).creator;
  const scaleX = size[0] / natural[0];
  const scaleY = size[1] / natural[1];
  const scaleZ = size[2] / natural[2];
  const cos = Math.cos(yaw);
  const sin = Math.sin(yaw);
  for (const { x0, x1, z0, z1, ranges } of footprint) {
    const localX = ((x0 + x1) / 2) * scaleX;
    const localZ = ((z0 + z1) / 2) * scaleZ;
    const x = position[0] + localX * cos + localZ * sin;
    const z = position[2] - localX * sin + localZ * cos;
    const width = (x1 - x0) * scaleX;
    const depth = (z1 - z0) * scaleZ;
    for (const [low, high] of ranges) {
      const top = base + high * scaleY;
      kit.authoredSolid(x, z, width, depth, yaw, base + low * scaleY, top, properties?.walkable !== false);
    }
  }
}
