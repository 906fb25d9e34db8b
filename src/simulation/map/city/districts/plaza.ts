import { fountain } from '../fountain.ts';
import { inset, scatter } from '../scatter.ts';
import type { DistrictBuilder } from './district.ts';

/** An open square around a fountain. Two merged squares share the one on the line between them. */
export const plaza: DistrictBuilder = (kit, block, { rng, sets }) => {
  const { cx, cz, x1, name, side } = block;
  if (side.e === 'merge') fountain(kit, x1, cz, 5);
  else if (side.w !== 'merge') fountain(kit, cx, cz, 5);
  scatter(kit, rng, inset(block, 4), sets.planter, 6, { margin: 2 });
  scatter(kit, rng, inset(block, 6), sets.parasol, 4, { margin: 2.5 });
  scatter(kit, rng, inset(block, 3), sets.tree, 4, { margin: 2 });
  scatter(kit, rng, inset(block, 5), sets.barrier, 4, { margin: 1 });
  kit.spot({ x: cx, z: cz + 12 });
  kit.spot({ x: cx, z: cz - 12 });
  kit.anchor(name, { x: cx, z: cz + 10 });
};
