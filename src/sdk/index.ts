// The base SDK module: pure helpers and read-only copies of the game's constants. Packages access the running game
// through the API that they receive at installation, or through their mode's services.
import { CHARACTER } from '#content/stock/character.ts';
import type { BehaviorContext } from '#game/packages/packageApi.ts';
import type { Brain } from '#simulation/npc/brain/brain.ts';
import type { NpcBehavior as Behavior } from '#simulation/roles/behavior.ts';
import { frozenData } from './frozenData.ts';

export { clamp, flatDistance, headingFromDir, smoothstep, wrapAngle, yawFromDir } from '#core/math.ts';
export { rand, randInt } from '#core/random.ts';
export { V } from '#core/vector.ts';
export type { PackageManifest } from '#game/packages/packageManifest.ts';
export { seededRandom } from './seededRandom.ts';
export { weighted } from './weighted.ts';

export type NpcBehavior = Behavior<Brain, BehaviorContext>;

/** Character stats: health, stamina, heights, speeds. */
export const CHARACTER_STATS = frozenData(CHARACTER);
