/*
 * Describes the café as data plus a furnish step. OPENINGS serves both the style itself and the
 * wall finishes, so holes and trim agree. Furnishing finishes walls and floors, then fills the
 * room, the terrace and the pavement, in coordinates relative to the house. Only the awning takes
 * the house's accent colour; the other colours are fixed here.
 */
import type { BuildingStyle } from '../openBuilding/buildingStyle.ts';
import { HALF, PARAPET, SLAB, STOREY, TRIM } from '../openBuilding/dimensions.ts';
import type { HouseFrame } from '../openBuilding/houseFrame.ts';
import { door, window } from '../openBuilding/walls.ts';
import { modelAtWall } from './shared/atWall.ts';
import { awning } from './shared/awning.ts';
import { coverModel } from './shared/coverModel.ts';
import { boardedFloor, tiledFloor } from './shared/floorFinish.ts';
import { wallSheets } from './shared/wallSheets.ts';
import { dado } from './shared/wallTrim.ts';

const STEEL = 0x434c54;
const PETROL = 0x2c5f63;
const BRASS = 0xc88f45;
const WALNUT = [0x8a5f41, 0x7d5539, 0x94694a, 0x835a3e] as const;
const SLABS = [0xb9b6ae, 0xaba89f] as const;
/** From the ceiling to the foot of a pendant lamp. */
const LAMP_DROP = 0.6;

/** The barista's door leads behind the bar. */
const OPENINGS = {
  front: [window(-2.45, 1.3), door(-0.5, 1.9), window(1.95, 2.2)],
  back: [door(2.5, 1.3)],
  left: [door(-2.5, 1.2), window(0.9, 3)],
};

/** Coffee under parasols, between the towers. */
export const CAFE: BuildingStyle = {
  openings: OPENINGS,
  models: [
    'venues/globe-lamp',
    'venues/wall-lantern',
    'venues/cafe-bar',
    'venues/cafe-bench',
    'venues/cafe-stool',
    'venues/cafe-tables',
    'venues/cafe-parasol',
    'venues/cafe-planter',
    'venues/cafe-kiosk',
    'venues/cafe-column',
    'venues/cafe-bicycles',
    'venues/cafe-roof',
  ],
  // Every model id placed by these helpers also stands in the models list above, which the tests
  // use to load the library. Extend both together.
  furnish(frame, { accent }) {
    wallSheets(frame, OPENINGS, STEEL);
    dado(frame, OPENINGS, [PETROL, BRASS]);
    boardedFloor(frame, 0, WALNUT);
    tiledFloor(frame, STOREY, SLABS, 5);
    room(frame);
    terrace(frame);
    pavement(frame, accent);
  },
  cover: [
    coverModel('venues/cafe-kiosk', 1.15),
    coverModel('venues/cafe-planter', 1),
    coverModel('venues/cafe-parasol', 0.7),
    coverModel('venues/cafe-column', 0.8),
    coverModel('venues/cafe-tables', 1.1),
  ],
};

/**
 * Furniture with its back to a wall goes through modelAtWall, which works out the distance from
 * the model's depth. Free-standing pieces have explicit across and along positions.
 */
function room(frame: HouseFrame): void {
  modelAtWall(frame, 'venues/cafe-bar', 'back', -1.3, 0, { inside: true });
  modelAtWall(frame, 'venues/cafe-bench', 'right', 1.4, 0, { inside: true });
  frame.model('venues/cafe-tables', -2.2, 0, 1.45, { turn: 0.1 });
  for (const [across, along] of [
    [-0.85, -0.45],
    [-1.75, -0.5],
    [0.3, -0.4],
  ] as const)
    frame.model('venues/cafe-stool', across, 0, along);
  // The base is the foot of the lamp: the underside of the ceiling is at STOREY - SLAB, and the
  // lamp reaches LAMP_DROP below it.
  for (const across of [-2.3, -1, 0.3])
    frame.model('venues/globe-lamp', across, STOREY - SLAB - LAMP_DROP, -1.1, { collide: false });
  frame.lamp(0, STOREY - SLAB, 0.4);
}

function terrace(frame: HouseFrame): void {
  // The roof model itself doesn't collide; the three solids below stand in for it. Each canopy is
  // 1.3 deep and centred 0.65 beyond HALF, so it starts exactly at the wall's outer face.
  frame.model('venues/cafe-roof', 0, STOREY, 0, { collide: false });
  // Its canopies and its giant cup.
  for (const side of [-1, 1]) frame.solid(0, STOREY + 0.04, side * (HALF + 0.65), 7.5, 0.14, 1.3);
  // Rests on top of the parapet, so its base must follow PARAPET.
  frame.solid(1.05, STOREY + PARAPET, HALF + 0.08, 1.5, 1.2, 1.4);
  frame.model('venues/cafe-parasol', -1.5, STOREY, 0.95);
  frame.model('venues/cafe-parasol', 0.9, STOREY, -0.95);
  frame.model('venues/cafe-planter', -1, STOREY, -1.2);
  for (const [across, along] of [
    [-2.4, 1.2],
    [-0.65, 1.25],
    [0.1, -0.3],
    [0.95, 0.05],
  ] as const)
    frame.model('venues/cafe-stool', across, STOREY, along);
  frame.lamp(0.2, STOREY + 2, 0.2);
}

function pavement(frame: HouseFrame, accent: number): void {
  // The window below is 3 wide at 0.9, so the cloth overhangs it by 0.2 at either end.
  awning(frame, 'left', 0.9, { width: 3.4 }, [accent, TRIM]);
  modelAtWall(frame, 'venues/cafe-planter', 'front', 2.2, 0, { gap: 0.15 });
  modelAtWall(frame, 'venues/cafe-planter', 'left', 1, 0, { gap: 0.15 });
  modelAtWall(frame, 'venues/cafe-planter', 'back', 0.4, 0, { gap: 0.15 });
  modelAtWall(frame, 'venues/cafe-bicycles', 'back', -2.1, 0, { gap: 0.1 });
  // Behind the stairs' landing.
  modelAtWall(frame, 'venues/cafe-planter', 'back', 4.5, 0, { gap: 0.15 });
  // The back door spans 1.85 to 3.15, so the first two lanterns hang clear of it. The third, at
  // 4.5, belongs to the landing.
  for (const across of [-3, 0.9, 4.5])
    modelAtWall(frame, 'venues/wall-lantern', 'back', across, 1.75, { collide: false });
}
