/*
 * Furnishes a customs post with a cart gate, a counter inside and a lookout and crane above. The
 * gate and the two windows are named constants because the sliding door, barrier and shutters are
 * positioned from the same values that cut the walls. Furnishing covers walls and floors first,
 * then places the contents of the room, the roof and the outside. The house's accent colour isn't
 * used.
 */
import type { BuildingStyle } from '../openBuilding/buildingStyle.ts';
import { HALF, IRON, SLAB, STOREY, TRIM } from '../openBuilding/dimensions.ts';
import type { HouseFrame } from '../openBuilding/houseFrame.ts';
import { door, window } from '../openBuilding/walls.ts';
import { modelAtWall } from './shared/atWall.ts';
import { weatherboards } from './shared/cladding.ts';
import { coverGroup } from './shared/coverGroup.ts';
import { coverModel } from './shared/coverModel.ts';
import { boardedFloor, tiledFloor } from './shared/floorFinish.ts';
import { quoins } from './shared/quoins.ts';
import { shutters } from './shared/shutters.ts';
import { dado } from './shared/wallTrim.ts';

const RED = 0xb5412f;
const RED_DARK = 0x8a3527;
const NAVY = 0x2f4a63;
const BOARDS = [0x8fa3ad, 0x869aa5, 0x98abb4, 0x8b9faa, 0x7f949f] as const;
const JOINT = 0x66777f;
const PLANKS = [0x8d857a, 0x837b70, 0x979085, 0x89806f] as const;
const SLABS = [0x9aa0a0, 0x8d9494] as const;

/** A gate for carts, taller than a door. */
const GATE = { at: 1.5, width: 2.4, sill: 0, head: 2.55 };
const FRONT_WINDOW = window(-1.75, 1.8);
const BACK_WINDOW = window(-1.9, 1.5);

const OPENINGS = {
  front: [FRONT_WINDOW, door(1.5, 2)],
  back: [BACK_WINDOW, door(0.5, 1.8)],
  left: [GATE],
};

/** The height of a pallet. */
const PALLET = 0.15;

/**
 * Two drums stand on the pallet, hence their base of PALLET; the last one stands on the ground
 * beside it.
 */
const DRUMS = coverGroup(0.9, [
  { id: 'props/pallet', along: -0.3 },
  { id: 'props/drum', across: -0.3, along: -0.3, base: PALLET },
  { id: 'props/drum-fuel', across: 0.32, along: -0.28, base: PALLET, turn: 0.4 },
  { id: 'props/drum', across: 0.1, along: 0.46 },
]);

/** A counter that everybody must pass on the way from the quay to the town, under a lookout and a crane. */
export const CUSTOMS_HOUSE: BuildingStyle = {
  openings: OPENINGS,
  models: [
    'props/bench',
    'props/drum',
    'props/drum-fuel',
    'props/pallet',
    'venues/hanging-lamp-red',
    'venues/wall-lantern',
    'venues/customs-counter',
    'venues/customs-office',
    'venues/customs-sacks',
    'venues/customs-bales',
    'venues/customs-container',
    'venues/customs-mooring',
    'venues/customs-sign',
    'venues/customs-lookout',
    'venues/customs-mast',
    'venues/customs-crane',
    'venues/customs-load',
  ],
  furnish(frame) {
    weatherboards(frame, OPENINGS, BOARDS, JOINT);
    quoins(frame, TRIM);
    dado(frame, OPENINGS, [NAVY, TRIM]);
    boardedFloor(frame, 0, PLANKS);
    tiledFloor(frame, STOREY, SLABS, 5);
    room(frame);
    roof(frame);
    outside(frame);
  },
  cover: [
    coverModel('venues/customs-container', 1.2),
    coverModel('venues/customs-sacks', 0.8),
    coverModel('venues/customs-mooring', 1.6),
    coverModel('venues/customs-bales', 1.1),
    DRUMS,
  ],
};

/**
 * The gate in the left wall spans 0.3 to 2.7 along. The sacks and bales, at -0.9 and -2.6, lie
 * past its other end and leave the way in free.
 */
function room(frame: HouseFrame): void {
  modelAtWall(frame, 'venues/customs-office', 'right', 0, 0, { inside: true });
  frame.model('venues/customs-counter', 2.05, 0, -0.5);
  frame.model('venues/customs-sacks', -2.4, 0, -0.9, { turn: 0.1 });
  frame.model('venues/customs-bales', -2.12, 0, -2.6);
  modelAtWall(frame, 'props/bench', 'front', -1.7, 0, { inside: true });
  for (const [across, along] of [
    [-1.2, 0.3],
    [1.9, 1.4],
    [1.9, -1.9],
  ] as const)
    frame.model('venues/hanging-lamp-red', across, STOREY - SLAB - 0.5, along, { collide: false });
  frame.lamp(0, STOREY - SLAB, 0.2);
}

/** The lookout stands on the corner of the parapet. */
const LOOKOUT = HALF - 0.125 - 1.12;
/**
 * Distance of the mast from the centre on both axes, in the corner opposite the lookout.
 */
