import type { Kit } from '../../kit.ts';
import type { OpenBuilding } from '../../mapDefinition.ts';
import type { BuildingStyle } from './buildingStyle.ts';
import { FLOOR, HALF, SLAB, STAIRS, STONE, STOREY, TRIM } from './dimensions.ts';
import { type HouseFrame, houseFrame } from './houseFrame.ts';
import { stairs } from './stairs.ts';
import { parapet } from './terrace.ts';
import { houseSide, wallWith } from './walls.ts';

/** Posts on the terrace, at its parapets. */
const LOOKOUTS = [
  [-2.5, 2.5],
  [2.5, 2.5],
  [-2.5, -2.5],
] as const;

/** A house with an open ground floor and outside stairs to a roof terrace, all of which people can fight from. */
export function openBuilding(kit: Kit, building: OpenBuilding, { openings, furnish }: BuildingStyle): void {
  const { x, z, wall } = building;
  const frame = houseFrame(kit, building);
  kit.claim(x, z, HALF + STAIRS.width + 1, HALF + STAIRS.width + 1);
  for (const side of ['front', 'back', 'left'] as const)
    wallWith(openings[side], houseSide(frame, wall, side));
  wallWith([], houseSide(frame, wall, 'right'));
  floors(frame);
  stairs(frame, building);
  parapet(frame, wall);
  furnish(frame, building);
  for (const [a, b] of LOOKOUTS) {
    const post = frame.at(a, b);
    kit.anchor('lookout', { x: post.x, y: frame.ground + STOREY, z: post.z });
  }
}

/** A thin floor on the ground, and the terrace with a string course around it. */
function floors({ depth, box, floor }: HouseFrame): void {
  box(0, -depth - 0.1, 0, 2 * HALF + 0.1, depth + 0.13, 2 * HALF + 0.1, STONE);
  if (depth > 0.05) floor(0, 0, 0, 2 * HALF, 2 * HALF, depth + 0.1);
  box(0, STOREY - SLAB, 0, 2 * HALF + 0.2, SLAB, 2 * HALF + 0.2, TRIM);
  box(0, STOREY - 0.01, 0, 2 * HALF - 0.2, 0.03, 2 * HALF - 0.2, FLOOR);
  floor(0, STOREY, 0, 2 * HALF, 2 * HALF, SLAB);
}
