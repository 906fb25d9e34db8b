// Interpolation between two snapshots. Without the later value, the earlier one holds.
import { lerp, wrapAngle } from '#core/math.ts';
import type { V } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';

export type Numbers = readonly number[];

/** The part of a record that places an entity. */
export interface Placement {
  readonly position: Numbers;
  readonly rotation: Numbers;
}

const later = new Quaternion();

export const blendNumber = (a: number, b: number | null | undefined, t: number): number => lerp(a, b ?? a, t);

/** Along the shorter arc; the result isn't wrapped. */
export const blendAngle = (a: number, b: number | null | undefined, t: number): number =>
  a + wrapAngle((b ?? a) - a) * t;

/** Leaves `out` as it is if the result isn't finite. */
export function blendVector(out: V, a: Numbers, b: Numbers | undefined, t: number): V {
  const x = blendNumber(Number(a[0]), b?.[0], t);
  const y = blendNumber(Number(a[1]), b?.[1], t);
  const z = blendNumber(Number(a[2]), b?.[2], t);
  return Number.isFinite(x + y + z) ? out.set(x, y, z) : out;
}

export function blendRotation(out: Quaternion, a: Numbers, b: Numbers | undefined, t: number): Quaternion {
  out.fromArray(a);
  if (b) out.slerp(later.fromArray(b), t);
  // Rounding on the wire changes the length.
  return out.normalize();
}

export function blendPlacement(
  out: { readonly position: V; readonly quaternion: Quaternion },
  a: Placement | undefined,
  b: Placement | undefined,
  t: number,
): void {
  if (!a) return;
  blendVector(out.position, a.position, b?.position, t);
  blendRotation(out.quaternion, a.rotation, b?.rotation, t);
}
