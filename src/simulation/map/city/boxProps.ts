import type { Kit } from '../kit.ts';
import { localToWorld } from './localToWorld.ts';

const WOOD = 0x8a5a2b;
const IRON = 0x3d3f44;
const WHITE = 0xe8e4da;
const RED = 0xc8553d;
const ASPHALT = 0x3d4045;
const MARKING = 0xd9d4c4;
/** As many as the disc has. */
const RING_SIDES = 16;
const GLASS = 0x2f4858;
const CONCRETE = 0x8c8a84;
const COPING = 0xa5a298;

const WALL_SECTION_METRES = 24;

/** A bench facing along its yaw, with a sitting spot in front. */
export function bench(kit: Kit, x: number, z: number, yaw: number): void {
  const g = kit.ground(x, z);
  const at = localToWorld(x, z, yaw);
  const back = at(0, -0.22);
  kit.box(x, g + 0.45, z, 1.8, 0.08, 0.5, { yaw, color: WOOD });
  kit.box(back.x, g + 0.75, back.z, 1.8, 0.5, 0.06, { yaw, color: WOOD });
  for (const across of [-0.75, 0.75]) {
    const leg = at(across, 0);
    kit.box(leg.x, g + 0.22, leg.z, 0.08, 0.44, 0.45, { yaw, color: IRON });
  }
  kit.solid(x, z, 1.8, 0.5, yaw, g, g + 0.8, 'wood');
  kit.claim(x, z, 1, 1);
  kit.benches.push({ ...at(0, 0.75), y: g, heading: yaw });
}

export function lounger(kit: Kit, x: number, z: number, yaw: number, color: number): void {
  const g = kit.ground(x, z);
  const rest = localToWorld(x, z, yaw)(0, 0.75);
  kit.box(x, g + 0.3, z, 0.7, 0.08, 1.4, { yaw, color });
  kit.box(rest.x, g + 0.55, rest.z, 0.7, 0.08, 0.6, { yaw, rx: -0.6, color });
  for (const along of [-0.5, 0.5]) {
    const leg = localToWorld(x, z, yaw)(0, along);
    kit.box(leg.x, g + 0.13, leg.z, 0.6, 0.26, 0.06, { yaw, color: WHITE });
  }
  kit.claim(x, z, 0.6, 1.1);
}

export function lifeguardTower(kit: Kit, x: number, z: number, yaw: number): void {
  const g = kit.ground(x, z);
  for (const dx of [-0.9, 0.9]) {
    for (const dz of [-0.9, 0.9]) {
      kit.box(x + dx, g + 1.2, z + dz, 0.15, 2.4, 0.15, { color: WHITE });
      kit.circle(x + dx, z + dz, 0.15, g + 2.4, 'wood');
    }
  }
  kit.box(x, g + 2.5, z, 2.2, 0.2, 2.2, { color: WHITE });
  kit.box(x, g + 3.4, z, 2, 1.6, 2, { yaw, color: RED, solid: true, effect: 'wood' });
  kit.shape('roof', { x, y: g + 4.5, z, sx: 2.6, sy: 0.7, sz: 2.6, yaw, color: WHITE });
  kit.claim(x, z, 1.6, 1.6);

  // The lookout window and the ladder.
  const at = localToWorld(x, z, yaw);
  const lookout = at(0, 1.01);
  kit.box(lookout.x, g + 3.6, lookout.z, 1.3, 0.7, 0.04, { yaw, color: GLASS });
  for (let rung = 0; rung < 7; rung++) {
    const { x: rungX, z: rungZ } = at(0, -1.9 + rung * 0.12);
    kit.box(rungX, g + 0.3 + rung * 0.35, rungZ, 0.6, 0.06, 0.1, { yaw, color: WHITE });
  }
  for (const side of [-0.3, 0.3]) {
    const rail = at(side, -1.54);
    kit.box(rail.x, g + 1.35, rail.z, 0.06, 2.7, 0.1, { yaw, rx: Math.atan2(0.12, 0.35), color: WHITE });
  }
}

/** A wall along a segment, sunk deep enough that slopes leave no gap under it. */
export function wall(
  kit: Kit,
  x0: number,
  z0: number,
  x1: number,
  z1: number,
  { height = 12, thick = 1, color = CONCRETE }: { height?: number; thick?: number; color?: number } = {},
): void {
  const x = (x0 + x1) / 2;
  const z = (z0 + z1) / 2;
  const base = Math.min(kit.ground(x0, z0), kit.ground(x, z), kit.ground(x1, z1)) - 2;
  const yaw = Math.atan2(x1 - x0, z1 - z0);
  const length = Math.hypot(x1 - x0, z1 - z0);
  const at = localToWorld(x, z, yaw);
  // Split into sections: one long solid would be a broad-phase candidate all over the map.
  const sections = Math.max(1, Math.round(length / WALL_SECTION_METRES));
  const part = length / sections;
  const y = base + height / 2;
  for (let section = 0; section < sections; section++) {
    const middle = at(0, (section + 0.5) * part - length / 2);
    kit.box(middle.x, y, middle.z, thick, height, part, { yaw, color, solid: true, effect: 'stone' });
    // Piers and a coping break up the long face.
    kit.box(middle.x, base + height + 0.15, middle.z, thick + 0.5, 0.3, part, { yaw, color: COPING });
    for (const along of [0, 0.5]) {
      const pier = at(0, (section + along) * part - length / 2);
      kit.box(pier.x, y, pier.z, thick + 0.6, height, 1.2, { yaw, color });
    }
  }
}

/** A painted pad that claims enough ground for a helicopter. */
export function helipad(kit: Kit, x: number, z: number, r = 8): void {
  const g = kit.ground(x, z);
  // People stand on the ground below the pad, so a thick one would hide their shoes.
  kit.shape('disc', { x, y: g - 0.01, z, sx: r, sy: 0.06, sz: r, color: ASPHALT });
  // All paint is 2 cm above the asphalt, and none on top of another: seen from a helicopter, thinner layers flicker.
  const paint = (dx: number, dz: number, w: number, d: number, yaw = 0) =>
    kit.box(x + dx, g + 0.03, z + dz, w, 0.02, d, { yaw, color: MARKING });
  const ring = r - 0.8;
  for (let side = 0; side < RING_SIDES; side++) {
    const yaw = ((side + 0.5) / RING_SIDES) * 2 * Math.PI;
    paint(
      Math.sin(yaw) * ring,
      Math.cos(yaw) * ring,
      2 * (ring + 0.3) * Math.tan(Math.PI / RING_SIDES),
      0.6,
      yaw,
    );
  }
  paint(-1.4, 0, 0.6, 4);
  paint(1.4, 0, 0.6, 4);
  paint(0, 0, 2.2, 0.6);
  kit.claim(x, z, r + 2, r + 2);
}
