/*
 * Builds sheds along the streets first, then stacks containers in the yard behind them, and adds
 * jetties only if the south side is sea.
 */
import type { Side } from '../../mapRecord.ts';
import { jetty } from '../docks.ts';
import { inset } from '../scatter.ts';
import { containerStacks } from './containerStacks.ts';
import type { DistrictBuilder } from './district.ts';
import { frontAnchors, frontSpots, perimeter } from './perimeter.ts';

/** Warehouses along the streets, containers on the quay, and jetties where the sea lies to the south. */
export const harbor: DistrictBuilder = (kit, block, { rng, sets }) => {
  const { cx: x, cz: z, x0, x1, z1, name, side, def } = block;
  const placed = perimeter(kit, block, rng, { set: sets.shed, setback: 1.5, maxDepth: 14, minGap: 3 });
  frontSpots(kit, placed, 1);

  const coast = side.s === 'sea';
  // A street side has a row that reaches up to 1.5 + 14 = 15.5 m inwards, so the yard starts at
  // 17. Other sides have no row and need only 4.
  const behind = (which: Side) => (side[which] === 'road' ? 17 : 4);
  const yard = inset(block, { n: behind('n'), e: behind('e'), w: behind('w'), s: coast ? 6 : 17 });
  containerStacks(kit, rng, yard, sets, coast ? 9 : 6);

  const docks = coast ? (def.docks ?? 2) : 0;
  for (let k = 0; k < docks; k++) {
    // Centres each jetty in an equal share of the width: two docks on a block from 0 to 100 stand
    // at 25 and 75.
    const dockX = x0 + ((k + 0.5) / docks) * (x1 - x0);
    const end = jetty(kit, dockX, z1 - 1.5, 0, 1, { length: 26, boats: 2 });
    kit.anchor('pier', end);
    kit.spot(end, { spawn: false });
  }
  kit.spot({ x, z });
  kit.anchor(name, { x, z });
  frontAnchors(kit, name, placed);
};
