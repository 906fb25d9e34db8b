/*
 * Fences a block, puts a vehicle depot in its middle and scatters building-site props over the
 * rest. The props draw from the city's shared `rng` in turn, so reordering the calls changes the
 * placement for a given seed.
 */
import type { Kit } from '../../kit.ts';
import type { CityBlock } from '../cityLayout.ts';
import { pick } from '../pick.ts';
import { fenceLine, inset, scatter } from '../scatter.ts';
import { containerStacks } from './containerStacks.ts';
import type { DistrictBuilder } from './district.ts';
import { vehicleDepot } from './vehicleDepot.ts';

/** A fenced building site around a helipad. */
export const lot: DistrictBuilder = (kit, block, { rng, sets }) => {
  const { cx: x, cz: z, name } = block;
  siteFences(kit, block, pick(sets.siteFence, 0));
  vehicleDepot(kit, block, x, z);
  // The fences run 2 m inside the block's edge, so this area begins 3 m behind them.
  const site = inset(block, 5);
  scatter(kit, rng, site, sets.shed, 1, { margin: 2 });
  containerStacks(kit, rng, site, sets, 3);
  scatter(kit, rng, site, sets.barrier, 8, { margin: 0.6 });
  scatter(kit, rng, site, sets.cone, 10, { margin: 0.4 });
  scatter(kit, rng, site, sets.dumpster, 2, { margin: 0.6 });
  kit.spot({ x, z });
  kit.spot({ x: x - 12, z: z + 10 });
  kit.spot({ x: x + 12, z: z - 10 });
  kit.anchor(name, { x, z });
};

/** Fences on all four sides, each with a gate gap in its middle. */
function siteFences(kit: Kit, block: CityBlock, fence: string): void {
  const { cx, cz } = block;
  const { x0, x1, z0, z1 } = inset(block, 2);
  // Half the width of the opening: with `cx` 0 the fence stops at -4 and resumes at 4, leaving 8
  // m.
  const gate = 4;
  for (const z of [z0, z1]) {
    fenceLine(kit, fence, x0, z, cx - gate, z);
    fenceLine(kit, fence, cx + gate, z, x1, z);
  }
  for (const x of [x1, x0]) {
    fenceLine(kit, fence, x, z0, x, cz - gate);
    fenceLine(kit, fence, x, cz + gate, x, z1);
  }
}
