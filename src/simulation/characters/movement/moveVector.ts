import type { V } from '#core/vector.ts';
import type { CharacterInput } from '../../controls/characterInput.ts';

/** A move vector with a smaller squared length counts as standing still. */
export const MIN_MOVE_LENGTH_SQ = 0.0001;

/** Writes the input's move direction at a yaw, clamped to unit length. Non-finite input gives zero. */
export function moveVector({ moveX, moveY }: CharacterInput, yaw: number, out: V): V {
  const sin = Math.sin(yaw);
  const cos = Math.cos(yaw);
  out.set(cos * moveX - sin * moveY, 0, -sin * moveX - cos * moveY);
  const length = Math.sqrt(out.x * out.x + out.z * out.z);
  if (!Number.isFinite(length)) return out.set(0, 0, 0);
  return length > 1 ? out.divideScalar(length) : out;
}
