// Keeps a camera out of the geometry around it.
import { CHARACTER } from '#content/stock/character.ts';
import { V } from '#core/vector.ts';
import type { CameraContext } from './cameraController.ts';

/** Minimum metres from a wall, so that the near plane doesn't clip through it. */
export const SIDE_CLEARANCE = 0.12;
/** Metres from the centre of a 16:9 picture to its side, for each metre ahead, at the widest field of view. */
const PICTURE_SIDE = 2.1;
const UP = [0, 1, 0] as const;
/** Points of the way that may be in a hill. */
const HILL_POINTS = 4;
/** How often the range is halved in which a hill begins. */
const HILL_HALVINGS = 8;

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

/** How far up a camera can go from a point below a ceiling, at most `height` metres. */
export function roomAbove({ ray }: CameraContext, from: V, height: number): number {
  const ceiling = ray(from.toArray(), UP, height + SIDE_CLEARANCE);
  return ceiling ? Math.max(0, ceiling.distance - SIDE_CLEARANCE) : height;
}

/** Metres to ground that is higher than the way and its start. Rays pass through hills. */
export function distanceToHill(
  context: CameraContext,
  from: V,
  direction: V,
  range: number,
): number | undefined {
  const isInHill = (distance: number): boolean => {
    const point = from.clone().addScaledVector(direction, distance);
    return floorBelow(context, point) > Math.max(point.y, from.y);
  };
  const points = Array.from({ length: HILL_POINTS }, (_, n) => ((n + 1) / HILL_POINTS) * range);
  const first = points.find(isInHill);
  if (first === undefined) return undefined;
  let [free, inside] = [first - range / HILL_POINTS, first];
  for (let n = 0; n < HILL_HALVINGS; n++) {
    const middle = (free + inside) / 2;
    if (isInHill(middle)) inside = middle;
    else free = middle;
  }
  return free;
}

/** Pushes a camera away from the ceilings and walls at the edges of its picture, which a ray along the view misses. */
export function avoidWallsAround(context: CameraContext, position: V, yaw: number): void {
  const [x, z] = [Math.cos(yaw), -Math.sin(yaw)];
  const ahead = new V(z, 0, -x).multiplyScalar(SIDE_CLEARANCE / PICTURE_SIDE);
  for (const away of [new V(-x, 0, -z), new V(x, 0, z), new V(0, 1, 0)]) {
    const edge = away.clone().multiplyScalar(SIDE_CLEARANCE).add(ahead);
    const range = edge.length();
    const wall = context.ray(position.toArray(), edge.toArray(), range);
    if (wall) position.addScaledVector(away, (wall.distance / range - 1) * SIDE_CLEARANCE);
  }
}
