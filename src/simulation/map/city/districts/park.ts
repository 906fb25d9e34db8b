import { bench } from '../boxProps.ts';
import { pick } from '../pick.ts';
import { inset, scatter } from '../scatter.ts';
import type { DistrictBuilder } from './district.ts';

/** One path lies so many metres higher where the two cross, to avoid z-fighting. */
const CROSSING = 0.01;

/** Trees around two paths that cross; merged blocks make one large park. */
export const park: DistrictBuilder = (kit, block, { rng, sets }) => {
  const { cx, cz, x0, x1, z0, z1, name } = block;
  const path = pick(sets.stonePath, 0);
  const { w, d: piece } = kit.size(path);
  for (let z = z0 + piece / 2; z < z1; z += piece) {
    const rise = Math.abs(z - cz) < (piece + w) / 2 ? CROSSING : 0;
    kit.place(path, cx, z, 0, { y: kit.groundRange(cx, z, w, piece).lo + rise, collide: false });
  }
  for (let x = x0 + piece / 2; x < x1; x += piece) kit.place(path, x, cz, Math.PI / 2, { collide: false });

  bench(kit, cx + 3, cz + 9, -Math.PI / 2);
  bench(kit, cx - 3, cz - 9, Math.PI / 2);
  bench(kit, cx + 9, cz - 3, Math.PI);
  bench(kit, cx - 9, cz + 3, 0);

  // Keep the paths clear.
  kit.claim(cx, cz, 2.5, (z1 - z0) / 2);
  kit.claim(cx, cz, (x1 - x0) / 2, 2.5);
  scatter(kit, rng, inset(block, 2), sets.tree, 22, { margin: 1.2 });
  scatter(kit, rng, inset(block, 6), sets.planter, 2, { margin: 1 });
  kit.spot({ x: cx, z: cz });
  kit.spot({ x: cx + 14, z: cz + 14 });
  kit.spot({ x: cx - 14, z: cz - 14 });
  kit.anchor(name, { x: cx + 2, z: cz + 2 });
};
