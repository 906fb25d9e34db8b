/*
 * Maps each stock character's path, without `assets/`, to a function that builds its parts and
 * clips anew and encodes them on every call.
 */
import { STOCK_CHARACTERS } from '#content/characters/characterModels.ts';
import type { AssetGenerator } from '../generator.ts';
import { bodyParts, type StockId } from './bodyParts.ts';
import { encodeCharacter } from './characterFile.ts';
import { stockClips } from './clips.ts';

export default Object.fromEntries(
  Object.values(STOCK_CHARACTERS).map((def) => [
    def.url.replace('assets/', ''),
    () => encodeCharacter(def, bodyParts(def.id as StockId), stockClips()),
  ]),
) satisfies AssetGenerator;
