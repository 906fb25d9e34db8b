// A map object built in its own scene and indexes, kept apart from the running world until the whole edit is ready.
import type { MapObject, Shared } from '#content/documents/mapDocument.ts';
import type { CleanUp } from '#core/disposal.ts';
import type { CreatorModels } from '#scene/creatorModels.ts';
import { Group, type Mesh, type Object3D } from '#scene/three.ts';
import { documentKit } from '../map/document/documentKit.ts';
import { placeCreatorProp } from '../map/document/placeCreatorProp.ts';
import { placeBlock, showsModel } from '../map/document/placeObjects.ts';
import type { Kit } from '../map/kit.ts';
import type { ChunkUserData, MapRecord } from '../map/mapRecord.ts';

export interface StagedObject {
  readonly id: string;
  readonly kit: Kit;
  /** Its top-level scene nodes. */
  readonly nodes: readonly Object3D[];
  /** Detaches and disposes the nodes. */
  readonly release: CleanUp;
}

/** Holds the material that all live blocks share, so that drawing them needs no state changes. The world frees it. */
export interface BlockMaterial {
  material?: Mesh['material'];
}

export async function stageObject(
  object: Shared<MapObject>,
  map: MapRecord,
  models: CreatorModels,
  blocks: BlockMaterial,
): Promise<StagedObject> {
  const scene = new Group();
  const kit = documentKit(scene, map);
  const isProp = showsModel(object);
  if (isProp) await placeCreatorProp(scene, kit, object, models);
  else {
    placeBlock(kit, object);
    kit.finish();
    for (const mesh of scene.children as Mesh[]) {
      blocks.material ??= mesh.material;
      mesh.material = blocks.material;
      // Its vertices are in world space.
      mesh.matrixAutoUpdate = false;
    }
  }
  const nodes = [...scene.children];
  const marks: ChunkUserData & { id: string } = { id: object.id, ...(!isProp && { structuralShadow: true }) };
  for (const node of nodes) Object.assign(node.userData, marks);
  const release = (): void => {
    for (const node of nodes) {
      node.removeFromParent();
      if (isProp) models.release(node);
      else (node as Mesh).geometry.dispose();
    }
  };
  return { id: object.id, kit, nodes, release };
}
