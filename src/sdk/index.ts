// What every package may import: plain helpers, and copies of the game's numbers. What touches a running game, a package
// is handed when it is installed or when its mode runs.
import { CHARACTER } from '#content/stock/character.ts';
import { frozenData } from './frozenData.ts';

export { clamp, headingFromDir, smoothstep, wrapAngle, yawFromDir } from '#core/math.ts';
export { rand, randInt } from '#core/random.ts';
export { V } from '#core/vector.ts';
export { flatDistance } from './flatDistance.ts';
export { seededRandom } from './seededRandom.ts';
export { weighted } from './weighted.ts';

/** What people are like: health, stamina, heights, speeds. */
export const CHARACTER_STATS = frozenData(CHARACTER);
