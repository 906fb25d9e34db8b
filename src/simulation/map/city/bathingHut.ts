import type { MapObject } from '#content/documents/mapDocument.ts';
import type { Kit } from '../kit.ts';
import type { BathingHut } from '../mapDefinition.ts';
import { localToWorld } from './localToWorld.ts';

const WHITE = 0xf1ece0;
const WOOD = 0x8f6a42;
const ROOF = 0x4a5560;

/** Outer dimensions, eaves height and ridge height, in metres. */
const WIDTH = 2.2;
const DEPTH = 2.4;
const EAVES = 2.3;
const RIDGE = 3.15;
const WALL = 0.08;
const BOARD = 0.2;
/** Corner posts cover the ends of the boards. */
const POST = 0.12;
const DOORWAY = { width: 1, height: 2.05 };

/** A striped changing cabin. Returns the definition of its front door, which is not static geometry. */
export function bathingHut(kit: Kit, { x, z, yaw = 0, color }: BathingHut, id: string): MapObject {
  const g = kit.ground(x, z);
  const at = localToWorld(x, z, yaw);
  kit.claim(x, z, DEPTH, DEPTH);
  /** A box in local coordinates, with y relative to the ground. */
  const box = (across: number, y: number, along: number, w: number, h: number, d: number, paint: number) => {
    const point = at(across, along);
    kit.box(point.x, g + y, point.z, w, h, d, { yaw, color: paint });
  };
  const solid = (across: number, along: number, w: number, d: number, low: number, top: number) => {
    const point = at(across, along);
    kit.solid(point.x, point.z, w, d, yaw, g + low, g + top, 'wood');
  };
  /** Boards along a wall, alternating between white and the hut's colour. */
  const boards = (
    from: number,
    to: number,
    isPainted: (n: number) => boolean,
    put: (middle: number, paint: number) => void,
  ) => {
    const count = Math.round((to - from) / BOARD);
    for (let n = 0; n < count; n++) put(from + (n + 0.5) * BOARD, isPainted(n) ? color : WHITE);
  };

  const side = (WIDTH - WALL) / 2;
  const front = (DEPTH - WALL) / 2;
  const isOdd = (n: number) => n % 2 === 1;
  const isEven = (n: number) => n % 2 === 0;
  for (const across of [-side, side]) {
    boards(-DEPTH / 2, DEPTH / 2, isOdd, (along, paint) =>
      box(across, EAVES / 2, along, WALL, EAVES, BOARD, paint),
    );
    solid(across, 0, WALL, DEPTH, 0, EAVES);
  }
  boards(-WIDTH / 2, WIDTH / 2, isEven, (across, paint) =>
    box(across, EAVES / 2, -front, BOARD, EAVES, WALL, paint),
  );
  solid(0, -front, WIDTH, WALL, 0, EAVES);
  const jamb = (WIDTH - DOORWAY.width) / 2;
  for (const sign of [-1, 1]) {
    const middle = sign * (DOORWAY.width + jamb) * 0.5;
    boards(middle - jamb / 2, middle + jamb / 2, isEven, (across, paint) =>
      box(across, EAVES / 2, front, BOARD, EAVES, WALL, paint),
    );
    solid(middle, front, jamb, WALL, 0, EAVES);
    box(
      sign * (DOORWAY.width / 2 + 0.0375),
      DOORWAY.height / 2,
      front + 0.02,
      0.085,
      DOORWAY.height,
      WALL,
      WHITE,
    );
  }
  for (const across of [-side, side])
    for (const along of [-front, front]) box(across, EAVES / 2, along, POST, EAVES, POST, WHITE);
  const lintel = EAVES - DOORWAY.height;
  box(0, EAVES - lintel / 2, front + 0.02, DOORWAY.width + 0.16, lintel, WALL, WHITE);
  roof(kit, x, g, z, yaw);
  solid(0, 0, WIDTH, DEPTH, DOORWAY.height, RIDGE);

  // The floor is thin enough that characters at ground height don't visibly sink in.
  box(0, 0.015, 0.31, WIDTH - 0.1, 0.03, DEPTH + 0.58, WOOD);
  box(0, 0.45, 0.28 - front, WIDTH - 0.2, 0.06, 0.45, WOOD);
  solid(0, 0.28 - front, WIDTH - 0.2, 0.45, 0, 0.48);
  box(0.5, 1.45, 0.06 - front, 0.3, 0.6, 0.05, color);
  kit.claim(x, z, 1.8, 1.8);

  const door = at(0, front);
  return {
    id,
    type: 'door',
    label: 'bathing hut',
    position: [door.x, g + DOORWAY.height / 2 + 0.02, door.z],
    size: [DOORWAY.width - 0.02, DOORWAY.height - 0.04, 0.05],
    yaw,
    color,
  };
}

/** A gable roof with overhanging slopes and a knob on the ridge. */
function roof(kit: Kit, x: number, g: number, z: number, yaw: number): void {
  const rise = RIDGE - EAVES;
  kit.shape('roof', {
    x,
    y: g + EAVES + rise / 2,
    z,
    sx: WIDTH,
    sy: rise,
    sz: DEPTH - 0.02,
    yaw,
    color: WHITE,
  });
  const slope = Math.atan2(rise, WIDTH / 2);
  const length = Math.hypot(rise, WIDTH / 2) + 0.2;
  const at = localToWorld(x, z, yaw);
  for (const sign of [-1, 1]) {
    const out = (length / 2) * Math.cos(slope);
    const point = at(sign * out, 0);
    const y = g + RIDGE + 0.03 - (length / 2) * Math.sin(slope);
    kit.box(point.x, y, point.z, length, 0.06, DEPTH + 0.3, { yaw, rz: -sign * slope, color: ROOF });
  }
  const front = at(0, DEPTH / 2);
  kit.shape('ball', {
    x: front.x,
    y: g + RIDGE + 0.14,
    z: front.z,
    sx: 0.08,
    sy: 0.12,
    sz: 0.08,
    color: WHITE,
  });
}
