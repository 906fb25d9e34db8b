import { HALF, SLAB, STOREY, TRIM } from './dimensions.ts';
import type { HouseFrame } from './houseFrame.ts';

/** In metres. */
export const WALL = 0.25;
/** By how much pieces of a wall overlap each other and the slab: light shines through where they only touch. */
const LAP = 0.05;
/** By how much trim stands out from both surfaces. */
const TRIM_OVERHANG = 0.07;
/** Lintels stand out further: at noon, a sliver of sunlight would pass between them and the sills. */
const LINTEL_OVERHANG = 0.18;

export interface Opening {
  /** Its middle and its width along the wall. */
  readonly at: number;
  readonly width: number;
  /** 0 for a doorway. */
  readonly sill: number;
  readonly head: number;
}

/** Doorways are centred on navigation cells, which lie between whole metres. */
export const door = (at: number, width: number): Opening => ({ at, width, sill: 0, head: 2.3 });
export const window = (at: number, width: number): Opening => ({ at, width, sill: 1, head: 2.3 });

export type HouseSide = ReturnType<typeof houseSide>;

/** The sides as seen from the front: `out` is the outward direction along local z, or along x if the side runs along z. */
const SIDES = {
  front: { out: 1, runsAlongZ: false },
  back: { out: -1, runsAlongZ: false },
  left: { out: -1, runsAlongZ: true },
  right: { out: 1, runsAlongZ: true },
} as const;

/**
 * One side of the house. Its walls are drawn as panels, since a box's faces inside a wall flicker where their edges meet
 * its surface. The outer surface is at `surface`, and the adjoining side's at `end`.
 */
export function houseSide(
  { kit, yaw, ground, at, box, solid }: HouseFrame,
  color: number,
  side: keyof typeof SIDES,
  { surface = HALF, end = HALF } = {},
) {
  const { out, runsAlongZ } = SIDES[side];
  const place = (u: number, v: number): readonly [across: number, along: number] =>
    runsAlongZ ? [v, u] : [u, v];
  const middle = out * (surface - WALL / 2);
  /** A panel centred at (u, v) that faces (du, dv). */
  const panel = (u: number, v: number, du: number, dv: number, base: number, length: number, h: number) => {
    const point = at(...place(u, v));
    const turn = Math.atan2(...place(du, dv));
    kit.shape('panel', {
      x: point.x,
      y: ground + base + h / 2,
      z: point.z,
      sx: length,
      sy: h,
      yaw: yaw + turn,
      color,
    });
  };
  return {
    /** Both surfaces of a piece of wall, which is also solid, up to the top of its coping. */
    wall(u: number, base: number, length: number, h: number, coping = 0) {
      panel(u, out * surface, 0, out, base, length, h);
      const from = Math.max(u - length / 2, WALL - HALF - LAP);
      const to = Math.min(u + length / 2, end - WALL + LAP);
      panel((from + to) / 2, out * (surface - WALL), 0, -out, base, to - from, h);
      // Unseen, for the shadow: where the inner surface meets a floor or a wall, its own shadow leaves a bright line.
      panel(u, middle, 0, -out, base, length - LAP / 2, h);
      const [a, b] = place(u, middle);
      solid(a, base, b, ...boxSize(length, h + coping, WALL));
    },
    /** The side of an opening, facing `du`. */
    jamb: (u: number, du: 1 | -1, base: number, h: number) => panel(u, middle, du, 0, base, WALL, h),
    trim(u: number, base: number, length: number, h: number, overhang = TRIM_OVERHANG) {
      const [a, b] = place(u, middle);
      box(a, base, b, ...boxSize(length, h, WALL + 2 * overhang), TRIM);
    },
  };
  function boxSize(length: number, h: number, thickness: number): [w: number, h: number, d: number] {
    return runsAlongZ ? [thickness, h, length] : [length, h, thickness];
  }
}

/** Builds the wall of the ground floor. */
export function wallWith(openings: readonly Opening[], { wall, jamb, trim }: HouseSide): void {
  let from = -HALF;
  for (const { at: middle, width, sill, head } of openings) {
    const start = middle - width / 2;
    const end = middle + width / 2;
    wall((from + start) / 2, 0, start - from, STOREY - SLAB + LAP);
    jamb(start, 1, sill, head - sill);
    jamb(end, -1, sill, head - sill);
    if (sill > 0) wall(middle, 0, width + 2 * LAP, sill);
    wall(middle, head, width + 2 * LAP, STOREY - SLAB - head + LAP);
    // A little into the opening, so that they cover the wall's own edges.
    trim(middle, head - 0.02, width + 0.24, 0.14, LINTEL_OVERHANG);
    if (sill > 0) trim(middle, sill - 0.08, width + 0.16, 0.1);
    from = end;
  }
  wall((from + HALF) / 2, 0, HALF - from, STOREY - SLAB + LAP);
}
