// Plinths, corners and dados for the plain walls of the open houses.
import type { Openings } from '../../openBuilding/buildingStyle.ts';
import { HALF, SLAB, STOREY } from '../../openBuilding/dimensions.ts';
import type { HouseFrame } from '../../openBuilding/houseFrame.ts';
import { INNER, type WallSide, wallSide } from './wallSides.ts';

/** By how much trim reaches into a doorway, to cover the wall's own edge. */
const LAP = 0.005;

/** The stretches of a wall between its doorways, up to `end` on both sides. */
function stretches(openings: Openings, side: WallSide, end: number): readonly (readonly [number, number])[] {
  const doors = side === 'right' ? [] : openings[side].filter(({ sill }) => sill === 0);
  const starts = [-end, ...doors.map(({ at, width }) => at + width / 2 - LAP)];
  return starts.map((from, n) => {
    const next = doors[n];
    return [from, next ? next.at - next.width / 2 + LAP : end];
  });
}

/** Along the foot of the outer walls, except behind the stairs. */
export function plinth(frame: HouseFrame, openings: Openings, color: number, height = 0.4): void {
  const reach = 0.06;
  for (const side of ['front', 'back', 'left'] as const) {
    const { place, size } = wallSide(side);
    for (const [from, to] of stretches(openings, side, HALF + reach)) {
      const [across, along] = place((from + to) / 2, HALF);
      const [w, d] = size(to - from, 2 * reach);
      frame.box(across, -frame.depth, along, w, height + frame.depth, d, color);
    }
  }
}

/** Pilasters around the outer corners, up to the terrace. */
export function corners({ box }: HouseFrame, color: number, width = 0.28): void {
  const middle = HALF - width / 2 + 0.04;
  for (const [a, b] of [
    [-1, 1],
    [1, 1],
    [-1, -1],
  ] as const)
    box(a * middle, 0, b * middle, width, STOREY - SLAB, width, color);
}

/** A band of another colour along the foot of the inner walls, with a rail on top: lower than window sills. */
export function dado(
  { kit, yaw, ground, at, box }: HouseFrame,
  openings: Openings,
  [band, rail]: readonly [band: number, rail: number],
  height = 0.88,
): void {
  for (const side of ['front', 'back', 'left', 'right'] as const) {
    const { turn, place, size } = wallSide(side);
    for (const [from, to] of stretches(openings, side, INNER)) {
      const [middle, length] = [(from + to) / 2, to - from];
      kit.shape('panel', {
        ...at(...place(middle, INNER - 0.015)),
        y: ground + height / 2,
        sx: length,
        sy: height,
        yaw: yaw + turn + Math.PI,
        color: band,
      });
      const [across, along] = place(middle, INNER);
      const [w, d] = size(length, 0.07);
      box(across, height - 0.05, along, w, 0.06, d, rail);
    }
  }
}
