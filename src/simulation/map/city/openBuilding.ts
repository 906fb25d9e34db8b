import type { Kit } from '../kit.ts';
import type { OpenBuilding } from '../mapDefinition.ts';
import { localToWorld } from './localToWorld.ts';

const TRIM = 0xf1ece0;
const STONE = 0xa39c8e;
const FLOOR = 0xb9ad97;
const IRON = 0x3d4247;
const ROOF = 0x4a5560;
const WOOD = 0x8a5a2b;

/** In metres. Walls stand on the outline; the stairs run along the right-hand one, as seen from the front. */
const HALF = 3.5;
const WALL = 0.25;
const STOREY = 3;
const SLAB = 0.25;
const PARAPET = 1.05;
/** By how much pieces of a wall overlap each other and the slab: light shines through where they only touch. */
const LAP = 0.05;
/** Two steps a metre, with a navigation node on every other one. */
const STAIRS = { width: 2, steps: 10, run: 0.5, from: 3.25 };
const CANOPY = { height: 2.5, rise: 1.1, from: -3.4, to: 0.4 };

/** Posts on the terrace, at its parapets. */
const LOOKOUTS = [
  [-2.5, 2.5],
  [2.5, 2.5],
  [-2.5, -2.5],
] as const;

interface Opening {
  /** Its middle and its width along the wall. */
  readonly at: number;
  readonly width: number;
  /** 0 for a doorway. */
  readonly sill: number;
  readonly head: number;
}

const door = (at: number, width: number): Opening => ({ at, width, sill: 0, head: 2.3 });
const window = (at: number, width: number): Opening => ({ at, width, sill: 1, head: 2.3 });
/** Doorways are centred on navigation cells, which lie between whole metres. */
const FRONT = [window(-2, 1.5), door(0.5, 1.8), window(2.4, 1.1)];
const BACK = [door(-1.5, 1.6), window(1.5, 1.8)];
const LEFT = [window(-1.5, 1.6), window(1.5, 1.6)];

