import type { Kit } from '../../kit.ts';
import type { CityBlock } from '../cityLayout.ts';
import { type FrontageBuilding, fillFrontage, SIDES } from '../frontage.ts';
import { pick } from '../pick.ts';
import { fenceLine, inset, scatter } from '../scatter.ts';
import type { DistrictBuilder } from './district.ts';

/** Detached houses behind front yards, with fenced gardens between the two rows. */
export const suburb: DistrictBuilder = (kit, block, { rng, sets }) => {
  const { x0, x1, cx, cz, name } = block;
  const rows = (['n', 's'] as const).map((side) => {
    const options = { set: sets.house, setback: 5, maxDepth: 15, minGap: 3.5 };
    const houses = block.side[side] === 'road' ? fillFrontage(kit, block, side, rng, options) : [];
    return { side, houses };
  });
  for (const { side, houses } of rows) {
    const { nz } = SIDES[side];
    for (const { x, w, yaw, fz } of houses) {
      // The garage side is in the house's local frame, so it flips for houses facing north.
      kit.place(pick(sets.driveway, 0), x + nz * (w / 2 - 2.2), fz + 2 * nz, yaw, { collide: false });
      kit.place(pick(sets.planter, rng), x - nz * (w / 2 - 1.5), fz + 1.2 * nz, yaw);
      kit.spot({ x: x - nz * 1.5, z: fz + 2 * nz });
    }
  }

  const fence = pick(sets.fence, 0);
  if (block.side.n === 'road' && block.side.s === 'road') fenceLine(kit, fence, x0 + 1, cz, x1 - 1, cz);
  for (const { side, houses } of rows) {
    const street = side === 'n' ? block.z0 + 9 : block.z1 - 9;
    fenceGardens(kit, fence, block, houses, street);
  }

  scatter(kit, rng, inset(block, { n: 20, s: 20, e: 2, w: 2 }), sets.tree, 6, { margin: 0.6 });
  scatter(kit, rng, inset(block, 1), sets.tree, 4, { margin: 0.8 });
  kit.spot({ x: x0 + 4, z: cz - 3 });
  kit.spot({ x: x1 - 4, z: cz + 3 });
  kit.anchor(name, { x: cx, z: cz - 3 });
  for (const { fx, fz } of rows.flatMap(({ houses }) => houses)) kit.anchor(name, { x: fx, z: fz });
};

/** A fence between each pair of neighbouring houses, back to the block's centre line. */
function fenceGardens(
  kit: Kit,
  fence: string,
  { cz }: CityBlock,
  houses: readonly FrontageBuilding[],
  street: number,
): void {
  const sorted = houses.toSorted((a, b) => a.x - b.x);
  sorted.slice(1).forEach((right, index) => {
    const left = sorted[index] ?? right;
    const x = (left.x + left.w / 2 + right.x - right.w / 2) / 2;
    fenceLine(kit, fence, x, street, x, cz);
  });
}
