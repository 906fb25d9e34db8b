import type { Kit } from '../../kit.ts';
import type { CityBlock } from '../cityLayout.ts';
import { fountain } from '../fountain.ts';
import { inset, scatter } from '../scatter.ts';
import type { DistrictBuilder } from './district.ts';

const BAND = 0x9d9079;
const BAND_SPACING_METRES = 8;

/** An open square around a fountain. Two merged squares share the one on the line between them. */
export const plaza: DistrictBuilder = (kit, block, { rng, sets }) => {
  const { cx, cz, x1, name, side } = block;
  if (side.e === 'merge') fountain(kit, x1, cz, 5);
  else if (side.w !== 'merge') fountain(kit, cx, cz, 5);
  paving(kit, block);
  scatter(kit, rng, inset(block, 4), sets.planter, 6, { margin: 2 });
  scatter(kit, rng, inset(block, 6), sets.parasol, 4, { margin: 2.5 });
  scatter(kit, rng, inset(block, 3), sets.tree, 4, { margin: 2 });
  scatter(kit, rng, inset(block, 5), sets.barrier, 4, { margin: 1 });
  kit.spot({ x: cx, z: cz + 12 });
  kit.spot({ x: cx, z: cz - 12 });
  kit.anchor(name, { x: cx, z: cz + 10 });
};

/** Flat stone bands that continue across merged plazas and end where the shore slopes down. */
function paving(kit: Kit, { side, ...block }: CityBlock): void {
  const shore = (which: keyof typeof side) => (side[which] === 'sea' ? 14 : 0);
  const { x0, x1, z0, z1 } = inset(block, { n: shore('n'), e: shore('e'), s: shore('s'), w: shore('w') });
  const cx = (x0 + x1) / 2;
  const cz = (z0 + z1) / 2;
  const y = kit.ground(cx, cz) + 0.01;
  for (let x = block.x0 + BAND_SPACING_METRES / 2; x < x1; x += BAND_SPACING_METRES) {
    if (x > x0) kit.box(x, y, cz, 0.5, 0.03, z1 - z0, { color: BAND });
  }
  for (let z = block.z0 + BAND_SPACING_METRES / 2; z < z1; z += BAND_SPACING_METRES) {
    if (z > z0) kit.box(cx, y, z, x1 - x0, 0.03, 0.5, { color: BAND });
  }
}