/** A house with an open ground floor and outside stairs to a roof terrace, all of which people can fight from. */
export function openBuilding(kit: Kit, { x, z, yaw = 0, wall, accent }: OpenBuilding): void {
  const { lo, hi } = kit.groundRange(x, z, 2 * HALF + 4, 2 * HALF);
  const at = localToWorld(x, z, yaw);
  /** A box in local coordinates that stands on `base`, measured from the ground floor. */
  const box = (
    across: number,
    base: number,
    along: number,
    w: number,
    h: number,
    d: number,
    color: number,
  ) => {
    const point = at(across, along);
    kit.box(point.x, hi + base + h / 2, point.z, w, h, d, { yaw, color });
  };
  const solid = (across: number, base: number, along: number, w: number, h: number, d: number) => {
    const point = at(across, along);
    kit.solid(point.x, point.z, w, d, yaw, hi + base, hi + base + h);
  };
  const floor = (across: number, top: number, along: number, w: number, d: number, thickness: number) => {
    const point = at(across, along);
    kit.authoredSolid(point.x, point.z, w, d, yaw, hi + top - thickness, hi + top, true);
  };

  /**
   * One side of the house: `out` is its outward direction along local z (or x, if it runs along z). Its walls are drawn
   * as panels, since a box's faces inside a wall flicker where their edges meet its surface. The outer surface is at
   * `surface`, and the adjoining side's at `end`.
   */
  const side = (out: 1 | -1, runsAlongZ = false, surface = HALF, end = HALF) => {
    const place = (u: number, v: number): readonly [across: number, along: number] =>
      runsAlongZ ? [v, u] : [u, v];
    const middle = out * (surface - WALL / 2);
    /** A panel centred at (u, v) that faces (du, dv). */
    const panel = (u: number, v: number, du: number, dv: number, base: number, length: number, h: number) => {
      const point = at(...place(u, v));
      const turn = Math.atan2(...place(du, dv));
      kit.shape('panel', {
        x: point.x,
        y: hi + base + h / 2,
        z: point.z,
        sx: length,
        sy: h,
        yaw: yaw + turn,
        color: wall,
      });
    };
    return {
      /** Both surfaces of a piece of wall, which is also solid, up to the top of its coping. */
      wall(u: number, base: number, length: number, h: number, coping = 0) {
        panel(u, out * surface, 0, out, base, length, h);
        const from = Math.max(u - length / 2, WALL - HALF - LAP);
        const to = Math.min(u + length / 2, end - WALL + LAP);
        panel((from + to) / 2, out * (surface - WALL), 0, -out, base, to - from, h);
        const [a, b] = place(u, middle);
        solid(a, base, b, ...boxSize(length, h + coping, WALL));
      },
      /** The side of an opening, facing `du`. */
      jamb: (u: number, du: 1 | -1, base: number, h: number) => panel(u, middle, du, 0, base, WALL, h),
      trim(u: number, base: number, length: number, h: number) {
        const [a, b] = place(u, middle);
        box(a, base, b, ...boxSize(length, h, WALL + 0.14), TRIM);
      },
    };
    function boxSize(length: number, h: number, thickness: number): [w: number, h: number, d: number] {
      return runsAlongZ ? [thickness, h, length] : [length, h, thickness];
    }
  };
  const sides = { front: side(1), back: side(-1), left: side(-1, true), right: side(1, true) };

  const wallWith = (openings: readonly Opening[], { wall, jamb, trim }: ReturnType<typeof side>) => {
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
      trim(middle, head - 0.02, width + 0.24, 0.14);
      if (sill > 0) trim(middle, sill - 0.08, width + 0.16, 0.1);
      from = end;
    }
    wall((from + HALF) / 2, 0, HALF - from, STOREY - SLAB + LAP);
  };

  kit.claim(x, z, HALF + STAIRS.width + 1, HALF + STAIRS.width + 1);
  wallWith(FRONT, sides.front);
  wallWith(BACK, sides.back);
  wallWith(LEFT, sides.left);
  wallWith([], sides.right);

  // The floors: a thin one on the ground, and the terrace with a string course around it.
  box(0, lo - hi - 0.1, 0, 2 * HALF + 0.1, hi - lo + 0.13, 2 * HALF + 0.1, STONE);
  if (hi - lo > 0.05) floor(0, 0, 0, 2 * HALF, 2 * HALF, hi - lo + 0.1);
  box(0, STOREY - SLAB, 0, 2 * HALF + 0.2, SLAB, 2 * HALF + 0.2, TRIM);
  box(0, STOREY - 0.01, 0, 2 * HALF - 0.2, 0.03, 2 * HALF - 0.2, FLOOR);
  floor(0, STOREY, 0, 2 * HALF, 2 * HALF, SLAB);

  stairs();
  parapet();
  canopy();
  awning();
  // Cover inside, away from the doorways.
  for (const [a, b, size] of [
    [-2.5, -0.2, 0.9],
    [2.4, -0.6, 1.1],
  ] as const) {
    box(a, 0, b, size, size, size, WOOD);
    box(a, size * 0.42, b, size + 0.05, size * 0.16, size + 0.05, IRON);
    solid(a, 0, b, size, size, size);
  }
  // Lit like the street lamps: one under the ceiling, one under the canopy.
  for (const [ceiling, b] of [
    [STOREY - SLAB, 0],
    [STOREY + CANOPY.height, (CANOPY.from + CANOPY.to) / 2],
  ] as const) {
    box(0, ceiling - 0.04, b, 0.5, 0.05, 0.5, TRIM);
    const lamp = at(0, b);
    kit.lamps.push({ x: lamp.x, y: hi + ceiling, z: lamp.z, indoors: true });
  }
  for (const [a, b] of LOOKOUTS) {
    const post = at(a, b);
    kit.anchor('lookout', { x: post.x, y: hi + STOREY, z: post.z });
  }

  function stairs(): void {
    const { width, steps, run, from } = STAIRS;
    const middle = HALF + width / 2;
    for (let n = 0; n < steps; n++) {
      const top = ((n + 1) * STOREY) / steps;
      const along = from - (n + 0.5) * run;
      box(middle, lo - hi, along, width, top + hi - lo, run, n % 2 ? STONE : FLOOR);
      floor(middle, top, along, width, run, top + hi - lo);
    }
    const landing = HALF + from - steps * run;
    const along = landing / 2 - HALF;
    box(middle, lo - hi, along, width, STOREY + hi - lo, landing, STONE);
    floor(middle, STOREY, along, width, landing, STOREY + hi - lo);
    // A handrail on the open side.
    const rail = HALF + width - 0.06;
    for (let n = 0; n <= steps; n += 3) {
      box(
        rail,
        (Math.max(n, 1) * STOREY) / steps,
        from - Math.min(n + 0.5, steps) * run,
        0.07,
        0.95,
        0.07,
        IRON,
      );
    }
    const slope = Math.atan2(STOREY, steps * run);
    const point = at(rail, from - (steps * run) / 2);
    kit.box(point.x, hi + STOREY / 2 + 1.05, point.z, 0.08, 0.07, Math.hypot(STOREY, steps * run), {
      yaw,
      rx: slope,
      color: accent,
    });
  }

  /** Breast-high, so that people fire over it and crouch behind it; open where the stairs arrive. */
  function parapet(): void {
    const coping = 0.08;
    const put = ({ wall, trim }: ReturnType<typeof side>, from: number, to: number) => {
      wall((from + to) / 2, STOREY, to - from, PARAPET, coping);
      trim((from + to) / 2, STOREY + PARAPET, to - from + 0.14, coping);
    };
    const landingEnd = STAIRS.from - STAIRS.steps * STAIRS.run;
    const outer = HALF + STAIRS.width;
    const landing = side(1, true, outer);
    put(sides.front, -HALF, HALF);
    put(sides.left, -HALF, HALF);
    put(side(-1, false, HALF, outer), -HALF, outer);
    put(sides.right, landingEnd, HALF);
    sides.right.jamb(landingEnd, -1, STOREY, PARAPET);
    put(landing, -HALF, landingEnd);
    landing.jamb(landingEnd, 1, STOREY, PARAPET);
  }

  /** A pitched roof over the rear half of the terrace. */
  function canopy(): void {
    const { height, rise, from, to } = CANOPY;
    const [middle, depth] = [(from + to) / 2, to - from];
    for (const a of [-3.2, 3.2]) {
      box(a, STOREY, to - 0.2, 0.16, height, 0.16, TRIM);
      solid(a, STOREY, to - 0.2, 0.16, height, 0.16);
      box(a, STOREY + PARAPET, from + 0.1, 0.16, height - PARAPET, 0.16, TRIM);
      solid(a, STOREY + PARAPET, from + 0.1, 0.16, height - PARAPET, 0.16);
    }
    const point = at(0, middle);
    const width = 2 * HALF + 0.5;
    box(0, STOREY + height, middle, width, 0.14, depth + 0.4, TRIM);
    kit.shape('roof', {
      x: point.x,
      y: hi + STOREY + height + 0.14 + rise / 2,
      z: point.z,
      sx: width + 0.3,
      sy: rise,
      sz: depth + 0.7,
      yaw,
      color: ROOF,
    });
    solid(0, STOREY + height, middle, width, 0.14 + rise / 2, depth + 0.4);
  }

  /** A striped awning over the front door. */
  function awning(): void {
    const [stripes, width] = [6, 2.6];
    const point = (n: number) => at(0.5 + ((n + 0.5) / stripes - 0.5) * width, HALF + 0.5);
    for (let n = 0; n < stripes; n++) {
      const { x: stripeX, z: stripeZ } = point(n);
      kit.box(stripeX, hi + 2.5, stripeZ, width / stripes, 0.05, 1.1, {
        yaw,
        rx: 0.35,
        color: n % 2 ? TRIM : accent,
      });
    }
  }
}
