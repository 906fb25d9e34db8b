import type { Kit } from '../kit.ts';
import type { Side } from '../mapRecord.ts';
import type { Area } from './cityLayout.ts';
import { pick, type RandomSource } from './pick.ts';

/** A scattered prop, with its world-space extents along x and z. */
interface ScatteredProp {
  id: string;
  x: number;
  z: number;
  yaw: number;
  w: number;
  d: number;
}

const MAX_ATTEMPTS = 12;

/** Places up to `count` props on free ground by rejection sampling; a prop that fails every attempt is skipped. */
export function scatter(
  kit: Kit,
  rng: RandomSource,
  area: Area,
  set: readonly string[],
  count: number,
  { margin = 0.5, yaw: fixedYaw }: { margin?: number; yaw?: number } = {},
): ScatteredProp[] {
  const placed: ScatteredProp[] = [];
  for (let n = 0; n < count; n++) {
    for (let attempt = 0; attempt < MAX_ATTEMPTS; attempt++) {
      const id = pick(set, rng);
      const x = area.x0 + rng() * (area.x1 - area.x0);
      const z = area.z0 + rng() * (area.z1 - area.z0);
      const yaw = fixedYaw ?? (Math.floor(rng() * 4) * Math.PI) / 2;
      const size = kit.size(id);
      const rotated = Math.abs(Math.sin(yaw)) > 0.5;
      const w = rotated ? size.d : size.w;
      const d = rotated ? size.w : size.d;
      const isOutside =
        x - w / 2 < area.x0 || x + w / 2 > area.x1 || z - d / 2 < area.z0 || z + d / 2 > area.z1;
      if (isOutside || !kit.isFree(x, z, w / 2 + margin, d / 2 + margin)) continue;
      kit.place(id, x, z, yaw);
      placed.push({ id, x, z, yaw, w, d });
      break;
    }
  }
  return placed;
}

/** The area shrunk uniformly, or by a distance per side. */
export function inset(area: Area, m: number | Partial<Record<Side, number>>): Area {
  const { n = 0, e = 0, s = 0, w = 0 } = typeof m === 'number' ? { n: m, e: m, s: m, w: m } : m;
  return { x0: area.x0 + w, x1: area.x1 - e, z0: area.z0 + n, z1: area.z1 - s };
}

/** Repeats a thin model end to end along a line, scaled to fill it. */
export function fenceLine(kit: Kit, id: string, x0: number, z0: number, x1: number, z1: number): void {
  const { w, d } = kit.size(id);
  const piece = Math.max(w, d);
  const dx = x1 - x0;
  const dz = z1 - z0;
  const length = Math.hypot(dx, dz);
  const n = Math.max(1, Math.round(length / piece));
  const yaw = d > w ? Math.atan2(dx, dz) : Math.atan2(-dz, dx);
  for (let k = 0; k < n; k++) {
    const share = (k + 0.5) / n;
    kit.place(id, x0 + dx * share, z0 + dz * share, yaw, { scale: length / (n * piece) });
  }
}
