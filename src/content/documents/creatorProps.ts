// The installed models that can be placed in maps as props.
import {
  ASSET_FILES,
  type AssetFile,
  assetFile,
  type CreatorPlacement,
} from '#content/packages/assetTable.ts';
import { INSTALLED_PACKAGES } from '#content/packages/installedPackages.ts';
import { placementProblem } from '#content/packages/placementProblem.ts';
import { assert } from '#core/checks.ts';
import { isRecord } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { MapObject } from './mapDocument.ts';
import { placementSnap } from './placement.ts';

export type CreatorAsset = AssetFile & { readonly creator: CreatorPlacement };

/** A record that shows an installed model, scaled to its box. */
export type PropShaped = Pick<MapObject, 'asset' | 'size' | 'assetYaw'>;

/** A solid part of a model, relative to the middle of the underside of the box that the model fills. In metres. */
export interface SolidBox {
  readonly x: number;
  readonly z: number;
  readonly width: number;
  readonly depth: number;
  readonly low: number;
  readonly high: number;
}

/** The placeable assets, in table order. */
export function creatorAssets(): (CreatorAsset & { readonly id: string })[] {
  return Object.entries(ASSET_FILES).flatMap(([id, asset]) =>
    asset?.type === 'model' && isRecord(asset.creator) ? [{ ...(asset as CreatorAsset), id }] : [],
  );
}

/** Returns the asset after validating its placement data. */
export function creatorAsset(id: string): CreatorAsset {
  const asset = assetFile(id);
  const problem = placementProblem(asset?.creator);
  assert(asset?.type === 'model' && !problem, `Missing or unsupported Creator model: ${id}`, problem);
  const { snap } = (asset as CreatorAsset).creator;
  if (snap !== undefined) placementSnap('auto', { recommended: snap });
  return asset as CreatorAsset;
}

/** Whether the object's pack is installed, but in a version without the model. */
export function lacksModel({ asset }: Pick<MapObject, 'asset'>): boolean {
  if (asset === undefined || !placementProblem(assetFile(asset)?.creator)) return false;
  const [pack] = asset.split(':');
  return INSTALLED_PACKAGES.some(({ type, id }) => type === 'assets' && id === pack);
}

/** How an object that shows the model collides; see `CreatorPlacement`. */
export const assetCollision = ({ asset }: Pick<PropShaped, 'asset'>): CreatorPlacement['collision'] =>
  assetFile(asset ?? '')?.creator?.collision;

/** The size of the record's model before its quarter turn, which may swap width and depth. */
export const modelSize = ({ size, assetYaw = 0 }: PropShaped): Vector3Tuple =>
  Math.abs(Math.sin(assetYaw)) > 0.5 ? [size[2], size[1], size[0]] : size;

/** Where the record's model is solid. */
export function solidBoxes(record: PropShaped): SolidBox[] {
  const { asset = '', assetYaw = 0 } = record;
  const { size: natural, footprint } = creatorAsset(asset).creator;
  const sin = Math.round(Math.sin(assetYaw));
  const cos = Math.round(Math.cos(assetYaw));
  const [along, height, across] = modelSize(record);
  const scaleX = along / natural[0];
  const scaleY = height / natural[1];
  const scaleZ = across / natural[2];
  return footprint.flatMap(({ x0, x1, z0, z1, ranges }) => {
    const x = ((x0 + x1) / 2) * scaleX;
    const z = ((z0 + z1) / 2) * scaleZ;
    const width = (x1 - x0) * scaleX;
    const depth = (z1 - z0) * scaleZ;
    return ranges.map(([low, high]) => ({
      x: x * cos + z * sin,
      z: z * cos - x * sin,
      width: sin === 0 ? width : depth,
      depth: sin === 0 ? depth : width,
      low: low * scaleY,
      high: high * scaleY,
    }));
  });
}
