import type { Vector3Like } from '#core/vector.ts';
import type { Kit } from '../kit.ts';
import { PLATFORM_THICKNESS } from '../mapRecord.ts';
import { localToWorld } from './localToWorld.ts';

const PLANK = 0x8f6a42;
const SEAM = 0x6f5233;
const POST = 0x4e3a24;
const BOLLARD = 0x3d3f44;

/** A plank deck on posts, `w` wide and `len` long along its yaw, with its surface at `top`. */
export function deck(
  kit: Kit,
  cx: number,
  cz: number,
  w: number,
  len: number,
  yaw: number,
  top: number,
): void {
  const at = localToWorld(cx, cz, yaw);
  const end = len / 2;
  kit.box(cx, top - PLATFORM_THICKNESS / 2, cz, w, PLATFORM_THICKNESS, len, { yaw, color: PLANK });
  for (let along = 0.6 - end; along < end; along += 0.7) {
    const { x, z } = at(0, along);
    kit.box(x, top + 0.005, z, w, 0.01, 0.06, { yaw, color: SEAM });
  }
  kit.platform(cx, cz, w, len, yaw, top);
  // Swimmers and waders climb onto the deck or stop at its side: below it, waves would lift them into the planks.
  kit.solid(cx, cz, w, len, yaw, top - PLATFORM_THICKNESS, top, 'wood').walkable = true;
  const sin = Math.abs(Math.sin(yaw));
  const cos = Math.abs(Math.cos(yaw));
  kit.claim(cx, cz, (sin * len + cos * w) / 2, (cos * len + sin * w) / 2);

  for (let along = 1 - end; along <= end; along += 3) {
    for (const across of [w / 2 - 0.2, 0.2 - w / 2]) {
      const { x, z } = at(across, along);
      const ground = kit.ground(x, z);
      if (ground > top - PLATFORM_THICKNESS) continue;
      // The post ends inside the planks to avoid z-fighting.
      const height = top - 0.1 - ground;
      kit.shape('cyl6', { x, y: ground + height / 2, z, sx: 0.2, sy: height, sz: 0.2, color: POST });
    }
  }
  for (let along = -end; along <= end; along += 2) {
    const { x, z } = at(0, along);
    if (kit.ground(x, z) < 0.2) kit.boatColliders.push({ x, z, r: w / 2 });
  }
}

/**
 * A dock from the shore point (x, z) along the unit direction (dx, dz), with moorings on alternate sides. Returns a
 * point on the deck near its far end.
 */
export function jetty(
  kit: Kit,
  x: number,
  z: number,
  dx: number,
  dz: number,
  { length = 24, width = 3.4, boats = 1 }: { length?: number; width?: number; boats?: number } = {},
): Vector3Like {
  const yaw = Math.atan2(dx, dz);
  const top = kit.ground(x, z) + 0.05;
  // It starts inland, so there is no step up onto it.
  const middle = length / 2 - 3;
  deck(kit, x + dx * middle, z + dz * middle, width, length, yaw, top);
  for (let k = 0; k < boats; k++) {
    const along = length * (0.55 + 0.25 * Math.floor(k / 2));
    const beside = (k % 2 === 0 ? 1 : -1) * (width / 2 + 1.9);
    kit.boatSpots.push({ x: x + dx * along + dz * beside, z: z + dz * along - dx * beside, heading: yaw });
    for (const bollard of [along - 2, along + 2]) {
      const edge = Math.sign(beside) * (width / 2 - 0.25);
      const at = { x: x + dx * bollard + dz * edge, y: top + 0.2, z: z + dz * bollard - dx * edge };
      kit.shape('cyl6', { ...at, sx: 0.12, sy: 0.4, sz: 0.12, color: BOLLARD });
    }
  }
  return { x: x + dx * (length - 4), y: top, z: z + dz * (length - 4) };
}