const MAST = -HALF + 0.42;

function roof(frame: HouseFrame): void {
  frame.model('venues/customs-lookout', LOOKOUT, STOREY, LOOKOUT);
  // HALF cancels out: (-1.245 + 0.42) / 2 = -0.4125. The model is centred between mast and lookout
  // and turned by 45 degrees to lie on the diagonal that joins them.
  const middle = (LOOKOUT + MAST) / 2;
  frame.model('venues/customs-mast', middle, STOREY, middle, { turn: -Math.PI / 4, collide: false });
  // The mast model is placed without collision, so this thin pole stands in for it at the corner.
  frame.solid(MAST, STOREY, MAST, 0.16, 3, 0.16);
  frame.model('venues/customs-crane', -4.35, STOREY, 1);
  // Shares the crane's position along the wall, 1.83 further out. Its base of 2.7 is above the
  // gate's head of 2.55, so move the two models together.
  frame.model('venues/customs-load', -6.18, 2.7, 1);
  frame.model('venues/customs-bales', 0.2, STOREY, -2.74);
  frame.model('venues/customs-sacks', -0.6, STOREY, 0.6, { turn: 0.4 });
  frame.lamp(LOOKOUT, STOREY + 2.7, LOOKOUT);
}

function outside(frame: HouseFrame): void {
  shutters(frame, 'front', FRONT_WINDOW, [RED, RED_DARK]);
  shutters(frame, 'back', BACK_WINDOW, [RED, RED_DARK]);
  slidingDoor(frame);
  raisedBarrier(frame);
  modelAtWall(frame, 'venues/customs-bales', 'back', 2.5, 0, { gap: 0.1 });
  modelAtWall(frame, 'venues/customs-sign', 'front', -1.3, STOREY + 0.05);
  modelAtWall(frame, 'venues/customs-sign', 'back', 0, STOREY + 0.05);
  modelAtWall(frame, 'venues/wall-lantern', 'front', 0.2, 1.75, { collide: false });
  modelAtWall(frame, 'venues/wall-lantern', 'back', 1.75, 1.75, { collide: false });
}

/** Pushed aside on its rail. */
function slidingDoor({ box, solid }: HouseFrame): void {
  // The gate starts at 1.5 - 1.2 = 0.3. The door's centre at 1.5 - 2.4 - 0.1 = -1 makes it span
  // -2.2 to 0.2, which leaves the opening free by 0.1.
  const middle = GATE.at - GATE.width - 0.1;
  const out = -HALF - 0.12;
  box(out, 0.08, middle, 0.08, GATE.head - 0.05, GATE.width, RED);
  solid(out, 0, middle, 0.08, GATE.head, GATE.width);
  for (const base of [0.14, 1.2, GATE.head - 0.2])
    box(out - 0.04, base, middle, 0.06, 0.14, GATE.width - 0.04, RED_DARK);
  // The outer uprights are centred 1.11 from the middle, so their edges at 1.18 line up with the
  // crossbars, which are 0.04 shorter than the door. They end at 2.49, level with the top
  // crossbar.
  for (const end of [-1, 0, 1])
    box(out - 0.04, 0.14, middle + end * (GATE.width / 2 - 0.09), 0.06, GATE.head - 0.2, 0.14, RED_DARK);
  // The rail is centred at 0.25 and 5 long, so it runs from -2.25 to 2.75: past the open door at
  // one end and past the gate at the other.
  box(out, GATE.head + 0.06, (GATE.at + middle) / 2, 0.1, 0.08, 2 * GATE.width + 0.2, IRON);
}

/** A striped boom beside the gate. */
function raisedBarrier({ kit, yaw, ground, at, box, solid }: HouseFrame): void {
  const [across, along, pivot] = [-HALF - 0.7, GATE.at + GATE.width / 2 + 0.25, 0.95];
  // The slope is in radians, about 77 degrees above level, so the boom stands almost upright.
  const [stripes, length, slope] = [7, 0.38, 1.35];
  box(across, 0, along, 0.3, 1.05, 0.34, RED);
  box(across, 1.05, along, 0.36, 0.06, 0.4, TRIM);
  solid(across, 0, along, 0.36, 1.1, 0.4);
  // Pieces are placed by the distance of their centre from the pivot. Piece -1 lies behind it at
  // -0.19 and is iron; piece 6 is at 2.47, which puts it 0.95 + 2.47 * sin(1.35), about 3.36,
  // above the ground. Spacing equals length, so the pieces meet end to end.
  for (let n = -1; n < stripes; n++) {
    const reach = (n + 0.5) * length;
    const point = at(across - 0.22, along - reach * Math.cos(slope));
    kit.box(point.x, ground + pivot + reach * Math.sin(slope), point.z, 0.07, 0.12, length, {
      yaw,
      rx: slope,
      color: n < 0 ? IRON : n % 2 === 0 ? TRIM : RED,
    });
  }
}
