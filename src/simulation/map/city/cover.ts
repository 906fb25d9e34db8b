import type { Kit } from '../kit.ts';
import type { RandomSource } from './pick.ts';

const STONE = 0xa39c8e;
const COPING = 0xf1ece0;
const WOOD = 0x8a5a2b;
const IRON = 0x3d4247;
const HEDGE = [0x4f7f3a, 0x5b8a3c] as const;

/** Where cover stands around a place, in metres, and what stays free around each piece and each spot. */
const RING = { from: 5, to: 15 };
const PIECES = 9;
const ATTEMPTS = 60;
const MARGIN = 1.1;
const SPOT_CLEARANCE = 2.2;

/** Draws a piece of cover on the ground at `y`, turned by `yaw`; its extents are a square of `half` metres. */
interface Cover {
  readonly half: number;
  draw(kit: Kit, x: number, y: number, z: number, yaw: number): void;
}

function crate(kit: Kit, x: number, y: number, z: number, size: number, yaw: number): void {
  kit.box(x, y + size / 2, z, size, size, size, { yaw, color: WOOD, solid: true, effect: 'wood' });
  kit.box(x, y + size / 2, z, size + 0.05, size * 0.14, size + 0.05, { yaw, color: IRON });
}

/** From knee-high to above head height: to lie, crouch and stand behind. */
const COVER: readonly Cover[] = [
  {
    half: 1.4,
    draw(kit, x, y, z, yaw) {
      kit.box(x, y + 0.5, z, 2.6, 1, 0.4, { yaw, color: STONE, solid: true });
      kit.box(x, y + 1.04, z, 2.75, 0.1, 0.55, { yaw, color: COPING });
    },
  },
  {
    half: 1.2,
    draw(kit, x, y, z, yaw) {
      kit.box(x, y + 0.3, z, 2.2, 0.6, 0.8, { yaw, color: STONE, solid: true });
      kit.box(x, y + 0.95, z, 2, 0.7, 0.6, { yaw, color: HEDGE[0], solid: true, effect: 'wood' });
      kit.box(x, y + 1.32, z, 1.85, 0.08, 0.48, { yaw, color: HEDGE[1] });
    },
  },
  {
    half: 1.1,
    draw(kit, x, y, z) {
      crate(kit, x - 0.5, y, z, 1.1, 0);
      crate(kit, x - 0.5, y + 1.1, z, 0.9, 0.3);
      crate(kit, x + 0.6, y, z + 0.1, 0.8, -0.2);
    },
  },
  {
    half: 1,
    draw(kit, x, y, z, yaw) {
      crate(kit, x, y, z, 0.7, yaw + 0.2);
    },
  },
];

/** Scatters cover of different heights over the free ground around a place. */
export function addCover(kit: Kit, rng: RandomSource, { x, z }: { x: number; z: number }): void {
  const spots = [...kit.spawns, ...kit.interest, ...kit.benches, ...[...kit.anchors.values()].flat()];
  // Not on the streets beside it.
  const region = kit.grid?.nameAt(x, z);
  for (let n = 0; n < PIECES; n++) {
    const cover = COVER[n % COVER.length] as Cover;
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
