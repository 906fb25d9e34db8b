// Builds each type of map document object.
import { creatorAsset, lacksModel } from '#content/documents/creatorProps.ts';
import type { MapObject, MapObjectType, Shared } from '#content/documents/mapDocument.ts';
import { reportBrokenAsset } from '#content/packages/assetTable.ts';
import type { CreatorModels } from '#scene/creatorModels.ts';
import type { MeshMaterials } from '#scene/meshMaterials.ts';
import type { Object3D } from '#scene/three.ts';
import type { Kit } from '../kit.ts';
import type { StaticMeshIndex } from '../staticMesh/staticMeshIndex.ts';
import { addPropCollision, addPropVisual } from './placeCreatorProp.ts';

/** The state of the map being built. */
interface BuildContext {
  readonly scene: Object3D | undefined;
  readonly kit: Kit;
  readonly meshes: StaticMeshIndex;
  readonly materials: MeshMaterials | undefined;
  readonly models: CreatorModels;
}

type Placer = (object: MapObject, context: BuildContext) => void | Promise<void>;

const nothing: Placer = () => {};

const placers: { readonly [Type in MapObjectType]: Placer } = {
  block: (object, { kit }) => placeBlock(kit, object),
  // See `documentSpots`.
  spawn: nothing,
  point: nothing,
  zone: nothing,
  // The door system creates these from the map's door definitions.
  door: nothing,
  prop(object, { scene, kit, models, meshes }) {
    if (lacksModel(object)) {
      placeBlock(kit, object);
      return reportBrokenAsset(
        object.asset ?? '',
        'The installed version of its pack has no such model for maps',
      );
    }
    addPropCollision(kit, object, meshes);
    return scene && addPropVisual(scene, kit, object, models);
  },
  mesh: (object, { scene, kit, meshes, materials }) => meshes.add(object, scene, kit, materials),
};

/** False for blocks, and for props whose pack no longer has the model: a block stands in for it. */
export const showsModel = (object: Shared<MapObject>): boolean =>
  object.type === 'prop' && !lacksModel(object);

/** Places the objects in document order, which is also their scene order. */
export async function placeObjects(objects: readonly MapObject[], context: BuildContext): Promise<void> {
  if (context.scene) {
    for (const object of objects)
      if (showsModel(object)) context.models.prepare(creatorAsset(object.asset ?? ''));
  }
  for (const object of objects) {
    const placing = placers[object.type](object, context);
    if (placing) await placing;
  }
}

/** A coloured box, solid and walkable unless its properties say otherwise. */
export function placeBlock(kit: Kit, { position, size, yaw, color, properties }: Shared<MapObject>): void {
  const [x, y, z] = position;
  const [w, h, d] = size;
  kit.box(x, y, z, w, h, d, { yaw, color });
  if (properties?.solid === false) return;
  kit.authoredSolid(x, z, w, d, yaw, y - h / 2, y + h / 2, properties?.walkable !== false);
}
