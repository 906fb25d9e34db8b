/*
 * Builds an awning from flat panels: sloping stripes, a hem hanging from their front edge, and an
 * iron rod at either end. Positions are worked out along and out from the wall, then turned into
 * world coordinates for the kit.
 */
import { HALF, IRON } from '../../openBuilding/dimensions.ts';
import type { HouseFrame } from '../../openBuilding/houseFrame.ts';
import { type WallSide, wallSide } from './wallSides.ts';

interface AwningSize {
  readonly width: number;
  /** Where it meets the wall. */
  readonly top?: number;
  /**
   * How far the cloth falls between the wall and its front edge.
   */
  readonly drop?: number;
  readonly reach?: number;
}

const HEM = 0.2;
const STRIPE = 0.4;

/** Striped cloth over a door or window; people walk under it. */
export function awning(
  { kit, yaw, ground, at }: HouseFrame,
  side: WallSide,
  u: number,
  { width, top = 2.92, drop = 0.42, reach = 1.15 }: AwningSize,
  colors: readonly [number, number],
): void {
  const { turn, place } = wallSide(side);
  // The lowest bit makes the count odd, so both outer stripes get the first colour. A width of 2.6
  // gives 7 stripes.
  const stripes = Math.round(width / STRIPE) | 1;
  const length = Math.hypot(drop, reach);
  // Measured from upright, since a panel without tilt stands vertically.
  const slope = Math.atan2(reach, drop);
  /** Both faces of a piece of cloth. */
  const cloth = (
    along: number,
    out: number,
    y: number,
    sx: number,
    sy: number,
    pitch: number,
    color: number,
  ) => {
    const point = at(...place(along, HALF + out));
    // The second panel is turned by half a circle with the opposite tilt, so both lie in one plane
    // and face opposite ways.
    for (const [face, rx] of [
      [0, -pitch],
      [Math.PI, pitch],
    ] as const)
      kit.shape('panel', { ...point, y: ground + y, sx, sy, yaw: yaw + turn + face, rx, color });
  };
  for (let n = 0; n < stripes; n++) {
    const along = u + ((n + 0.5) / stripes - 0.5) * width;
    const color = colors[n % 2 === 0 ? 0 : 1];
    cloth(along, reach / 2, top - drop / 2, width / stripes, length, slope, color);
    // With the defaults it hangs from 2.5 down to 2.3.
    cloth(along, reach, top - drop - HEM / 2, width / stripes, HEM, 0, color);
  }
  for (const end of [-1, 1]) {
    const point = at(...place(u + end * (width / 2 - 0.03), HALF + reach / 2));
    kit.box(point.x, ground + top - drop - 0.02, point.z, 0.04, 0.04, reach, {
      yaw: yaw + turn,
      color: IRON,
    });
  }
}
