import type { Kit } from '../kit.ts';
import { localToWorld } from './localToWorld.ts';

/** The terrain may cover a front door by so many metres before the building gets a plinth. */
const COVERED = 0.3;
/** How far the plinth's stone shows above the height at which people stand on it. */
const SURFACE = 0.03;
/** Steps in front of the plinth. Together they stay within the building's setback from the street. */
const STEPS = { rise: 0.25, run: 0.25, max: 4 };
const STONE = 0x9a958b;

/** Places a building. Where the terrain slopes so much that it would bury the front door, a plinth raises the building. */
export function placeBuilding(kit: Kit, id: string, x: number, z: number, yaw: number): void {
  const { w, d } = kit.size(id);
  const at = localToWorld(x, z, yaw);
  const heights = (along: number) =>
    [-w / 2, 0, w / 2].map((across) => {
      const point = at(across, along);
      return kit.ground(point.x, point.z);
    });
  const front = heights(d / 2);
  const lowest = Math.min(...front, ...heights(-d / 2));
  if ((front[1] ?? 0) - lowest < COVERED) {
    kit.place(id, x, z, yaw);
    return;
  }

  const top = Math.max(...front);
  kit.place(id, x, z, yaw, { y: top });
  const foot = lowest - 0.2;
  const slab = (along: number, depth: number, surface: number) => {
    const middle = at(0, along);
    const height = surface + SURFACE - foot;
    // A little beyond the building's doorstep, which would flicker in the same plane.
    kit.box(middle.x, foot + height / 2, middle.z, w + 0.02, height, depth + 0.02, { yaw, color: STONE });
    kit.authoredSolid(middle.x, middle.z, w, depth, yaw, foot, surface, true);
  };
  slab(0, d, top);
  // They emerge where the street falls below the plinth.
  const steps = Math.min(STEPS.max, Math.floor((top - Math.min(...front)) / STEPS.rise));
  for (let n = 1; n <= steps; n++) {
    const depth = n * STEPS.run;
    slab((d + depth) / 2, depth, top - n * STEPS.rise);
  }
}
