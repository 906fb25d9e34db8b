import type { Kit } from '../kit.ts';

/**
 * From the end of the wall inland. In metres: across to the city and along to the sea, radius and top above the sea.
 * Neighbours overlap, so that nobody gets caught between them.
 */
const ROCKS = [
  [0.2, 13.5, 3.4, 6.9],
  [2, 9.5, 3, 5],
  [-2.2, 10, 3, 5.4],
  [2.2, 5, 2.8, 4.2],
  [-2.4, 5.4, 2.8, 3.8],
  [1.8, 1, 2.3, 3.4],
  [4, 2.6, 1.2, 1.1],
  [1.4, -2, 1.5, 2.9],
  [3, -0.9, 0.9, 1.9],
] as const;
const COLORS = [0x8d877b, 0x7d786e, 0x99927f];

/** Rocks on which a wall ends in the sea, at the shore point (x, z); `inward` is the x direction to the city, 1 or −1. */
export function headland(kit: Kit, x: number, z: number, inward: number): void {
  ROCKS.forEach(([across, along, r, top], n) => {
    const at = { x: x + across * inward, z: z + along };
    const foot = kit.ground(at.x, at.z) - 0.5;
    const height = top - foot;
    const color = COLORS[n % COLORS.length];
    kit.shape('ico', { ...at, y: foot + height / 2, sx: r, sy: height / 1.7, sz: r, yaw: n * 2.4, color });
    kit.circle(at.x, at.z, r * 0.85, top, 'stone');
  });
}
