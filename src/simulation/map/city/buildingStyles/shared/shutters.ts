import { HALF } from '../../openBuilding/dimensions.ts';
import type { HouseFrame } from '../../openBuilding/houseFrame.ts';
import type { Opening } from '../../openBuilding/walls.ts';
import { type WallSide, wallSide } from './wallSides.ts';

const THICKNESS = 0.06;

/** Open shutters on both sides of a window. */
export function shutters(
  { box }: HouseFrame,
  side: WallSide,
  { at, width, sill, head }: Opening,
  [board, rail]: readonly [board: number, rail: number],
  leaf = 0.5,
): void {
  const { place, size } = wallSide(side);
  const height = head - sill - 0.1;
  for (const end of [-1, 1]) {
    const u = at + end * (width / 2 + 0.14 + leaf / 2);
    const part = (out: number, base: number, length: number, h: number, color: number) => {
      const [across, along] = place(u, HALF + out);
      const [w, d] = size(length, THICKNESS);
      box(across, base, along, w, h, d, color);
    };
    part(THICKNESS / 2, sill + 0.04, leaf, height, board);
    for (const base of [sill + 0.18, head - 0.34]) part(THICKNESS, base, leaf - 0.08, 0.1, rail);
  }
}
