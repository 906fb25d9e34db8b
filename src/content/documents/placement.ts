// Placement of objects on surfaces, with grid snapping.
import { isVector3Tuple, isWithin } from '#core/checks.ts';
import { type MutableVector3Tuple, perAxis, type Vector3Tuple } from '#core/vector.ts';

const MAX_SNAP_STEP = 100;
/** Metres between a placed object and its surface, to prevent z-fighting. */
export const SURFACE_GAP = 0.01;

/**
 * The snap step in metres; 0 disables snapping. `mode` is the user's setting: "auto" for the asset's recommendation, or
 * metres. `bypass` is set while the free placement key is held.
 */
export function placementSnap(
  mode: string | number = 'auto',
  { recommended = 0.1, bypass = false }: { recommended?: number; bypass?: boolean } = {},
): number {
  const isEmpty = typeof mode === 'string' && mode.trim() === '';
  const step = mode === 'auto' ? recommended : Number(mode);
  if (isEmpty || !isWithin(step, 0, MAX_SNAP_STEP)) {
    throw new Error('Placement snap must be Auto or 0–100 meters');
  }
  return bypass ? 0 : step;
}

/** From a box's centre to its outermost point along a unit direction, in metres. */
export function halfExtent(
  [width, height, depth]: Vector3Tuple,
  yaw: number,
  [x, y, z]: Vector3Tuple,
): number {
  const cos = Math.cos(yaw);
  const sin = Math.sin(yaw);
  return (
    (Math.abs(x * cos - z * sin) * width + Math.abs(y) * height + Math.abs(x * sin + z * cos) * depth) / 2
  );
}

/** The centre of a box resting on the surface at `point`, snapped along the surface to the nearest step. */
export function surfacePlacement(
  point: readonly number[],
  normal: readonly number[],
  size: readonly number[],
  yaw = 0,
  step = 0,
): Vector3Tuple {
  if (
    !isVector3Tuple(point) ||
    !isVector3Tuple(normal) ||
    !isVector3Tuple(size) ||
    size.some((extent) => extent <= 0) ||
    !Number.isFinite(yaw) ||
    !isWithin(step, 0, MAX_SNAP_STEP)
  ) {
    throw new Error('Invalid surface placement');
  }
  const length = Math.hypot(...normal);
  if (length < 1e-8) throw new Error('Placement needs a surface normal');
  const across = perAxis((axis) => normal[axis] / length);
  const away = halfExtent(size, yaw, across) + SURFACE_GAP;
  const free: Vector3Tuple = perAxis((axis) => point[axis] + across[axis] * away);
  if (step === 0) return free;

  // Snap two coordinates, then correct the normal's dominant axis so that the box stays on a sloped surface.
  const parts = across.map(Math.abs);
  const facing = parts.indexOf(Math.max(...parts));
  const snapped = free.map((value, axis) => (axis === facing ? value : Math.round(value / step) * step));
  const off = snapped.reduce(
    (sum, value, axis) => sum + (value - (free[axis] ?? 0)) * (across[axis] ?? 0),
    0,
  );
  snapped[facing] = (snapped[facing] ?? 0) - off / (across[facing] ?? 1);
  return snapped.map(roundFloatNoise) as MutableVector3Tuple;
}

/** Rounds off floating-point noise, which would otherwise end up in saved maps. */
export const roundFloatNoise = (value: number): number =>
  Math.abs(value) < 1e-10 ? 0 : Number(value.toFixed(10));
