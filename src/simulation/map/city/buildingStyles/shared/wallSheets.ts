import type { Openings } from '../../openBuilding/buildingStyle.ts';
import { HALF, SLAB, STOREY } from '../../openBuilding/dimensions.ts';
import type { HouseFrame } from '../../openBuilding/houseFrame.ts';
import { type WallSide, wallSide } from './wallSides.ts';

/** Enough to cover the edge of the floor, which stands out from the walls. */
const THICKNESS = 0.06;

/** Covers the outer walls of the ground floor, so that a house can be of another colour outside than inside. */
export function wallSheets(frame: HouseFrame, openings: Openings, color: number): void {
  const top = STOREY - SLAB;
  for (const side of ['front', 'back', 'left', 'right'] as const) {
    const sheet = (from: number, to: number, low: number, high: number) =>
      wallSheet(frame, side, [from, to], [low, high], color);
    let from = -HALF - THICKNESS;
    for (const { at, width, sill, head } of side === 'right' ? [] : openings[side]) {
      const [start, end] = [at - width / 2, at + width / 2];
      sheet(from, start, -frame.depth, top);
      if (sill > 0) sheet(start, end, -frame.depth, sill);
      sheet(start, end, head, top);
      from = end;
    }
    sheet(from, HALF + THICKNESS, -frame.depth, top);
  }
}

function wallSheet(
  { box }: HouseFrame,
  side: WallSide,
  [from, to]: readonly [number, number],
  [low, high]: readonly [number, number],
  color: number,
): void {
  const { place, size } = wallSide(side);
  const [across, along] = place((from + to) / 2, HALF + THICKNESS / 2);
  const [w, d] = size(to - from, THICKNESS);
  box(across, low, along, w, high - low, d, color);
}
