/*
 * Furnishes a market hall with tiles downstairs, boards on the terrace and goods inside, above and
 * around it. OPENINGS cuts the walls and is handed to the plinth and dado as well, while lamps,
 * awnings and lanterns are placed by hand to fit those openings. The house's accent colour reaches
 * only the awnings; changing an opening therefore means checking the positions in the outside step
 * too.
 */
import type { BuildingStyle } from '../openBuilding/buildingStyle.ts';
import { SLAB, STOREY, TRIM } from '../openBuilding/dimensions.ts';
import type { HouseFrame } from '../openBuilding/houseFrame.ts';
import { door, window } from '../openBuilding/walls.ts';
import { modelAtWall } from './shared/atWall.ts';
import { awning } from './shared/awning.ts';
import { coverModel } from './shared/coverModel.ts';
import { boardedFloor, tiledFloor } from './shared/floorFinish.ts';
import { corners, dado, plinth } from './shared/wallTrim.ts';

const STONE = 0x8b8375;
const GREEN = 0x3f7d55;
const TILES = [0xe6dcc6, 0x6f8f86] as const;
const BOARDS = [0xa98258, 0x9d774e, 0xb48c61, 0xa27d55] as const;
/** From the ceiling to the rim of a hanging lamp. */
const LAMP_DROP = 0.5;

const OPENINGS = {
  front: [window(-2.05, 1.9), door(0.5, 2)],
  back: [door(-1.5, 1.6), window(1.3, 2.2)],
  left: [window(-1.9, 2), door(0.5, 1.8)],
};

/** A shop with stalls around it, and crates stored on the roof. */
export const MARKET_HALL: BuildingStyle = {
  openings: OPENINGS,
  models: [
    'venues/hanging-lamp',
    'venues/wall-lantern',
    'venues/market-shop',
    'venues/market-fish',
    'venues/market-fruit',
    'venues/market-stall',
    'venues/market-cart',
    'venues/market-crates',
    'venues/market-sacks',
    'venues/market-roof',
  ],
  // Tiles use the default of 8 to a side, and the boards their default of 13. The base argument
  // decides which storey a finish belongs to.
  furnish(frame, { accent }) {
    plinth(frame, OPENINGS, STONE);
    corners(frame, TRIM);
    dado(frame, OPENINGS, [GREEN, TRIM]);
    tiledFloor(frame, 0, TILES);
    boardedFloor(frame, STOREY, BOARDS);
    room(frame);
    roof(frame);
    outside(frame, accent);
  },
  cover: [
    coverModel('venues/market-stall', 1.5),
    coverModel('venues/market-crates', 1),
    coverModel('venues/market-cart', 1.3),
    coverModel('venues/market-sacks', 1.1),
    coverModel('venues/market-fruit', 1.1),
  ],
};

function room(frame: HouseFrame): void {
  modelAtWall(frame, 'venues/market-shop', 'right', -0.5, 0, { inside: true });
  modelAtWall(frame, 'venues/market-fish', 'left', -2.1, 0, { inside: true });
  // The same model stands outside below this window too, so the display continues through the
  // wall.
  modelAtWall(frame, 'venues/market-fruit', 'front', -2.15, 0, { inside: true });
  frame.model('venues/market-crates', 2.35, 0, 2.85, { turn: Math.PI });
  for (const [across, along] of [
    [-1.2, 0],
    [0.3, -1.6],
    [0.3, 1.4],
  ] as const)
    frame.model('venues/hanging-lamp', across, STOREY - SLAB - LAMP_DROP, along, { collide: false });
  frame.lamp(-0.4, STOREY - SLAB, 0);
}

/**
 * Unlike the lamps, the roof model is placed without switching collision off, and no separate
 * solids stand in for it.
 */
function roof(frame: HouseFrame): void {
  frame.model('venues/market-roof', 0, STOREY, 0);
  frame.model('venues/market-crates', -0.1, STOREY, -0.9);
  frame.model('venues/market-sacks', 1.2, STOREY, 0.9, { turn: -Math.PI / 2 });
  frame.lamp(0, STOREY + 2.6, -1.5);
}

function outside(frame: HouseFrame, accent: number): void {
  const cloth = [accent, TRIM] as const;
  // Covers -3.35 to -0.75, beside the door's awning from -0.6 to 1.6. Widening either by more than
  // 0.3 would make the two overlap.
  awning(frame, 'front', -2.05, { width: 2.6 }, cloth);
  // Reaches 1.3 instead of the default 1.15, so the entrance stands out from the window beside it.
  awning(frame, 'front', 0.5, { width: 2.2, reach: 1.3 }, cloth);
  awning(frame, 'left', -1.9, { width: 2.6 }, cloth);
  awning(frame, 'back', 1.3, { width: 2.8 }, cloth);
  modelAtWall(frame, 'venues/market-fruit', 'front', -2.2, 0, { gap: 0.08 });
  modelAtWall(frame, 'venues/market-fruit', 'left', -1.9, 0, { gap: 0.08 });
  modelAtWall(frame, 'venues/market-sacks', 'back', 1.4, 0, { gap: 0.08 });
  modelAtWall(frame, 'venues/wall-lantern', 'front', 2.3, 1.75, { collide: false });
  // Fits the strip of wall between the back door, which ends at -0.7, and the window, which starts
  // at 0.2.
  modelAtWall(frame, 'venues/wall-lantern', 'back', -0.35, 1.75, { collide: false });
}
