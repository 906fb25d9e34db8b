// Where something comes to stand that is put onto a surface.
import { isWithin } from '#core/checks.ts';
import { isTriple } from './objectCheck.ts';

const FARTHEST_SNAP = 100;
/** What is placed keeps this much air to its surface, so that the two never flicker (metres). */
const GAP = 0.01;

/**
 * The step in metres that placements snap to; 0 places freely. `mode` is the person's setting: "auto" for what the
 * asset recommends, or metres. `bypass` is set while they hold the key for free placement.
 */
export function placementSnap(
  mode: string | number = 'auto',
  { recommended = 0.1, bypass = false }: { recommended?: number; bypass?: boolean } = {},
): number {
  const isEmpty = typeof mode === 'string' && mode.trim() === '';
  const step = mode === 'auto' ? recommended : Number(mode);
  if (isEmpty || !isWithin(step, 0, FARTHEST_SNAP)) {
    throw new Error('Placement snap must be Auto or 0–100 meters');
  }
  return bypass ? 0 : step;
}

/** The centre of a box that rests on the surface at `point`, moved along the surface to the nearest step. */
export function surfacePlacement(
  point: readonly number[],
  normal: readonly number[],
  size: readonly number[],
  yaw = 0,
  step = 0,
): [x: number, y: number, z: number] {
  if (
    !isTriple(point) ||
    !isTriple(normal) ||
    !isTriple(size) ||
    size.some((extent) => extent <= 0) ||
    !Number.isFinite(yaw) ||
    !isWithin(step, 0, FARTHEST_SNAP)
  ) {
    throw new Error('Invalid surface placement');
  }
  const length = Math.hypot(...normal);
  if (length < 1e-8) throw new Error('Placement needs a surface normal');
  const [nx, ny, nz] = normal.map((part) => part / length) as typeof normal;
  const [width, height, depth] = size;
  const cos = Math.cos(yaw);
  const sin = Math.sin(yaw);
  const reach =
    (Math.abs(nx * cos - nz * sin) * width + Math.abs(ny) * height + Math.abs(nx * sin + nz * cos) * depth) /
    2;
  const away = reach + GAP;
  const free: [number, number, number] = [point[0] + nx * away, point[1] + ny * away, point[2] + nz * away];
  if (step === 0) return free;

  // Two coordinates snap; the one that the surface faces most makes up for them, so that slopes hold too.
  const parts = [Math.abs(nx), Math.abs(ny), Math.abs(nz)];
  const facing = parts.indexOf(Math.max(...parts));
  const snapped = free.map((value, axis) => (axis === facing ? value : Math.round(value / step) * step));
  const across = [nx, ny, nz];
  const off = snapped.reduce(
    (sum, value, axis) => sum + (value - (free[axis] ?? 0)) * (across[axis] ?? 0),
    0,
  );
  snapped[facing] = (snapped[facing] ?? 0) - off / (across[facing] ?? 1);
  return snapped.map(tidy) as [number, number, number];
}

/** Without the traces of binary fractions, which would stand in saved maps. */
export const tidy = (value: number): number => (Math.abs(value) < 1e-10 ? 0 : Number(value.toFixed(10)));
