/*
 * Furnishes a pavilion whose front, back and left walls are almost entirely open, with an arcade
 * model set into each of them. The right side has no opening and carries the band. Floor finishes
 * come first, then arcades, room, terrace and the space behind the landing. Colours are fixed, so
 * the house's accent has no effect.
 */
import type { BuildingStyle } from '../openBuilding/buildingStyle.ts';
import { HALF, SLAB, STAIRS, STOREY, TRIM } from '../openBuilding/dimensions.ts';
import type { HouseFrame } from '../openBuilding/houseFrame.ts';
import type { Opening } from '../openBuilding/walls.ts';
import { modelAtWall } from './shared/atWall.ts';
import { coverModel } from './shared/coverModel.ts';
import { boardedFloor } from './shared/floorFinish.ts';
import { corners, plinth } from './shared/wallTrim.ts';

const STONE = 0xb9b0a0;
const CREAM = 0xece2cc;
const TERRACOTTA = 0xc98468;
const SAND = 0xd9c196;
/** Radii in metres, and colours. */
const MOSAIC = [
  [3.1, TERRACOTTA],
  [2.85, CREAM],
  [2.1, SAND],
  [1.95, CREAM],
  [0.9, TERRACOTTA],
  [0.75, SAND],
] as const;
const DECK = [0xc9b18c, 0xbfa681, 0xd2bb97, 0xc4ab86] as const;

/** Open from corner to corner; an arcade stands in it. */
const OPEN_SIDE: readonly Opening[] = [{ at: 0, width: 6, sill: 0, head: 2.6 }];
const OPENINGS = { front: OPEN_SIDE, back: OPEN_SIDE, left: OPEN_SIDE };
/** From the outer surface of the wall to the inner edge of its flowers. */
const ARCADE_INSET = 0.33;

/** A bandstand with a dome, between flowers and lights. */
export const PAVILION: BuildingStyle = {
  openings: OPENINGS,
  models: [
    'venues/wall-lantern',
    'venues/pavilion-arcade',
    'venues/pavilion-band',
    'venues/pavilion-bench',
    'venues/pavilion-dome',
    'venues/pavilion-flowerbed',
    'venues/pavilion-lights',
    'venues/pavilion-parasol',
    'venues/pavilion-statue',
  ],
  furnish(frame) {
    plinth(frame, OPENINGS, STONE);
    corners(frame, TRIM);
    mosaic(frame);
    boardedFloor(frame, STOREY, DECK);
    // The negative gap pushes each arcade into its opening: its back ends 0.33 inside the wall's
    // outer face instead of touching it.
    for (const side of ['front', 'back', 'left'] as const)
      modelAtWall(frame, 'venues/pavilion-arcade', side, 0, 0, { gap: -ARCADE_INSET });
    room(frame);
    terrace(frame);
    rear(frame);
  },
  cover: [
    coverModel('venues/pavilion-flowerbed', 1.4),
    coverModel('venues/pavilion-statue', 0.7),
    coverModel('venues/pavilion-bench', 1),
    coverModel('venues/pavilion-parasol', 0.8),
  ],
};

/** Round slabs on the floor, each a little above the larger one below it. */
function mosaic({ kit, at, ground }: HouseFrame): void {
  // The radii must run from large to small, because later discs lie higher. The first is at 0.015
  // and the sixth at 0.035; what stays visible of the first is a ring from 2.85 to 3.1. The 4 mm
  // steps keep the surfaces from sharing a plane.
  MOSAIC.forEach(([radius, color], n) => {
    const y = ground + 0.015 + n * 0.004;
    kit.shape('disc', { ...at(0, 0), y, sx: radius, sy: 0.04, sz: radius, color });
  });
}

function room(frame: HouseFrame): void {
  modelAtWall(frame, 'venues/pavilion-band', 'right', 0, 0, { inside: true });
  // The two benches mirror each other: equal distances along, and 0.35 radians, about 20 degrees,
  // to either side of a quarter turn.
  frame.model('venues/pavilion-bench', -1.5, 0, 1.75, { turn: Math.PI / 2 + 0.35 });
  frame.model('venues/pavilion-bench', -1.5, 0, -1.75, { turn: Math.PI / 2 - 0.35 });
  for (const along of [-1.2, 1.2])
    frame.model('venues/pavilion-lights', 0, STOREY - SLAB - 0.5, along, { collide: false });
  frame.lamp(0, STOREY - SLAB, 0);
}

/** Behind the stairs' landing. */
function rear(frame: HouseFrame): void {
  // Lies beyond the house's corner, halfway across the stairs, and follows STAIRS.width if that
  // changes.
  const middle = HALF + STAIRS.width / 2;
  modelAtWall(frame, 'venues/pavilion-bench', 'back', middle, 0, { gap: 0.05 });
  modelAtWall(frame, 'venues/wall-lantern', 'back', middle, 1.75, { collide: false });
}

function terrace(frame: HouseFrame): void {
  frame.model('venues/pavilion-dome', 0, STOREY, 0);
  frame.model('venues/pavilion-flowerbed', 0, STOREY, 0);
  frame.model('venues/pavilion-bench', 0, STOREY, 0.7);
  frame.lamp(0, STOREY + 2.6, 0);
}
