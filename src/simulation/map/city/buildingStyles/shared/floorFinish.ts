// Floors worth seeing: drawn just above the plain floor of the room (base 0) or of the terrace (base STOREY).
import type { HouseFrame } from '../../openBuilding/houseFrame.ts';
import { INNER } from './wallSides.ts';

/** The plain floors are 3 cm thick. */
const ABOVE = 0.045;

/** A flat rectangle on the floor, such as a rug. */
export function floorPatch(
  { kit, yaw, ground, at }: HouseFrame,
  base: number,
  [across, along]: readonly [across: number, along: number],
  [w, d]: readonly [w: number, d: number],
  color: number,
  above = ABOVE,
): void {
  kit.shape('panel', {
    ...at(across, along),
    y: ground + base + above,
    sx: w,
    sy: d,
    yaw,
    rx: -Math.PI / 2,
    color,
  });
}

/** Chequered tiles, `count` to a side. */
export function tiledFloor(
  frame: HouseFrame,
  base: number,
  colors: readonly [number, number],
  count = 8,
): void {
  const size = (2 * INNER) / count;
  for (let i = 0; i < count; i++) {
    for (let j = 0; j < count; j++) {
      const place = [(i + 0.5) * size - INNER, (j + 0.5) * size - INNER] as const;
      floorPatch(frame, base, place, [size, size], colors[(i + j) % 2 === 0 ? 0 : 1]);
    }
  }
}

/** Boards from front to back in changing shades, with staggered joints. */
export function boardedFloor(frame: HouseFrame, base: number, colors: readonly number[], count = 13): void {
  const width = (2 * INNER) / count;
  for (let n = 0; n < count; n++) {
    const across = (n + 0.5) * width - INNER;
    const joint = (((n * 5) % 7) / 7 - 0.43) * INNER;
    [
      [-INNER, joint],
      [joint, INNER],
    ].forEach(([from = 0, to = 0], part) => {
      const color = colors[(n * 2 + part * 3) % colors.length] ?? 0;
      floorPatch(frame, base, [across, (from + to) / 2], [width - 0.015, to - from - 0.015], color);
    });
  }
}
