import type { Kit } from '../kit.ts';
import type { Side } from '../mapRecord.ts';
import type { Area } from './cityLayout.ts';
import { pick, type RandomSource } from './pick.ts';
import { placeBuilding } from './placeBuilding.ts';

/** For each side of an area, its outward normal and the yaw that makes a model face that way. */
export const SIDES = {
  n: { nx: 0, nz: -1, yaw: Math.PI },
  s: { nx: 0, nz: 1, yaw: 0 },
  e: { nx: 1, nz: 0, yaw: Math.PI / 2 },
  w: { nx: -1, nz: 0, yaw: -Math.PI / 2 },
} as const satisfies Record<Side, { nx: number; nz: number; yaw: number }>;

interface FrontageOptions {
  /** The models to choose from. */
  set: readonly string[];
  /** Where the row starts and ends: metres along the side from its west or north end. */
  from?: number;
  to?: number;
  /** Metres from the area's edge to the fronts. */
  setback?: number;
  /** Maximum building depth and minimum gap, in metres. */
  maxDepth?: number;
  minGap?: number;
}

/** A building of a row. */
export interface FrontageBuilding {
  id: string;
  x: number;
  z: number;
  yaw: number;
  /** Extent along the side and into the area, in metres. */
  w: number;
  d: number;
  /** The point 0.5 m in front of the facade's centre. */
  fx: number;
  fz: number;
}

/** Fills one side of an area with buildings that face the street, and spreads them evenly. */
export function fillFrontage(
  kit: Kit,
  area: Area,
  side: Side,
  rng: RandomSource,
  options: FrontageOptions,
): FrontageBuilding[] {
  const { nx, nz, yaw } = SIDES[side];
  const alongX = nx === 0;
  const start = alongX ? area.x0 : area.z0;
  const whole = alongX ? area.x1 - area.x0 : area.z1 - area.z0;
  const { set, from = 0, to = whole, setback = 1, maxDepth = 14, minGap = 1.5 } = options;
  const length = to - from;
  const candidates = set
    .map((id) => ({ id, ...kit.size(id) }))
    .filter(({ w, d }) => d <= maxDepth && w <= length);

  const chosen: typeof candidates = [];
  let used = 0;
  for (;;) {
    const room = length - used - minGap * (chosen.length + 1);
    const fitting = candidates.filter(({ w }) => w <= room);
    if (fitting.length === 0) break;
    const next = pick(fitting, rng);
    chosen.push(next);
    used += next.w;
  }

  const gap = (length - used) / Math.max(1, chosen.length);
  const edge = { n: area.z0, s: area.z1, w: area.x0, e: area.x1 }[side];
  let at = start + from + gap / 2;
  return chosen.map(({ id, w, d }) => {
    const along = at + w / 2;
    const inside = setback + d / 2;
    const x = alongX ? along : edge - nx * inside;
    const z = alongX ? edge - nz * inside : along;
    at += w + gap;
    placeBuilding(kit, id, x, z, yaw);
    const front = d / 2 + 0.5;
    return { id, x, z, yaw, w, d, fx: x + nx * front, fz: z + nz * front };
  });
}
