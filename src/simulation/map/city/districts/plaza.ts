import type { Kit } from '../../kit.ts';
import type { CityBlock } from '../cityLayout.ts';
import { fountain } from '../fountain.ts';
import { inset, scatter } from '../scatter.ts';
import type { DistrictBuilder } from './district.ts';

/** Metres. */
const BAND = { color: 0x9d9079, width: 0.5, spacing: 8 };
const SOIL = 0x6a5138;

/** An open square around a fountain. Two merged squares share the one on the line between them. */
export const plaza: DistrictBuilder = (kit, block, { rng, sets }) => {
  const { cx, cz, x1, name, side } = block;
  if (side.e === 'merge') fountain(kit, x1, cz, 5);
  else if (side.w !== 'merge') fountain(kit, cx, cz, 5);
  paving(kit, block);
  scatter(kit, rng, inset(block, 4), sets.planter, 6, { margin: 2 });
  scatter(kit, rng, inset(block, 6), sets.parasol, 4, { margin: 2.5 });
  for (const { x, z } of scatter(kit, rng, inset(block, 3), sets.tree, 4, { margin: 2 })) soil(kit, x, z);
  scatter(kit, rng, inset(block, 5), sets.barrier, 4, { margin: 1 });
  kit.spot({ x: cx, z: cz + 12 });
  kit.spot({ x: cx, z: cz - 12 });
  kit.anchor(name, { x: cx, z: cz + 10 });
};

/** A ring of soil in the paving around a tree, within the ground that the tree claims. */
function soil(kit: Kit, x: number, z: number): void {
  const y = kit.ground(x, z) + 0.02;
  kit.shape('disc', { x, y, z, sx: 1, sy: 0.03, sz: 1, color: BAND.color });
  kit.shape('disc', { x, y: y + 0.01, z, sx: 0.85, sy: 0.03, sz: 0.85, color: SOIL });
}

/** Flat stone bands that continue across merged plazas and end at a border elsewhere, before the shore slopes down. */
function paving(kit: Kit, { side, ...block }: CityBlock): void {
  const shore = (which: keyof typeof side) => (side[which] === 'sea' ? 14 : 0);
  const { x0, x1, z0, z1 } = inset(block, { n: shore('n'), e: shore('e'), s: shore('s'), w: shore('w') });
  const cx = (x0 + x1) / 2;
  const cz = (z0 + z1) / 2;
  const y = kit.ground(cx, cz) + 0.01;
  const border = (which: keyof typeof side, at: number) => (side[which] === 'merge' ? [] : [at]);
  const between = (start: number, from: number, to: number) => {
    const bands: number[] = [];
    for (let at = start + BAND.spacing / 2; at < to; at += BAND.spacing) if (at > from) bands.push(at);
    return bands;
  };
  const half = BAND.width / 2;
  for (const x of [...border('w', x0 + half), ...between(block.x0, x0, x1), ...border('e', x1 - half)]) {
    kit.box(x, y, cz, BAND.width, 0.03, z1 - z0, { color: BAND.color });
  }
  for (const z of [...border('n', z0 + half), ...between(block.z0, z0, z1), ...border('s', z1 - half)]) {
    kit.box(cx, y, z, x1 - x0, 0.03, BAND.width, { color: BAND.color });
  }
}
