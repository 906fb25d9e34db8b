// Test fixture: the built stock characters, in the window's library.
import { resolve } from 'node:path';
import { type CharacterDefinition, STOCK_CHARACTERS } from '#content/characters/characterModels.ts';
import { readAssetsFrom } from '#scene/modelFiles/assetFiles.node.ts';
import { SkeletonUtils } from '#scene/three.ts';
import { type CharacterAsset, characterLibrary } from '../library/characterLibrary.ts';

export const BUILT_APPLICATION = resolve(import.meta.dirname, '../../../../../dist');

export async function loadStockCharacters(): Promise<void> {
  const restore = readAssetsFrom(BUILT_APPLICATION);
  await characterLibrary.load();
  restore();
}

/** A copy of the loaded `casual` file. */
export function casualAsset(): CharacterAsset {
  const template = characterLibrary.models.get('casual');
  if (!template) throw new Error('The stock characters are not built');
  return { scene: SkeletonUtils.clone(template.scene), animations: template.clips };
}

/** Registers the `casual` file as a package would, so that it is posed by clips and layers alone. */
export function registerCopy(
  id: string,
  fields: Partial<CharacterDefinition> = {},
  asset = casualAsset(),
): void {
  characterLibrary.register({ ...STOCK_CHARACTERS.casual, id, ...fields }, asset);
}
