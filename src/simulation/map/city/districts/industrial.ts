import { inset, scatter } from '../scatter.ts';
import { containerStacks } from './containerStacks.ts';
import type { DistrictBuilder } from './district.ts';
import { frontAnchors, frontSpots, perimeter } from './perimeter.ts';

/** Factories around an open yard with tanks and containers. */
export const industrial: DistrictBuilder = (kit, block, { rng, sets }) => {
  const { cx: x, cz: z, name } = block;
  const placed = perimeter(kit, block, rng, {
    set: sets.factory,
    sideSet: sets.shed,
    setback: 2,
    maxDepth: 19,
    minGap: 4,
  });
  frontSpots(kit, placed, 1);
  const yard = inset(block, 16);
  // Keep the spawn point in the yard's centre clear: a tank there would trap characters.
  kit.claim(x, z, 1.5, 1.5);
  scatter(kit, rng, yard, sets.tallProp, 1, { margin: 1 });
  scatter(kit, rng, yard, sets.tank, 1, { margin: 1 });
  containerStacks(kit, rng, yard, sets, 4);
  kit.spot({ x, z });
  kit.anchor(name, { x, z });
  frontAnchors(kit, name, placed);
};
