import { openTable } from '#content/stock/openTable.ts';
import { nearestName } from '#core/nearestName.ts';
import { fieldsOf, isRecord } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { CatalogRecord } from './catalogRecord.ts';
import {
  INSTALLED_PACKAGES,
  isPackageAvailable,
  missingFileProblem,
  packageAsset,
  packageModules,
  reportContentIssue,
  reportPackageFailure,
  reportPackageMistake,
} from './installedPackages.ts';
import type { PackageSource } from './packageSource.ts';
import { placementProblem } from './placementProblem.ts';

/** An asset that maps, packages and the spawn menu can reference. Models with `creator` can be placed in maps. */
export interface AssetFile {
  /** "model" for a model. */
  readonly type: string;
  /** URL of a self-contained GLB, relative to the content root; in a pack's script, to the pack's folder. */
  readonly url: string;
  /** Id of the providing asset pack; absent for stock assets. */
  readonly package?: string;
  readonly creator?: CreatorPlacement;
  readonly [field: string]: unknown;
}

/** The box of a model, how the model stands in it, and where it is solid. */
export interface ModelBox {
  /** Metres. */
  readonly size: Vector3Tuple;
  /** The model-space point at the bottom centre of its box. */
  readonly offset: Vector3Tuple;
  /** Solid volumes, in model units relative to `offset`. */
  readonly footprint: readonly {
    readonly x0: number;
    readonly x1: number;
    readonly z0: number;
    readonly z1: number;
    readonly ranges: readonly (readonly [low: number, high: number])[];
  }[];
  /**
   * Of a ramp, on whose steps in the footprint vehicles would get stuck: the corners of its triangles. It is convex, and
   * the box reaches from −0.5 to 0.5.
   */
  readonly slope?: readonly number[];
}

/** Placement data of a model. */
export interface CreatorPlacement extends ModelBox {
  readonly label: string;
  /** Defaults to "Other". */
  readonly category?: string;
  /** Recommended snap step in metres; defaults to 0.1. */
  readonly snap?: number;
  /**
   * Whether it is a building piece: the tool gun puts fixed objects that show the model on a grid with steps of `snap`,
   * where they may touch. Other fixed objects can hang on walls.
   */
  readonly piece?: boolean;
  /** Defaults to 1. */
  readonly defaultScale?: number;
  /**
   * How objects that show the model collide: with the boxes of its footprint, on which people can stand, or as a wheel on
   * an axle along x. By default, as one box.
   */
  readonly collision?: 'footprint' | 'wheel';
}

/** Written by the asset generators: asset id → `AssetFile`. */
export const STOCK_LIST = 'assets/assetFiles.json';
export const STOCK_MODEL_FOLDER = 'assets/stock/';
const ASSET_NAME = /^[A-Za-z0-9._-]+$/;

type AssetRows = ReadonlyMap<string, AssetFile>;

const assets = openTable<object, AssetFile>({});

/** All assets by id (`<kit or pack>:<name>`), stock assets first. */
export const ASSET_FILES: Readonly<typeof assets> = assets;

export const assetFile = (id: string): AssetFile | undefined => ASSET_FILES[id];

/** Reads the stock assets. A missing list means that there are none. */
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
 * Reads the assets of the installed packs. A pack's entry exports them by name, with pack-relative URLs:
 * `export default { assets: { chair: { type: 'model', url: 'models/chair.glb', creator: { … } } } }`.
 */
export async function readAssetPacks(stock: AssetRows): Promise<ReadonlyMap<CatalogRecord, AssetRows>> {
  const packs = new Map<CatalogRecord, AssetRows>();
  for (const { manifest, module } of await packageModules('assets')) {
    try {
      const rows = assetsOfPack(manifest, module.default, stock);
      packs.set(manifest, rows);
      await reportNoAssets(manifest, fieldsOf(module.default));
      for (const [id, asset] of rows) {
        const problem = assetProblem(asset) ?? missingFileProblem(asset.url);
        if (problem) await reportAssetMistake(manifest, id, problem);
      }
    } catch (error) {
      reportPackageFailure(manifest, error);
    }
  }
  return packs;
}

/** A pack may do without assets only if it brings characters. */
async function reportNoAssets(
  manifest: CatalogRecord,
  definition: Readonly<Record<string, unknown>>,
): Promise<void> {
  if (definition.assets !== undefined || manifest.characterModels !== undefined) return;
  const member = Object.keys(definition).find((field) => isMeantAs(field, 'assets')) ?? 'default';
  const problem = `${manifest.entry} exports no "assets": export default { assets: { … } }`;
  await reportPackageMistake(manifest, { member, problem });
}

const reportAssetMistake = (manifest: CatalogRecord, id: string, problem: string): Promise<void> =>
  reportPackageMistake(manifest, {
    member: id.slice(id.indexOf(':') + 1),
    problem: `Asset ${id}: ${problem}`,
  });

/** Records that the asset's file can't be loaded, as a mistake of its pack. */
export async function reportBrokenAsset(id: string, error: unknown): Promise<void> {
  const { package: pack, url = '' } = assetFile(id) ?? {};
  const reason = reasonOf(error);
  const problem = reason.includes(url) ? reason : `${url}: ${reason}`;
  const manifest = INSTALLED_PACKAGES.find((record) => record.type === 'assets' && record.id === pack);
  if (manifest) await reportAssetMistake(manifest, id, problem);
  else reportContentIssue(`Asset ${id}: ${problem}`);
}

function assetsOfPack(manifest: CatalogRecord, definition: unknown, stock: AssetRows): AssetRows {
  const { assets: named = {} } = fieldsOf(definition);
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

/** Says why a model can't be placed although it was meant to be, if that is so. */
function assetProblem({ type, creator, ...others }: AssetFile): string | undefined {
  const [misspelt] =
    creator === undefined ? Object.keys(others).filter((field) => isMeantAs(field, 'creator')) : [];
  if (misspelt !== undefined) return `"${misspelt}" is unknown; did you mean "creator"?`;
  if (creator === undefined) return undefined;
  if (type !== 'model') return `"type" must be "model", not "${type}"`;
  return placementProblem(creator) ?? (creator.label ? undefined : '"creator.label" is missing');
}

const isMeantAs = (word: string, name: string): boolean => nearestName(word, [name]) === name;

function checkedAsset(id: string, asset: unknown): AssetFile {
  if (isRecord(asset) && typeof asset.type === 'string' && typeof asset.url === 'string') {
    return asset as AssetFile;
  }
  throw new Error(`Asset ${id} needs a type and a url`);
}

/** Rebuilds the table, skipping packs that have failed since they were read. */
export function setAssetFiles(stock: AssetRows, packs: ReadonlyMap<CatalogRecord, AssetRows>): void {
  for (const id of Object.keys(assets)) delete assets[id];
  for (const [id, asset] of stock) assets[id] = asset;
  for (const [manifest, rows] of packs) {
    if (isPackageAvailable(manifest)) for (const [id, asset] of rows) assets[id] = asset;
  }
}
