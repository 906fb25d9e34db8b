import { MATCH } from '#content/stock/match.ts';
import type { World } from '#game/world/world.ts';

/** The first mode that can run on the loaded map: of the preferred ones, then the default, then all others. */
export const chooseBackgroundMode = (
  { modes, map }: Pick<World, 'modes' | 'map'>,
  preferred: readonly (string | undefined)[],
): string | undefined =>
  [...preferred, MATCH.mode, ...Object.keys(modes)].find(
    (id) => id !== undefined && Object.hasOwn(modes, id) && modes[id]?.missingOn(map).length === 0,
  );
