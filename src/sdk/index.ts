// The base SDK module: pure helpers and read-only copies of the game's constants. Packages access the running game
// through the API that they receive at installation, or through their mode's services.
import { CHARACTER } from '#content/stock/character.ts';
import { frozenData } from './frozenData.ts';

export { clamp, headingFromDir, smoothstep, wrapAngle, yawFromDir } from '#core/math.ts';
export { rand, randInt } from '#core/random.ts';
export { V } from '#core/vector.ts';
export { flatDistance } from './flatDistance.ts';
export { seededRandom } from './seededRandom.ts';
export { weighted } from './weighted.ts';

/** Character stats: health, stamina, heights, speeds. */
export const CHARACTER_STATS = frozenData(CHARACTER);
