import { creatorAsset } from '#content/documents/creatorProps.ts';
import type { ObjectKeeper } from './objectKeeper.ts';
import type { ObjectRecord } from './objectRecord.ts';
import { showObject } from './visual.ts';

/** Names a registered model or an installed asset, never both. */
export interface Replacement {
  readonly model?: string;
  readonly asset?: string;
}

export function replaceModel(objects: ObjectKeeper, record: ObjectRecord, replacement: Replacement): void {
  const { world } = objects;
  const { model, asset } = replacement;
  if (model !== undefined && !world.objectModels.has(model)) throw new Error('Unknown replacement model');
  if (asset !== undefined) creatorAsset(asset);
  if (record.door) throw new Error('Release a door before replacing its model');
  // The quarter turn belonged to the asset that goes.
  const { model: _model, asset: oldAsset, assetYaw: _yaw, ...definition } = record.definition;
  record.definition = {
    ...definition,
    ...(model !== undefined && { model }),
    ...(asset !== undefined && { asset }),
  };
  showObject(world, record, { ownTextures: oldAsset !== undefined });
  objects.event(record, 'modelChanged');
}
