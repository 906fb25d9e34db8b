import { wrapAngle, yawFromDir } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { Camera } from '#scene/three.ts';

const ahead = new V();

/** Radians that the view would have to turn to face the point; negative to the left. */
export function bearingTo({ x, z }: { readonly x: number; readonly z: number }, camera: Camera): number {
  camera.getWorldDirection(ahead);
  const toPoint = yawFromDir(x - camera.position.x, z - camera.position.z);
  return wrapAngle(yawFromDir(ahead.x, ahead.z) - toPoint);
}
