import type { Kit } from '../kit.ts';

const STONE = 0xb9b2a4;
const RIM = 0xd0c9ba;
const WATER = 0x4f8fa8;
const SPRAY = 0xf2fafb;

/** Streams towards the column, and from the bowl outwards. */
const JETS = { basin: 8, bowl: 6 };
/** Pieces of a stream; towards its end, they leave gaps. */
const PIECES = 9;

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
  rim(kit, x, g + 0.86, z, r - 0.2);
  for (let n = 0; n < JETS.basin; n++) {
    const yaw = ((n + 0.5) / JETS.basin) * 2 * Math.PI;
    const nozzle = { x: x - Math.sin(yaw) * (r - 0.9), y: g + 0.85, z: z - Math.cos(yaw) * (r - 0.9) };
    jet(kit, nozzle, yaw, { reach: r - 2.2, height: 1 });
  }
  for (let n = 0; n < JETS.bowl; n++)
    jet(kit, { x, y: g + 2.57, z }, (n / JETS.bowl) * 2 * Math.PI, { reach: 0.95, height: 0.8 });
}

/** A thin stream of water that rises in an arc and breaks into drops; `reach` and `height` are in metres. */
function jet(
  kit: Kit,
  { x, y, z }: { x: number; y: number; z: number },
  yaw: number,
  { reach, height }: { reach: number; height: number },
): void {
  const rise = (part: number) => 4 * height * part * (1 - part);
  for (let piece = 0; piece < PIECES; piece++) {
    const [from, to] = [piece / PIECES, (piece + 1) / PIECES];
    const [run, climb] = [(to - from) * reach, rise(to) - rise(from)];
    const out = ((from + to) / 2) * reach;
    const width = 0.04 - 0.015 * from;
    const length = Math.hypot(run, climb) * (1.05 - 0.6 * from * from);
    kit.box(
      x + Math.sin(yaw) * out,
      y + (rise(from) + rise(to)) / 2,
      z + Math.cos(yaw) * out,
      width,
      width,
      length,
      {
        yaw,
        rx: -Math.atan2(climb, run),
        color: SPRAY,
      },
    );
  }
  const splash = { x: x + Math.sin(yaw) * reach, y: y + 0.01, z: z + Math.cos(yaw) * reach };
  kit.shape('cyl6', { ...splash, sx: 0.13, sy: 0.03, sz: 0.13, color: SPRAY });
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
