import { assetCollision, creatorAsset } from '#content/documents/creatorProps.ts';
import { shapeBody } from '../physics/body.ts';
import { indexObject } from '../physics/solidEntry.ts';
import type { ObjectRecord } from '../state/objectRecord.ts';
import type { ObjectStore } from '../state/objectStore.ts';
import { bodyOf } from '../state/pose.ts';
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
  const { definition: before } = record;
  const { model: _model, asset: oldAsset, assetYaw, ...definition } = before;
  record.definition = {
    ...definition,
    ...(model !== undefined && { model }),
    // A broken asset lies in the box as the whole one did.
    ...(asset !== undefined && { asset, ...(assetYaw !== undefined && { assetYaw }) }),
  };
  createVisual(world, record, { ownTextures: oldAsset !== undefined });
  const body = bodyOf(record);
  // Most models collide as the object's box, which stays.
  if (body && world.physics && (assetCollision(before) || assetCollision(record.definition))) {
    shapeBody(world.physics, body, record.definition);
    indexObject(world, record);
  }
  objects.event(record, 'modelChanged');
}
