import type { CharacterModel } from './characterModel.ts';
import { traitsOf } from './figure/traits.ts';
import { makeProceduralCharacterModel } from './personModel.ts';

/**
 * The body of a person in a shirt of the colour, wearing the named pieces. People of the same model look like each
 * other unless they have a `variation`: the same number always gives the same person.
 */
export const makeCharacterModel = (
  shirt: number,
  gear: readonly string[] = [],
  modelId = 'casual',
  variation = 0,
): CharacterModel => makeProceduralCharacterModel(shirt, gear, traitsOf(modelId, variation));
