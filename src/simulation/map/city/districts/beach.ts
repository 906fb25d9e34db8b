/*
 * Fills a beach block from its depot in the north to a jetty in the south, placing parasols with
 * two loungers each in between.
 */
import { lifeguardTower, lounger } from '../boxProps.ts';
import { jetty } from '../docks.ts';
import { pick } from '../pick.ts';
import { inset, scatter } from '../scatter.ts';
import type { DistrictBuilder } from './district.ts';
import { vehicleDepot } from './vehicleDepot.ts';

const LOUNGERS = [0xe8e4da, 0xc8553d, 0x3d6fb3, 0xf2c14e, 0x5b8a3c];

/** Sand down to the water, with parasols, a lifeguard and a jetty. */
export const beach: DistrictBuilder = (kit, block, { rng, sets }) => {
  const { cx, cz, z0, z1, name, side, def } = block;
  const sand = inset(block, { n: 8, s: 4, e: 3, w: 3 });
  vehicleDepot(kit, block, cx, z0 + 17);
  // One parasol per call, so the colours of its loungers are drawn from the shared `rng` before
  // the next parasol is placed. Batching the calls would change the result of a seed.
  for (let n = 0; n < 9; n++) {
    for (const { x, z } of scatter(kit, rng, sand, sets.parasol, 1, { margin: 2.5, yaw: 0 })) {
      lounger(kit, x - 1, z + 1.6, 0, pick(LOUNGERS, rng));
      lounger(kit, x + 1, z + 1.6, 0, pick(LOUNGERS, rng));
      kit.spot({ x, z: z - 2.5 });
      kit.anchor(name, { x: x + 2.5, z });
    }
  }
  lifeguardTower(kit, cx + (rng() - 0.5) * 20, z1 - 26, 0);
  // Any nonzero `docks` gives one jetty here; without the setting there is none.
  if (side.s === 'sea' && def.docks) {
    const end = jetty(kit, cx, z1 - 3, 0, 1, { length: 30, boats: 2 });
    kit.anchor('pier', end);
    kit.spot(end, { spawn: false });
  }
  scatter(kit, rng, inset(block, { n: 2, e: 2, w: 2, s: 30 }), sets.tree, 3, { margin: 1 });
  kit.spot({ x: cx, z: cz - 8 });
};
