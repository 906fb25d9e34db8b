import type { Kit } from '../kit.ts';
import type { Cover } from './openBuilding/buildingStyle.ts';
import { pick, type RandomSource } from './pick.ts';

/** Where cover stands around a place, in metres, and what stays free around each piece and each spot. */
const RING = { from: 5, to: 15 };
const PIECES = 9;
const ATTEMPTS = 60;
const MARGIN = 1.1;
const SPOT_CLEARANCE = 2.2;

/** Scatters cover of different heights over the free ground around a place. */
export function addCover(
  kit: Kit,
  rng: RandomSource,
  { x, z }: { x: number; z: number },
  pieces: readonly Cover[],
): void {
  const spots = [...kit.spawns, ...kit.interest, ...kit.benches, ...[...kit.anchors.values()].flat()];
  // Not on the streets beside it.
  const region = kit.grid?.nameAt(x, z);
  for (let n = 0; n < PIECES; n++) {
    const cover = pick(pieces, n);
    for (let attempt = 0; attempt < ATTEMPTS; attempt++) {
      const angle = rng() * 2 * Math.PI;
      const distance = RING.from + rng() * (RING.to - RING.from);
      const [atX, atZ] = [x + Math.sin(angle) * distance, z + Math.cos(angle) * distance];
      const yaw = (Math.floor(rng() * 4) * Math.PI) / 2;
      const { lo, hi } = kit.groundRange(atX, atZ, 2 * cover.half, 2 * cover.half);
      const isClear =
        kit.grid?.nameAt(atX, atZ) === region &&
        kit.isFree(atX, atZ, cover.half + MARGIN, cover.half + MARGIN) &&
        lo > 0.5 &&
        hi - lo < 0.3 &&
        spots.every((spot) => Math.hypot(spot.x - atX, spot.z - atZ) > cover.half + SPOT_CLEARANCE);
      if (!isClear) continue;
      cover.draw(kit, atX, lo, atZ, yaw);
      kit.claim(atX, atZ, cover.half, cover.half);
      break;
    }
  }
}
