import { openTable } from '#content/stock/openTable.ts';
import { isRecord } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { CatalogRecord } from './catalogRecord.ts';
import {
  isPackageAvailable,
  packageAsset,
  packageModules,
  reportContentIssue,
  reportPackageFailure,
} from './installedPackages.ts';
import type { PackageSource } from './packageSource.ts';

/** A file that maps, packages and the spawn menu can name. Models that carry `creator` can be placed in maps. */
export interface AssetFile {
  /** "model" for a model. */
  readonly type: string;
  /** Address of a self-contained GLB, relative to the content root. */
  readonly url: string;
  /** Id of the asset pack that brings it; none for what comes with the program. */
  readonly package?: string;
  readonly creator?: CreatorPlacement;
  readonly [field: string]: unknown;
}

export type Triple = readonly [x: number, y: number, z: number];

/** How a model stands in a map. */
export interface CreatorPlacement {
  readonly label: string;
  /** "Other" when absent. */
  readonly category?: string;
  /** Metres. */
  readonly size: Triple;
  /** The point of the model that stands at the bottom centre of its box. */
  readonly offset: Triple;
  /** Where the model is solid, in model units from that point. */
  readonly footprint: readonly {
    readonly x0: number;
    readonly x1: number;
    readonly z0: number;
    readonly z1: number;
    readonly ranges: readonly (readonly [low: number, high: number])[];
  }[];
  /** Recommended placement step in metres; 0.1 when absent. */
  readonly snap?: number;
  /** 1 when absent. */
  readonly defaultScale?: number;
}

/** What the program's own model makers list: asset id → `AssetFile`. */
const STOCK_LIST = 'assets/assetFiles.json';
const ASSET_NAME = /^[A-Za-z0-9._-]+$/;

export type AssetRows = ReadonlyMap<string, AssetFile>;

const assets = openTable<object, AssetFile>({});

/** Every asset by its id, `<kit or pack>:<name>`; what comes with the program stands first. */
export const ASSET_FILES: Readonly<typeof assets> = assets;

export const assetFile = (id: string): AssetFile | undefined => ASSET_FILES[id];

/** The program's own assets. A program without any has no list. */
export async function readStockAssets({ json }: PackageSource): Promise<AssetRows> {
  try {
    const list = (await json?.(STOCK_LIST)) ?? {};
    if (!isRecord(list)) throw new Error(`${STOCK_LIST} must be a record of assets`);
    return new Map(Object.entries(list).map(([id, asset]) => [id, checkedAsset(id, asset)]));
  } catch (error) {
    reportContentIssue(`Base content unavailable: ${reasonOf(error)}`);
    return new Map();
  }
}

/**
 * The assets of the installed packs. A pack's entry exports them by name, each with its address inside the pack:
 * `export default { assets: { chair: { type: 'model', url: 'models/chair.glb', creator: { … } } } }`.
 */
export async function readAssetPacks(stock: AssetRows): Promise<ReadonlyMap<CatalogRecord, AssetRows>> {
  const packs = new Map<CatalogRecord, AssetRows>();
  for (const { manifest, module } of await packageModules('assets')) {
    try {
      packs.set(manifest, assetsOfPack(manifest, module.default, stock));
    } catch (error) {
      reportPackageFailure(manifest, error);
    }
  }
  return packs;
}

function assetsOfPack(manifest: CatalogRecord, definition: unknown, stock: AssetRows): AssetRows {
  const { assets: named = {} } = isRecord(definition) ? definition : {};
  if (!isRecord(named)) throw new Error('assets must be a record');
  const rows = new Map<string, AssetFile>();
  for (const [name, value] of Object.entries(named)) {
    if (!ASSET_NAME.test(name)) throw new Error(`Invalid asset name: ${name}`);
    const id = `${manifest.id}:${name}`;
    if (stock.has(id)) throw new Error(`Asset pack cannot replace base content: ${id}`);
    const asset = checkedAsset(name, value);
    rows.set(id, { ...asset, url: packageAsset(manifest, asset.url), package: manifest.id });
  }
  return rows;
}

function checkedAsset(id: string, asset: unknown): AssetFile {
  if (isRecord(asset) && typeof asset.type === 'string' && typeof asset.url === 'string') {
    return asset as AssetFile;
  }
  throw new Error(`Asset ${id} needs a type and a url`);
}

/** Fills the table anew, without the packs that have failed meanwhile. */
export function setAssetFiles(stock: AssetRows, packs: ReadonlyMap<CatalogRecord, AssetRows>): void {
  for (const id of Object.keys(assets)) delete assets[id];
  for (const [id, asset] of stock) assets[id] = asset;
  for (const [manifest, rows] of packs) {
    if (isPackageAvailable(manifest)) for (const [id, asset] of rows) assets[id] = asset;
  }
}
