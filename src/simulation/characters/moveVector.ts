import type { V } from '#core/vector.ts';
import type { CharacterInput } from './characterInput.ts';

/** Below this squared length of the walking direction somebody stands still. */
export const STANDS_STILL = 0.0001;

/** Writes the walking direction that the input asks for at a yaw: at most one long, nothing where it makes no sense. */
export function moveVector({ moveX, moveY }: CharacterInput, yaw: number, out: V): V {
  const sin = Math.sin(yaw);
  const cos = Math.cos(yaw);
  out.set(cos * moveX - sin * moveY, 0, -sin * moveX - cos * moveY);
  const length = Math.sqrt(out.x * out.x + out.z * out.z);
  if (!Number.isFinite(length)) return out.set(0, 0, 0);
  return length > 1 ? out.divideScalar(length) : out;
}
