/*
 * Lines the streets of a block with tall buildings, then furnishes the court that they enclose and
 * registers its spots and anchors.
 */
import { inset, scatter } from '../scatter.ts';
import type { DistrictBuilder } from './district.ts';
import { frontAnchors, frontSpots, perimeter } from './perimeter.ts';

/** Towers and offices around a small open court. */
export const downtown: DistrictBuilder = (kit, block, { rng, sets }) => {
  const { cx: x, cz: z, name } = block;
  const placed = perimeter(kit, block, rng, {
    set: [...sets.tower, ...sets.office],
    sideSet: [...sets.office, ...sets.shop],
    setback: 1.2,
    maxDepth: 16,
    minGap: 2.5,
  });
  frontSpots(kit, placed);
  // Setback 1.2 plus depth 16 ends at 17.2, so an inset of 18 starts behind even the deepest
  // building.
  scatter(kit, rng, inset(block, 18), sets.planter, 3, { margin: 1.5 });
  scatter(kit, rng, inset(block, 15), sets.dumpster, 2, { margin: 0.8 });
  kit.spot({ x, z });
  kit.anchor(name, { x, z });
  frontAnchors(kit, name, placed);
};
