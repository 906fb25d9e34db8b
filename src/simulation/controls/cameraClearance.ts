// Keeps a camera out of the geometry around it.
import { CHARACTER } from '#content/stock/character.ts';
import { V } from '#core/vector.ts';
import type { CameraContext } from './cameraController.ts';

/** Minimum metres from a wall, so that the near plane doesn't clip through it. */
export const SIDE_CLEARANCE = 0.12;

/** The height of the floor below a point. `groundHeight` alone includes what is a step higher, such as the next storey. */
export const floorBelow = ({ groundHeight }: CameraContext, { x, y, z }: V): number =>
  groundHeight(x, z, y - CHARACTER.stepUp);

/** Raises a camera to `clearance` metres above the floor. Returns whether it moved. */
export function keepAboveFloor(context: CameraContext, position: V, clearance: number): boolean {
  const lowest = floorBelow(context, position) + clearance;
  if (position.y >= lowest) return false;
  position.y = lowest;
  return true;
}

/** Pushes a camera away from walls parallel to the view, which a ray along the view misses. */
export function avoidSideWalls(context: CameraContext, position: V, yaw: number): void {
  for (const side of [-1, 1]) {
    const away = new V(Math.cos(yaw) * side, 0, -Math.sin(yaw) * side);
    const wall = context.ray(position.toArray(), away.toArray(), SIDE_CLEARANCE);
    if (wall) position.addScaledVector(away, wall.distance - SIDE_CLEARANCE);
  }
}
