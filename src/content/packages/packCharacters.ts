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

/** A character that a package brings, in the form of the program's own ones. */
export interface PackCharacter {
  readonly id: string;
  /** Address of the model, relative to the content root. */
  readonly url: string;
  readonly [field: string]: unknown;
}

type Characters = ReadonlyMap<string, PackCharacter>;

/** The ids of the program's own characters. */
const STOCK: ReadonlySet<unknown> = new Set([...CHARACTER_DEFAULTS.values()].flat());

const characters = openTable<object, PackCharacter>({});

/** The characters of the installed packages by id, in install order. */
export const PACK_CHARACTERS: Readonly<typeof characters> = characters;

/** Whether people can look like that: a model of the program's own, or of a package. */
export const isCharacterModel = (id: unknown): id is string =>
  typeof id === 'string' && (characters[id] !== undefined || STOCK.has(id));

/** Reads the file that a manifest names as its `characterModels`: id → definition, with addresses inside the package. */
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

/** Fills the table anew, without the packages that have failed meanwhile. */
export function setPackCharacters(packs: ReadonlyMap<CatalogRecord, Characters>): void {
  for (const id of Object.keys(characters)) delete characters[id];
  for (const [manifest, found] of packs) {
    if (isPackageAvailable(manifest)) for (const [id, character] of found) characters[id] = character;
  }
}
