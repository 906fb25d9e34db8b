import type { Kit } from '../kit.ts';

const STONE = 0xb9b2a4;
const RIM = 0xd0c9ba;
const WATER = 0x4f8fa8;
const SPRAY = 0xd8ecf0;

const JETS = 8;
const DROPS = 7;

/** A round basin with a bowl on a column, and jets that meet below it. */
export function fountain(kit: Kit, x: number, z: number, r = 4.5): void {
  const g = kit.ground(x, z);
  const disc = (radius: number, height: number, y: number, color: number) =>
    kit.shape('disc', { x, y: g + y, z, sx: radius, sy: height, sz: radius, color });
  disc(r, 0.8, 0.4, STONE);
  disc(r - 0.4, 0.05, 0.82, WATER);
  kit.shape('cyl', { x, y: g + 1.6, z, sx: 0.6, sy: 1.6, sz: 0.6, color: STONE });
  disc(1.6, 0.2, 2.45, STONE);
  kit.circle(x, z, r, g + 0.85, 'stone');
  kit.circle(x, z, 0.7, g + 2.6, 'stone');
  kit.claim(x, z, r + 1, r + 1);

  disc(1.4, 0.02, 2.56, WATER);
  kit.shape('cone', { x, y: g + 2.95, z, sx: 0.22, sy: 0.8, sz: 0.22, color: SPRAY });
  rim(kit, x, g + 0.86, z, r - 0.2);
  for (let jet = 0; jet < JETS; jet++) {
    const angle = ((jet + 0.5) / JETS) * 2 * Math.PI;
    for (let drop = 0; drop < DROPS; drop++) {
      const progress = drop / (DROPS - 1);
      const out = r - 0.9 - progress * (r - 2.2);
      const size = 0.05 + 0.05 * progress;
      kit.shape('ico', {
        x: x + Math.sin(angle) * out,
        y: g + 0.85 + 3.6 * progress * (1 - progress),
        z: z + Math.cos(angle) * out,
        sx: size,
        sy: size * 1.6,
        sz: size,
        color: SPRAY,
      });
    }
  }
}

/** Stones around the water, one for each side of the basin. */
function rim(kit: Kit, x: number, y: number, z: number, r: number): void {
  const stones = 16;
  const length = 2 * (r + 0.2) * Math.tan(Math.PI / stones);
  for (let stone = 0; stone < stones; stone++) {
    const yaw = ((stone + 0.5) / stones) * 2 * Math.PI;
    kit.box(x + Math.sin(yaw) * r, y, z + Math.cos(yaw) * r, length, 0.12, 0.45, { yaw, color: RIM });
  }
}
