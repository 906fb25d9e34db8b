import { usesBundledCharacterBounds } from '#content/characters/characterModels.ts';
import { animatedCharacterModel } from './actor/animatedCharacterModel.ts';
import { characterFrame, defaultLook } from './characterFrame.ts';
import type { CharacterModel } from './characterModel.ts';
import { DEFAULT_TRAITS, traitsOf } from './figure/traits.ts';
import { makeProceduralCharacterModel } from './humanoidModel.ts';
import { characterLibrary } from './library/characterLibrary.ts';

/**
 * Creates a humanoid model with a shirt colour and the named gear pieces: the library's character, or else the
 * procedural one. Stock characters with the same `modelId` look alike unless given a `variation`, which seeds their
 * face, skin, hair and build.
 */
export function makeCharacterModel(
  shirt: number,
  gear: readonly string[] = [],
  modelId = 'casual',
  variation = 0,
): CharacterModel {
  const model = undressedCharacterModel(shirt, gear, modelId, variation);
  model.setLook(defaultLook(shirt, gear));
  return model;
}

/** The same without a skin, which takes long to build. Call `setLook` before it is first drawn. */
export function undressedCharacterModel(
  shirt: number,
  gear: readonly string[],
  modelId: string,
  variation = 0,
): CharacterModel {
  const traits = traitsOf(modelId, variation);
  const asset = characterLibrary.instantiate(modelId);
  if (!asset) return Object.assign(makeProceduralCharacterModel(shirt, gear, traits), { variation });
  // An imported body has its own skin.
  const frame = characterFrame(usesBundledCharacterBounds(asset.def) ? traits : DEFAULT_TRAITS);
  return Object.assign(animatedCharacterModel(frame, asset), { variation });
}
