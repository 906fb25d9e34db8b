import type { BuildingStyle } from '../openBuilding/buildingStyle.ts';
import { SLAB, STOREY, TRIM } from '../openBuilding/dimensions.ts';
import type { HouseFrame } from '../openBuilding/houseFrame.ts';
import { door, window } from '../openBuilding/walls.ts';
import { modelAtWall } from './shared/atWall.ts';
import { awning } from './shared/awning.ts';
import { uprightBoards } from './shared/cladding.ts';
import { coverModel } from './shared/coverModel.ts';
import { boardedFloor } from './shared/floorFinish.ts';
import { corners, dado } from './shared/wallTrim.ts';

const TURQUOISE = 0x4fb3b0;
const STRAW = 0xd9b56a;
const BLEACHED = [0xd8c6a2, 0xcdb993, 0xe0d0ae, 0xd2bf9a] as const;
/** From the ceiling to the foot of the globe lamp. */
const LAMP_DROP = 0.6;

const OPENINGS = {
  front: [window(-1.95, 2.3), door(0.5, 1.8)],
  back: [door(-1.5, 1.8), window(1.4, 2.3)],
  left: [door(1.5, 1.8)],
};

/** The lifeguards' house, with a bar that also serves through the windows. */
export const BEACH_BAR: BuildingStyle = {
  openings: OPENINGS,
  models: [
    'venues/globe-lamp',
    'venues/beach-bar',
    'venues/beach-hatch',
    'venues/beach-surfboards',
    'venues/beach-rack',
    'venues/beach-rescue',
    'venues/beach-seats',
    'venues/beach-boat',
    'venues/beach-sandbags',
    'venues/beach-driftwood',
    'venues/beach-roof',
  ],
  furnish(frame, { accent }) {
    uprightBoards(frame, OPENINGS, [TURQUOISE, TRIM]);
    corners(frame, STRAW, 0.2);
    dado(frame, OPENINGS, [TURQUOISE, TRIM]);
    boardedFloor(frame, 0, BLEACHED);
    boardedFloor(frame, STOREY, BLEACHED);
    room(frame);
    roof(frame);
    outside(frame, accent);
  },
  cover: [
    coverModel('venues/beach-boat', 1.75),
    coverModel('venues/beach-sandbags', 1.3),
    coverModel('venues/beach-rack', 1.5),
    coverModel('venues/beach-seats', 1.4),
    coverModel('venues/beach-driftwood', 1.9),
  ],
};

function room(frame: HouseFrame): void {
  modelAtWall(frame, 'venues/beach-bar', 'right', -0.5, 0, { inside: true });
  modelAtWall(frame, 'venues/beach-rescue', 'left', -1.2, 0, { inside: true });
  modelAtWall(frame, 'venues/beach-surfboards', 'front', 2.28, 0, { inside: true });
  const [across, along] = [0.55, 1.05];
  frame.model('venues/globe-lamp', across, STOREY - SLAB - LAMP_DROP, along, { collide: false });
  frame.lamp(across, STOREY - SLAB, along);
}

function roof(frame: HouseFrame): void {
  frame.model('venues/beach-roof', 0, STOREY, 0);
  frame.model('venues/beach-rack', 0, STOREY, -0.9);
  frame.lamp(0, STOREY + 2.6, -1.5);
}

function outside(frame: HouseFrame, accent: number): void {
  const cloth = [accent, TRIM] as const;
  awning(frame, 'front', 0.5, { width: 1.8 }, cloth);
  awning(frame, 'left', 1.5, { width: 2 }, cloth);
  awning(frame, 'back', -1.5, { width: 2 }, cloth);
  modelAtWall(frame, 'venues/beach-hatch', 'front', -1.95, 0);
  modelAtWall(frame, 'venues/beach-hatch', 'back', 1.4, 0);
  modelAtWall(frame, 'venues/beach-surfboards', 'front', 2.45, 0, { gap: 0.05 });
  modelAtWall(frame, 'venues/beach-surfboards', 'left', -1.8, 0, { gap: 0.05 });
}
