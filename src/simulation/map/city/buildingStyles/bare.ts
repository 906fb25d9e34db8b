import type { Kit } from '../../kit.ts';
import type { BuildingStyle, Cover } from '../openBuilding/buildingStyle.ts';
import { HALF, IRON, SLAB, STONE, STOREY, TRIM } from '../openBuilding/dimensions.ts';
import type { HouseFrame } from '../openBuilding/houseFrame.ts';
import { CANOPY, canopy } from '../openBuilding/terrace.ts';
import { door, window } from '../openBuilding/walls.ts';

const WOOD = 0x8a5a2b;
const HEDGE = [0x4f7f3a, 0x5b8a3c] as const;

/** An empty house with a few crates. */
export const BARE: BuildingStyle = {
  openings: {
    front: [window(-2, 1.5), door(0.5, 1.8), window(2.4, 1.1)],
    back: [door(-1.5, 1.6), window(1.5, 1.8)],
    left: [window(-1.5, 1.6), window(1.5, 1.6)],
  },
  models: [],
  furnish(frame, { accent }) {
    canopy(frame);
    awning(frame, accent);
    crates(frame);
    lamps(frame);
  },
  // From knee-high to above head height: to lie, crouch and stand behind.
  cover: [
    {
      half: 1.4,
      draw(kit, x, y, z, yaw) {
        kit.box(x, y + 0.5, z, 2.6, 1, 0.4, { yaw, color: STONE, solid: true });
        kit.box(x, y + 1.04, z, 2.75, 0.1, 0.55, { yaw, color: TRIM });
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
  ] satisfies readonly Cover[],
};

function crate(kit: Kit, x: number, y: number, z: number, size: number, yaw: number): void {
  kit.box(x, y + size / 2, z, size, size, size, { yaw, color: WOOD, solid: true, effect: 'wood' });
  kit.box(x, y + size / 2, z, size + 0.05, size * 0.14, size + 0.05, { yaw, color: IRON });
}

/** Cover inside, away from the doorways. */
function crates({ box, solid }: HouseFrame): void {
  for (const [a, b, size] of [
    [-2.5, -0.2, 0.9],
    [2.4, -0.6, 1.1],
  ] as const) {
    box(a, 0, b, size, size, size, WOOD);
    box(a, size * 0.42, b, size + 0.05, size * 0.16, size + 0.05, IRON);
    solid(a, 0, b, size, size, size);
  }
}

/** One under the ceiling, and one under the canopy. */
function lamps({ box, lamp }: HouseFrame): void {
  for (const [ceiling, b] of [
    [STOREY - SLAB, 0],
    [STOREY + CANOPY.height, (CANOPY.from + CANOPY.to) / 2],
  ] as const) {
    box(0, ceiling - 0.04, b, 0.5, 0.05, 0.5, TRIM);
    lamp(0, ceiling, b);
  }
}

/** A striped awning over the front door. */
function awning({ kit, yaw, ground, at }: HouseFrame, accent: number): void {
  const [stripes, width] = [6, 2.6];
  const point = (n: number) => at(0.5 + ((n + 0.5) / stripes - 0.5) * width, HALF + 0.5);
  for (let n = 0; n < stripes; n++) {
    const { x: stripeX, z: stripeZ } = point(n);
    kit.box(stripeX, ground + 2.5, stripeZ, width / stripes, 0.05, 1.1, {
      yaw,
      rx: 0.35,
      color: n % 2 ? TRIM : accent,
    });
  }
}
