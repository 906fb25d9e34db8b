import { creatorAsset, type SolidBox, solidBoxes } from '#content/documents/creatorProps.ts';
import type { MapObject, Shared } from '#content/documents/mapDocument.ts';
import { reportBrokenAsset } from '#content/packages/assetTable.ts';
import { addLampLight } from '#scene/bulbs.ts';
import { CreatorModels, fittedModel } from '#scene/creatorModels.ts';
import { StaticGroup } from '#scene/staticGroup.ts';
import { Box3, type Object3D, Sphere } from '#scene/three.ts';
import type { Kit } from '../kit.ts';
import type { ChunkUserData } from '../mapRecord.ts';
import type { StaticMeshIndex } from '../staticMesh/staticMeshIndex.ts';

type Prop = Shared<MapObject>;

/** Adds an installed model to a map: its collision synchronously, then its visual if there is a scene. */
export async function placeCreatorProp(
  scene: Object3D | undefined,
  kit: Kit,
  prop: Prop,
  models = new CreatorModels(),
): Promise<void> {
  addPropCollision(kit, prop);
  if (scene) await addPropModel(scene, kit, prop, models);
}

/** Without `meshes`, a ramp has steps. */
export function addPropCollision(kit: Kit, prop: Prop, meshes?: StaticMeshIndex): void {
  const { asset = '', yaw, properties } = prop;
  const { slope } = creatorAsset(asset).creator;
  if (slope && meshes) {
    meshes.addConvex({ ...prop, geometry: { positions: slope } });
    return;
  }
  if (properties?.solid === false) return;
  for (const { x, z, width, depth, low, high } of placedBoxes(prop)) {
    kit.authoredSolid(x, z, width, depth, yaw, low, high, properties?.walkable !== false);
  }
}

/** Draws the prop. A model that can't be loaded is reported, and plain boxes are drawn in its place. */
export async function addPropVisual(
  scene: Object3D,
  kit: Kit,
  prop: Prop,
  models: CreatorModels,
): Promise<void> {
  try {
    await addPropModel(scene, kit, prop, models);
  } catch (error) {
    await reportBrokenAsset(prop.asset ?? '', error);
    drawBoxes(kit, prop);
  }
}

/** Draws where the prop is solid, so that people see what they bump into; else the whole box that it fills. */
function drawBoxes(kit: Kit, prop: Prop): void {
  const { position, size, yaw, color } = prop;
  const boxes = placedBoxes(prop);
  if (boxes.length === 0) kit.box(...position, ...size, { yaw, color });
  for (const { x, z, width, depth, low, high } of boxes) {
    kit.box(x, (low + high) / 2, z, width, high - low, depth, { yaw, color });
  }
}

async function addPropModel(scene: Object3D, kit: Kit, prop: Prop, models: CreatorModels): Promise<void> {
  const asset = creatorAsset(prop.asset ?? '');
  const [x, y, z] = prop.position;
  const group = new StaticGroup().add(await fittedModel(asset, prop.size, models));
  group.position.set(x, y - prop.size[1] / 2, z);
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

/** The prop's collision boxes on the map. They are turned by its yaw. */
function placedBoxes({ asset, position, size, yaw }: Prop): SolidBox[] {
  const cos = Math.cos(yaw);
  const sin = Math.sin(yaw);
  const base = position[1] - size[1] / 2;
  // A map's prop has no turn of its own inside its box.
  return solidBoxes({ asset, size }).map(({ x, z, width, depth, low, high }) => ({
    x: position[0] + x * cos + z * sin,
    z: position[2] - x * sin + z * cos,
    width,
    depth,
    low: base + low,
    high: base + high,
  }));
}
