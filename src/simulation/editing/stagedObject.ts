// A map object built in its own scene and indexes, kept apart from the running world until the whole edit is ready.
import type { MapObject, Shared } from '#content/documents/mapDocument.ts';
import type { CleanUp } from '#core/disposal.ts';
import type { CreatorModels } from '#scene/creatorModels.ts';
import { releaseVisual } from '#scene/releaseVisual.ts';
import { Group, type Object3D } from '#scene/three.ts';
import { documentKit } from '../map/document/documentKit.ts';
import { placeCreatorProp } from '../map/document/placeCreatorProp.ts';
import { placeBlock } from '../map/document/placeObjects.ts';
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

export async function stageObject(
  object: Shared<MapObject>,
  map: MapRecord,
  models: CreatorModels,
): Promise<StagedObject> {
  const scene = new Group();
  const kit = documentKit(scene, map);
  const isProp = object.type === 'prop';
  if (isProp) await placeCreatorProp(scene, kit, object, models);
  else {
    placeBlock(kit, object);
    kit.finish();
  }
  const nodes = [...scene.children];
  const marks: ChunkUserData & { id: string } = { id: object.id, ...(!isProp && { structuralShadow: true }) };
  for (const node of nodes) Object.assign(node.userData, marks);
  const release = (): void => {
    for (const node of nodes) {
      node.removeFromParent();
      if (isProp) models.release(node);
      else releaseVisual(node);
    }
  };
  return { id: object.id, kit, nodes, release };
}
