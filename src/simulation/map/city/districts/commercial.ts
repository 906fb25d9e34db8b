import { inset, scatter } from '../scatter.ts';
import type { DistrictBuilder } from './district.ts';
import { frontAnchors, frontSpots, perimeter } from './perimeter.ts';

/** Shops and low apartment houses, with a few cafe tables in the court behind them. */
export const commercial: DistrictBuilder = (kit, block, { rng, sets }) => {
  const { cx: x, cz: z, name } = block;
  const placed = perimeter(kit, block, rng, { set: sets.shop, setback: 0.8, maxDepth: 13, minGap: 1.2 });
  frontSpots(kit, placed);
  const court = inset(block, 15);
  scatter(kit, rng, court, sets.dumpster, 2, { margin: 0.6 });
  scatter(kit, rng, court, sets.parasol, 3, { margin: 1.2 });
  kit.spot({ x, z });
  kit.anchor(name, { x, z });
  frontAnchors(kit, name, placed, 3);
};
