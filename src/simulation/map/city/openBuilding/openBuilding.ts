import type { Kit } from '../../kit.ts';
import type { OpenBuilding } from '../../mapDefinition.ts';
import { FLOOR, HALF, IRON, SLAB, STAIRS, STONE, STOREY, TRIM } from './dimensions.ts';
import { type HouseFrame, houseFrame } from './houseFrame.ts';
import { stairs } from './stairs.ts';
import { CANOPY, canopy, parapet } from './terrace.ts';
import { houseSide, type Opening, wallWith } from './walls.ts';

const WOOD = 0x8a5a2b;

/** Posts on the terrace, at its parapets. */
const LOOKOUTS = [
  [-2.5, 2.5],
  [2.5, 2.5],
  [-2.5, -2.5],
] as const;

const door = (at: number, width: number): Opening => ({ at, width, sill: 0, head: 2.3 });
const window = (at: number, width: number): Opening => ({ at, width, sill: 1, head: 2.3 });
/** Doorways are centred on navigation cells, which lie between whole metres. */
const FRONT = [window(-2, 1.5), door(0.5, 1.8), window(2.4, 1.1)];
const BACK = [door(-1.5, 1.6), window(1.5, 1.8)];
const LEFT = [window(-1.5, 1.6), window(1.5, 1.6)];

/** A house with an open ground floor and outside stairs to a roof terrace, all of which people can fight from. */
export function openBuilding(kit: Kit, building: OpenBuilding): void {
  const { x, z, wall, accent } = building;
  const frame = houseFrame(kit, building);
  kit.claim(x, z, HALF + STAIRS.width + 1, HALF + STAIRS.width + 1);
  wallWith(FRONT, houseSide(frame, wall, 'front'));
  wallWith(BACK, houseSide(frame, wall, 'back'));
  wallWith(LEFT, houseSide(frame, wall, 'left'));
  wallWith([], houseSide(frame, wall, 'right'));
  floors(frame);
  stairs(frame, accent);
  parapet(frame, wall);
  canopy(frame);
  awning(frame, accent);
  crates(frame);
  lamps(frame);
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

/** Cover inside, away from the doorways. */
function crates({ box, solid }: HouseFrame): void {
  for (const [a, b, size] of [
    [-2.5, -0.2, 0.9],
    [2.4, -0.6, 1.1],
  ] as const) {
    box(a, 0, b, size, size, size, WOOD);
    box(a, size * 0.42, b, size + 0.05, size * 0.16, size + 0.05, IRON);
    solid(a, 0, b, size, size, size);
  }
}

/** Lit like the street lamps: one under the ceiling, one under the canopy. */
function lamps({ kit, ground, at, box }: HouseFrame): void {
  for (const [ceiling, b] of [
    [STOREY - SLAB, 0],
    [STOREY + CANOPY.height, (CANOPY.from + CANOPY.to) / 2],
  ] as const) {
    box(0, ceiling - 0.04, b, 0.5, 0.05, 0.5, TRIM);
    const lamp = at(0, b);
    kit.lamps.push({ x: lamp.x, y: ground + ceiling, z: lamp.z, indoors: true });
  }
}

/** A striped awning over the front door. */
function awning({ kit, yaw, ground, at }: HouseFrame, accent: number): void {
  const [stripes, width] = [6, 2.6];
  const point = (n: number) => at(0.5 + ((n + 0.5) / stripes - 0.5) * width, HALF + 0.5);
  for (let n = 0; n < stripes; n++) {
    const { x: stripeX, z: stripeZ } = point(n);
    kit.box(stripeX, ground + 2.5, stripeZ, width / stripes, 0.05, 1.1, {
      yaw,
      rx: 0.35,
      color: n % 2 ? TRIM : accent,
    });
  }
}
