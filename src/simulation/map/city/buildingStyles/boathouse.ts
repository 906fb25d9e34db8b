import type { ModelId } from '#content/stock/models.ts';
import type { BuildingStyle } from '../openBuilding/buildingStyle.ts';
import { HALF, SLAB, STOREY, TRIM } from '../openBuilding/dimensions.ts';
import type { HouseFrame } from '../openBuilding/houseFrame.ts';
import { door, window } from '../openBuilding/walls.ts';
import { modelAtWall } from './shared/atWall.ts';
import { weatherboards } from './shared/cladding.ts';
import { coverModel } from './shared/coverModel.ts';
import { boardedFloor } from './shared/floorFinish.ts';
import { corners, dado, plinth } from './shared/wallTrim.ts';

const STONE = 0x8b8375;
const GREEN = 0x41664a;
const GREEN_LIGHT = 0x5b8560;
const BOARDS = [0x4a7052, 0x456a4d, 0x507757, 0x486e50, 0x42654a] as const;
const JOINT = 0x2c4634;
const PLANKS = [0xb58a5a, 0xa97f51, 0xc09565, 0xae8455] as const;

/** Boats go out through it. */
const GATE = { at: -1.5, width: 2.6, sill: 0, head: 2.55 };

const OPENINGS = {
  front: [GATE, window(1.9, 1.8)],
  back: [door(-0.5, 1.8)],
  left: [door(-0.5, 1.8), window(1.9, 1.5)],
};

/** Boats for hire, under a steep gable with a terrace behind it. */
export const BOATHOUSE: BuildingStyle = {
  openings: OPENINGS,
  models: [
    'props/barrel',
    'props/bench',
    'props/crate',
    'venues/hanging-lamp',
    'venues/wall-lantern',
    'venues/boathouse-rack',
    'venues/boathouse-tickets',
    'venues/boathouse-gear',
    'venues/boathouse-canoe',
    'venues/boathouse-gable',
    'venues/boathouse-flowers',
    'venues/boathouse-hedge',
    'venues/boathouse-trailer',
    'venues/boathouse-logs',
    'venues/boathouse-playhouse',
  ],
  furnish(frame) {
    plinth(frame, OPENINGS, STONE, 0.26);
    weatherboards(frame, OPENINGS, BOARDS, JOINT);
    corners(frame, TRIM, 0.2);
    dado(frame, OPENINGS, [GREEN_LIGHT, TRIM]);
    boardedFloor(frame, 0, PLANKS);
    boardedFloor(frame, STOREY, PLANKS);
    room(frame);
    roof(frame);
    outside(frame);
    yard(frame);
  },
  cover: [
    coverModel('venues/boathouse-hedge', 1.15),
    coverModel('venues/boathouse-logs', 1.05),
    coverModel('venues/boathouse-trailer', 1.5),
  ],
};

function room(frame: HouseFrame): void {
  modelAtWall(frame, 'venues/boathouse-rack', 'right', -1.3, 0, { inside: true });
  frame.model('venues/boathouse-tickets', 2.05, 0, 1.45, { turn: Math.PI });
  modelAtWall(frame, 'venues/boathouse-gear', 'left', -2.1, 0, { inside: true });
  frame.model('venues/boathouse-canoe', -0.9, STOREY - SLAB - 0.55, 0.6, { turn: Math.PI / 2 });
  frame.model('props/crate', 1.35, 0, -2.65, { turn: 0.08 });
  frame.model('props/barrel', -2.8, 0, 0.9);
  for (const [across, along] of [
    [0.9, -0.9],
    [-2.3, -1],
  ] as const)
    frame.model('venues/hanging-lamp', across, STOREY - SLAB - 0.5, along, { collide: false });
  frame.lamp(0.4, STOREY - SLAB, 0);
}

/** The gable covers the front half of the terrace. */
const GABLE = 1.7;

function roof(frame: HouseFrame): void {
  frame.model('venues/boathouse-gable', 0, STOREY, GABLE);
  frame.model('venues/boathouse-hedge', 0.4, STOREY, -0.3);
  modelAtWall(frame, 'venues/boathouse-hedge', 'left', -1.3, STOREY, { inside: true });
  modelAtWall(frame, 'props/bench', 'back', -0.4, STOREY, { inside: true });
  modelAtWall(frame, 'props/bench', 'right', 1.2, STOREY, { inside: true });
  frame.lamp(0, STOREY + 2.6, GABLE);
}

function outside(frame: HouseFrame): void {
  gateLeaves(frame);
  for (const side of ['front', 'left', 'back'] as const)
    for (const u of [-2.2, 0, 2.2]) modelAtWall(frame, 'venues/boathouse-flowers', side, u, STOREY + 0.62);
  modelAtWall(frame, 'venues/boathouse-flowers', 'front', 1.9, 0.6);
  modelAtWall(frame, 'venues/boathouse-gear', 'back', 2, 0);
  modelAtWall(frame, 'venues/wall-lantern', 'front', 0.45, 1.75, { collide: false });
  modelAtWall(frame, 'venues/wall-lantern', 'back', -2, 1.75, { collide: false });
}

/** Both leaves of the gate stand open. */
function gateLeaves({ box, solid }: HouseFrame): void {
  const [width, height, thickness] = [1.25, GATE.head - 0.1, 0.07];
  const middle = HALF + 0.1 + width / 2;
  for (const side of [-1, 1]) {
    const across = GATE.at + side * (GATE.width / 2 + 0.05);
    box(across, 0.05, middle, thickness, height, width, GREEN);
    for (const base of [0.12, height / 2, height - 0.16])
      box(across, base, middle, thickness + 0.05, 0.14, width - 0.02, TRIM);
    for (const end of [-1, 1])
      box(across, 0.12, middle + end * (width / 2 - 0.08), thickness + 0.05, height - 0.12, 0.14, TRIM);
    solid(across, 0, middle, thickness, height, width);
  }
}

/** Around the house, where no trees grow. */
function yard({ kit, yaw, at }: HouseFrame): void {
  const put = (id: ModelId, across: number, along: number, turn = 0) => {
    const { x, z } = at(across, along);
    kit.place(id, x, z, yaw + turn);
  };
  put('venues/boathouse-playhouse', -5.7, 3.3, -Math.PI / 2);
  put('venues/boathouse-trailer', 2.8, 6.6, 0.12);
  put('venues/boathouse-logs', -5.6, -4.4, Math.PI / 2);
  put('venues/boathouse-hedge', 2.2, -5.8);
}
