// Interpolation between two snapshots. Without the later value, the earlier one holds.
import { lerp, wrapAngle } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import type { StateFields } from '#session/replication/packets.ts';

export type Numbers = readonly number[];

/** The part of a record that places an entity. */
export interface ReplicatedPose {
  readonly position: Numbers;
  readonly rotation: Numbers;
}

/** Only world objects have a `state` that places them. */
export const poseOf = ({ transform, state }: StateFields): ReplicatedPose | undefined =>
  (transform ?? state) as ReplicatedPose | undefined;

/** Far beyond any map or speed. Near 2^53, loops over grid cells would never end. */
const MAX_MAGNITUDE = 1e6;

const isSane = (value: number): boolean => Math.abs(value) <= MAX_MAGNITUDE;

const later = new Quaternion();

/** Returns 0 for what is no number, or an absurd one. */
export function blendNumber(a: number, b: number | null | undefined, t: number): number {
  const value = lerp(Number(a), b ?? a, t);
  return isSane(value) ? value : 0;
}

/** Along the shorter arc; the result isn't wrapped. */
export const blendAngle = (a: number, b: number | null | undefined, t: number): number =>
  blendNumber(a, a + wrapAngle((b ?? a) - a), t);

/** Leaves `out` as it is if the result isn't a sane position or velocity. */
export function blendVector(out: V, a: Numbers, b: Numbers | undefined, t: number): V {
  const x = lerp(Number(a[0]), Number((b ?? a)[0]), t);
  const y = lerp(Number(a[1]), Number((b ?? a)[1]), t);
  const z = lerp(Number(a[2]), Number((b ?? a)[2]), t);
  return isSane(x) && isSane(y) && isSane(z) ? out.set(x, y, z) : out;
}

/** A number from the server; 0 for what is none, or an absurd one. */
export const saneNumber = (value = 0): number => blendNumber(value, undefined, 0);

/** Copies a position or velocity from the server to `out`, unless it is absurd. */
export const saneVector = (numbers: Numbers = [], out = new V()): V =>
  blendVector(out, numbers, undefined, 0);

function blendRotation(out: Quaternion, a: Numbers, b: Numbers | undefined, t: number): Quaternion {
  out.fromArray(a);
  if (b) out.slerp(later.fromArray(b), t);
  // Rounding on the wire changes the length.
  return out.normalize();
}

export function blendPose(
  out: { readonly position: V; readonly quaternion: Quaternion },
  a: ReplicatedPose | undefined,
  b: ReplicatedPose | undefined,
  t: number,
): void {
  if (!a) return;
  blendVector(out.position, a.position, b?.position, t);
  blendRotation(out.quaternion, a.rotation, b?.rotation, t);
}
