import {
  CHARACTER_MODELS,
  type CharacterDefinition,
  STOCK_CHARACTERS,
} from '#content/characters/characterModels.ts';
import { openTable } from '#content/stock/openTable.ts';
import { isRecord } from '#core/plainData.ts';
import { type CatalogRecord, type PackageKey, packageKey } from './catalogRecord.ts';
import {
  INSTALLED_PACKAGES,
  isPackageAvailable,
  packageAsset,
  reportPackageFailure,
} from './installedPackages.ts';
import type { PackageSource } from './packageSource.ts';

type Characters = ReadonlyMap<string, CharacterDefinition>;

const characters = openTable<object, CharacterDefinition>({});

/** The characters of the installed packages by id, in install order. */
export const PACK_CHARACTERS: Readonly<typeof characters> = characters;

const owners = new WeakMap<CharacterDefinition, PackageKey>();

/** The package that declared a character, if any. */
export const packageOfCharacter = (definition: CharacterDefinition): PackageKey | undefined =>
  owners.get(definition);

/** Reads each manifest's `characterModels` file: id → definition, with package-relative URLs. */
export async function readPackCharacters({
  json,
}: PackageSource): Promise<ReadonlyMap<CatalogRecord, Characters>> {
  const packs = new Map<CatalogRecord, Characters>();
  const taken = new Set(Object.keys(STOCK_CHARACTERS));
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
  const found = new Map<string, CharacterDefinition>();
  for (const [id, definition] of Object.entries(definitions)) {
    if (taken.has(id)) throw new Error(`Asset pack cannot replace built-in character: ${id}`);
    if (!isRecord(definition)) throw new Error(`Invalid character: ${id}`);
    // The other fields are validated when the model is loaded.
    const character = { ...definition, id, url: packageAsset(manifest, definition.url) };
    owners.set(character, packageKey(manifest));
    found.set(id, character);
  }
  return found;
}

/** Rebuilds the table and its rows of `CHARACTER_MODELS`, skipping packages that have failed since they were read. */
export function setPackCharacters(packs: ReadonlyMap<CatalogRecord, Characters>): void {
  for (const id of Object.keys(characters)) {
    delete characters[id];
    delete CHARACTER_MODELS[id];
  }
  for (const [manifest, found] of packs) {
    if (isPackageAvailable(manifest)) for (const [id, character] of found) characters[id] = character;
  }
  Object.assign(CHARACTER_MODELS, characters);
}
