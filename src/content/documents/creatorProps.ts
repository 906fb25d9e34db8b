// The installed models that can be placed in maps as props.
import {
  ASSET_FILES,
  type AssetFile,
  assetFile,
  type CreatorPlacement,
} from '#content/packages/assetTable.ts';
import { isVector3Tuple } from '#core/checks.ts';
import { isRecord } from '#core/plainData.ts';
import { placementSnap } from './placement.ts';

export type CreatorAsset = AssetFile & { readonly creator: CreatorPlacement };

/** The placeable assets, in table order. */
export function creatorAssets(): (CreatorAsset & { readonly id: string })[] {
  return Object.entries(ASSET_FILES).flatMap(([id, asset]) =>
    asset?.type === 'model' && isRecord(asset.creator) ? [{ ...(asset as CreatorAsset), id }] : [],
  );
}

/** Returns the asset after validating its placement data. */
export function creatorAsset(id: string): CreatorAsset {
  const asset = assetFile(id);
  const creator: unknown = asset?.creator;
  if (
    asset?.type !== 'model' ||
    !isRecord(creator) ||
    !isVector3Tuple(creator.size) ||
    creator.size.some((extent) => extent <= 0) ||
    !isVector3Tuple(creator.offset) ||
    !Array.isArray(creator.footprint) ||
    !creator.footprint.every(isFootprint)
  ) {
    throw new Error(`Missing or unsupported Creator model: ${id}`);
  }
  if (creator.snap !== undefined) placementSnap('auto', { recommended: creator.snap as number });
  return asset as CreatorAsset;
}

const isFootprint = (rect: unknown): boolean =>
  isRecord(rect) &&
  [rect.x0, rect.x1, rect.z0, rect.z1].every(Number.isFinite) &&
  Array.isArray(rect.ranges) &&
  rect.ranges.every(
    (range: unknown) => Array.isArray(range) && range.length === 2 && range.every(Number.isFinite),
  );
