// Doors, their bare leaves and gates go into the doorways of the building kit's walls.
import { solidBoxes } from '#content/documents/creatorProps.ts';
import { assetFile } from '#content/packages/assetTable.ts';
import { isWithin } from '#core/checks.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { hasDoorway } from '#game/sandbox/tools/pieceSpots.ts';
import type { Box } from '#game/sandbox/workflow/transformPreview.ts';
import { Ray, Vector3 } from '#scene/three.ts';
import type { MapWorkshop, PlacedObject } from '../mapWorkshop.ts';
import type { SurfaceHit } from '../picking/aim.ts';
import { rayBox } from '../picking/rayShapes.ts';

/** What is being placed. Only an object that is moved has an id. */
export type PlacedBox = Pick<Box, 'size' | 'yaw'> & { readonly id?: string };

const UP = new Vector3(0, 1, 0);
/** Metres. */
const MAX_DOOR_THICKNESS = 0.2;
/** Metres from a wall to a point on the floor beside it that is still aimed at its doorway. */
const REACH = 0.3;
/** Metres. The foot of a wall covers the side of the floor below. */
const FOOT_HEIGHT = 0.21;
/** The sine of the angle by which a door may be turned out of its wall. */
const MAX_TURN = 0.1;

/** Whether it fills a doorway of the building kit, which is 1.12 m wide and 2.22 m high. */
export const isDoorSized = ([width, height, depth]: Vector3Tuple): boolean =>
  isWithin(width, 0.8, 1.12) && isWithin(height, 1, 2.22) && depth <= MAX_DOOR_THICKNESS;

const isWallWithDoorway = ({ type, asset = '', size }: PlacedObject): boolean =>
  type === 'prop' &&
  assetFile(asset)?.creator?.piece === true &&
  hasDoorway(size, solidBoxes({ asset, size }));

/** The centre of a door in the doorway that is aimed at or looked through. Undefined if there is none, or it has a door. */
export function inDoorway(
  { document, stage: { camera } }: MapWorkshop,
  { point }: SurfaceHit,
  { id, size, yaw }: PlacedBox,
): Vector3Tuple | undefined {
  if (!isDoorSized(size)) return undefined;
  const { objects } = document.data;
  const range = camera.position.distanceTo(point);
  const sight = new Ray(camera.position, point.clone().sub(camera.position).normalize());
  /** Along the line of sight; 0 if the wall itself is aimed at. */
  const distanceTo = (object: PlacedObject): number => {
    const [width, height, depth] = object.size;
    const { x, y, z } = point
      .clone()
      .sub(new Vector3(...object.position))
      .applyAxisAngle(UP, -object.yaw);
    const isAimedAt =
      Math.abs(x) < width / 2 &&
      Math.abs(z) < depth / 2 + REACH &&
      isWithin(y + height / 2, -FOOT_HEIGHT, height - 0.01);
    return isAimedAt ? 0 : (rayBox(sight, object)?.distance ?? Infinity);
  };
  const [nearest] = objects
    .filter((object) => Math.abs(Math.sin(yaw - object.yaw)) < MAX_TURN)
    .map((wall) => ({ wall, distance: distanceTo(wall) }))
    .filter(({ wall, distance }) => distance < range && isWallWithDoorway(wall))
    .sort((a, b) => a.distance - b.distance);
  if (!nearest) return undefined;
  const { wall } = nearest;
  const [x, y, z] = wall.position;
  const spot = new Vector3(x, y + (size[1] - wall.size[1]) / 2, z);
  const isTaken = objects.some(
    (other) =>
      other.id !== id && isDoorSized(other.size) && spot.distanceTo(new Vector3(...other.position)) < 0.5,
  );
  return isTaken ? undefined : spot.toArray();
}
