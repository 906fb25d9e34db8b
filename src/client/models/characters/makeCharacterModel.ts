import type { CharacterModel } from './characterModel.ts';
import { traitsOf } from './figure/traits.ts';
import { makeProceduralCharacterModel } from './humanoidModel.ts';

/**
 * Creates a humanoid model with a shirt colour and the named gear pieces. Characters with the same `modelId` look alike
 * unless given a `variation`, which seeds their appearance.
 */
export const makeCharacterModel = (
  shirt: number,
  gear: readonly string[] = [],
  modelId = 'casual',
  variation = 0,
): CharacterModel => makeProceduralCharacterModel(shirt, gear, traitsOf(modelId, variation));
