// What stands on the roof terrace.
import { HALF, LANDING_END, PARAPET, STAIRS, STOREY, TRIM } from './dimensions.ts';
import type { HouseFrame } from './houseFrame.ts';
import { type HouseSide, houseSide } from './walls.ts';

const ROOF = 0x4a5560;
/**
 * Headroom above the terrace, the height of the pitched part, and the rear and front edges along
 * the house, in metres.
 */
export const CANOPY = { height: 2.5, rise: 1.1, from: -3.4, to: 0.4 };

/** Breast-high, so that people fire over it and crouch behind it; open where the stairs arrive. */
export function parapet(frame: HouseFrame, color: number): void {
  const coping = 0.08;
  // The solid includes the coping, so it ends 1.13 m above the terrace. The trim is 0.07 m longer
  // at each end, as much as it overhangs the surfaces.
  const put = ({ wall, trim }: HouseSide, from: number, to: number) => {
    wall((from + to) / 2, STOREY, to - from, PARAPET, coping);
    trim((from + to) / 2, STOREY + PARAPET, to - from + 0.14, coping);
  };
  const outer = HALF + STAIRS.width;
  const landing = houseSide(frame, color, 'right', { surface: outer });
  const right = houseSide(frame, color, 'right');
  put(houseSide(frame, color, 'front'), -HALF, HALF);
  put(houseSide(frame, color, 'left'), -HALF, HALF);
  // This side runs on behind the landing to 5.5; without `end`, its inner surface would stop at
  // 3.3.
  put(houseSide(frame, color, 'back', { end: outer }), -HALF, outer);
  // Starting at -1.75, it leaves the way from the landing to the terrace open. The jambs close the
  // cut ends.
  put(right, LANDING_END, HALF);
  right.jamb(LANDING_END, -1, STOREY, PARAPET);
  put(landing, -HALF, LANDING_END);
  landing.jamb(LANDING_END, 1, STOREY, PARAPET);
}

/** A pitched roof over the rear half of the terrace. */
export function canopy({ kit, yaw, ground, at, box, solid }: HouseFrame): void {
  const { height, rise, from, to } = CANOPY;
  const [middle, depth] = [(from + to) / 2, to - from];
  for (const a of [-3.2, 3.2]) {
    box(a, STOREY, to - 0.2, 0.16, height, 0.16, TRIM);
    solid(a, STOREY, to - 0.2, 0.16, height, 0.16);
    // The rear posts start on top of the parapet's wall, so they are only 1.45 m high.
    box(a, STOREY + PARAPET, from + 0.1, 0.16, height - PARAPET, 0.16, TRIM);
    solid(a, STOREY + PARAPET, from + 0.1, 0.16, height - PARAPET, 0.16);
  }
  const point = at(0, middle);
  const width = 2 * HALF + 0.5;
  box(0, STOREY + height, middle, width, 0.14, depth + 0.4, TRIM);
  kit.shape('roof', {
    x: point.x,
    y: ground + STOREY + height + 0.14 + rise / 2,
    z: point.z,
    sx: width + 0.3,
    sy: rise,
    sz: depth + 0.7,
    yaw,
    color: ROOF,
  });
  // A single box approximates the pitched roof up to half its rise: 0.14 + 0.55 = 0.69 m.
  solid(0, STOREY + height, middle, width, 0.14 + rise / 2, depth + 0.4);
}
