import { creatorAsset } from '#content/documents/creatorProps.ts';
import type { ObjectRecord } from '../state/objectRecord.ts';
import type { ObjectStore } from '../state/objectStore.ts';
import { createVisual } from './visual.ts';

/** Names a registered model or an installed asset, never both. */
export interface Replacement {
  readonly model?: string;
  readonly asset?: string;
}

export function replaceModel(objects: ObjectStore, record: ObjectRecord, replacement: Replacement): void {
  const { world } = objects;
  const { model, asset } = replacement;
  if (model !== undefined && !world.objectModels.has(model)) throw new Error('Unknown replacement model');
  if (asset !== undefined) creatorAsset(asset);
  if (record.door) throw new Error('Release a door before replacing its model');
  // `assetYaw` belonged to the old asset.
  const { model: _model, asset: oldAsset, assetYaw: _yaw, ...definition } = record.definition;
  record.definition = {
    ...definition,
    ...(model !== undefined && { model }),
    ...(asset !== undefined && { asset }),
  };
  createVisual(world, record, { ownTextures: oldAsset !== undefined });
  objects.event(record, 'modelChanged');
}
