import { CHARACTER_DEFAULTS } from '#content/stock/characterDefaults.ts';
import { openTable } from '#content/stock/openTable.ts';
import { isRecord } from '#core/plainData.ts';
import type { CatalogRecord } from './catalogRecord.ts';
import {
  INSTALLED_PACKAGES,
  isPackageAvailable,
  packageAsset,
  reportPackageFailure,
} from './installedPackages.ts';
import type { PackageSource } from './packageSource.ts';

/** A character model from a package, in the same format as the stock ones. */
export interface PackCharacter {
  readonly id: string;
  /** Model URL, relative to the content root. */
  readonly url: string;
  readonly [field: string]: unknown;
}

type Characters = ReadonlyMap<string, PackCharacter>;

/** The ids of the stock characters. */
const STOCK: ReadonlySet<unknown> = new Set([...CHARACTER_DEFAULTS.values()].flat());

const characters = openTable<object, PackCharacter>({});

/** The characters of the installed packages by id, in install order. */
export const PACK_CHARACTERS: Readonly<typeof characters> = characters;

/** Whether the id names a stock or package character model. */
export const isCharacterModel = (id: unknown): id is string =>
  typeof id === 'string' && (characters[id] !== undefined || STOCK.has(id));

/** Reads each manifest's `characterModels` file: id → definition, with package-relative URLs. */
export async function readPackCharacters({
  json,
}: PackageSource): Promise<ReadonlyMap<CatalogRecord, Characters>> {
  const packs = new Map<CatalogRecord, Characters>();
  const taken = new Set(STOCK);
  for (const manifest of [...INSTALLED_PACKAGES]) {
    if (manifest.characterModels === undefined || !json || !isPackageAvailable(manifest)) continue;
    try {
      const definitions = await json(packageAsset(manifest, manifest.characterModels));
      const found = charactersOf(manifest, definitions, taken);
      packs.set(manifest, found);
      for (const id of found.keys()) taken.add(id);
    } catch (error) {
      reportPackageFailure(manifest, error);
    }
  }
  return packs;
}

function charactersOf(
  manifest: CatalogRecord,
  definitions: unknown,
  taken: ReadonlySet<unknown>,
): Characters {
  if (!isRecord(definitions)) throw new Error(`${manifest.characterModels} must be a record of characters`);
  const found = new Map<string, PackCharacter>();
  for (const [id, definition] of Object.entries(definitions)) {
    if (taken.has(id)) throw new Error(`Asset pack cannot replace built-in character: ${id}`);
    if (!isRecord(definition)) throw new Error(`Invalid character: ${id}`);
    found.set(id, { ...definition, id, url: packageAsset(manifest, definition.url) });
  }
  return found;
}

/** Rebuilds the table, skipping packages that have failed since they were read. */
export function setPackCharacters(packs: ReadonlyMap<CatalogRecord, Characters>): void {
  for (const id of Object.keys(characters)) delete characters[id];
  for (const [manifest, found] of packs) {
    if (isPackageAvailable(manifest)) for (const [id, character] of found) characters[id] = character;
  }
}
