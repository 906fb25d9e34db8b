// A vehicle's hit boxes against bullets and walking characters. Both tests run very often, so they reject far points
// before transforming anything.
import type { VehicleSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import { CHARACTER } from '#content/stock/character.ts';
import type { HitBox } from '#content/stock/vehicleTypes.ts';
import type { Bounds } from '#core/bounds.ts';
import { OrientedRect } from '#core/orientedRect.ts';
import { V, type Vector3Like } from '#core/vector.ts';
import { Box3, Euler, Matrix4 } from '#scene/three.ts';
import { rayBox } from '../../rays/enterShape.ts';
import { toHullSpace } from './hullModel.ts';
import type { VehicleState } from './vehicleState.ts';

/** Metres from the origin within which a point is tested. */
const HIT_REACH = { horizontal: 16, vertical: 10 };
const PUSH_REACH = { horizontal: 9, above: 3 };
/** Metres above what is below it from which a vehicle no longer blocks characters. */
const MAX_PUSH_CLEARANCE = 2.5;
/** In m/s. A faster vehicle passes the people in its way; a slower one pushes them along. */
const PASSING_SPEED = 3;
/** Metres around a box in which it is in the way. A jump that got in between the sides of chassis and cab would shake there. */
const BOX_MARGIN = 0.15;

const local = new V();
const up = new V();
const tilt = new Euler();
const turn = new Matrix4();

/** Whether a point in vehicle space lies strictly inside a box, grown by the margins in metres. */
export const inBox = ({ x, y, z }: V, box: HitBox, margin = 0, verticalMargin = 0): boolean =>
  Math.abs(x - box.x) < box.w / 2 + margin &&
  Math.abs(y - box.y) < box.h / 2 + verticalMargin &&
  Math.abs(z - box.z) < box.l / 2 + margin;

/** A hull seen from above: metres from the vehicle's origin, with its heading. */
type Outline = Pick<HitBox, 'x' | 'z' | 'w' | 'l'>;

/** The outline of a vehicle with this place and heading in radians, grown by a margin in metres. */
export function hitBoxRect(box: Outline, { x, z }: Vector3Like, heading: number, margin = 0): OrientedRect {
  const [sin, cos] = [Math.sin(heading), Math.cos(heading)];
  return OrientedRect.ofBox(
    x + box.x * cos + box.z * sin,
    z - box.x * sin + box.z * cos,
    box.w + 2 * margin,
    box.l + 2 * margin,
    heading,
  );
}

/** The first hit box seen from above. */
export function hullBounds({ hitBoxes: [box], radius }: VehicleSpec): Bounds {
  const { x, z, w, l } = box ?? { x: 0, z: 0, w: 2 * radius, l: 2 * radius };
  return { minX: x - w / 2, maxX: x + w / 2, minZ: z - l / 2, maxZ: z + l / 2 };
}

/** The box around all hit boxes, in vehicle space. */
export function hitBoxExtent(boxes: readonly HitBox[]): Box3 {
  const extent = new Box3();
  for (const { x, y, z, w, h, l } of boxes)
    extent.union(new Box3().setFromCenterAndSize(new V(x, y, z), new V(w, h, l)));
  return extent;
}

export function hitTest({ removed, pos, group, def }: VehicleState, point: V): boolean {
  const { horizontal, vertical } = HIT_REACH;
  if (removed || Math.abs(point.y - pos.y) > vertical) return false;
  if (Math.abs(point.x - pos.x) > horizontal || Math.abs(point.z - pos.z) > horizontal) return false;
  toHullSpace(group, point, local);
  for (const box of def.hitBoxes) if (inBox(local, box)) return true;
  return false;
}

/** 1 for a vehicle that stands upright, 0 for one on its side, and −1 for one on its roof. */
export const uprightness = ({ group }: VehicleState): number =>
  Math.round(up.set(0, 1, 0).applyQuaternion(group.quaternion).y);

/** The box around all hit boxes as the vehicle lies, from its origin and with its heading. */
function lyingExtent({ def, group: { rotation } }: VehicleState): Box3 {
  turn.makeRotationFromEuler(tilt.set(rotation.x, 0, rotation.z, rotation.order));
  return hitBoxExtent(def.hitBoxes).applyMatrix4(turn);
}

/** What people walk around: the first hit box, or the whole hull of a vehicle that lies on its side or stands on its nose. */
export function outlineOf(vehicle: VehicleState): Outline | undefined {
  if (uprightness(vehicle) !== 0) return vehicle.def.hitBoxes[0];
  const { min, max } = lyingExtent(vehicle);
  return { x: (min.x + max.x) / 2, z: (min.z + max.z) / 2, w: max.x - min.x, l: max.z - min.z };
}

/** The outline where the vehicle stands, grown by a margin in metres. */
export function footprintOf(vehicle: VehicleState, margin = 0): OrientedRect | undefined {
  const outline = outlineOf(vehicle);
  return outline && hitBoxRect(outline, vehicle.pos, vehicle.heading, margin);
}

/** Metres along a horizontal unit direction to the outline, at any height; Infinity on a miss. */
export function distanceAlong(vehicle: VehicleState, from: V, direction: V): number {
  const footprint = footprintOf(vehicle);
  return footprint ? rayBox(footprint, -Infinity, Infinity, from, direction) : Infinity;
}

/** The height of the vehicle's lowest point. An overturned hull hangs below its origin. */
export const bottomOf = (vehicle: VehicleState): number =>
  vehicle.pos.y + (uprightness(vehicle) > 0 ? 0 : lyingExtent(vehicle).min.y);

/** Whether a character with its feet there would have to be higher to clear the box. */
const isBeside = (box: HitBox, x: number, y: number, z: number, upright: number): boolean =>
  upright * (y - box.y) < box.h / 2 &&
  Math.abs(x - box.x) < box.w / 2 + CHARACTER.radius + BOX_MARGIN &&
  Math.abs(z - box.z) < box.l / 2 + CHARACTER.radius + BOX_MARGIN;

/**
 * Moves a character's position to the nearest side of the outline. All hit boxes decide how high one must be to pass over
 * it: a chassis is low enough to jump onto, but its cab is in the way.
 */
export function pushOut(vehicle: VehicleState, point: V): void {
  const { pos, heading, vel, def } = vehicle;
  const dx = point.x - pos.x;
  const dz = point.z - pos.z;
  if (Math.abs(dx) > PUSH_REACH.horizontal || Math.abs(dz) > PUSH_REACH.horizontal) return;
  if (vehicle.removed || point.y - pos.y > PUSH_REACH.above) return;
  const box = outlineOf(vehicle);
  if (!box) return;
  const cos = Math.cos(heading);
  const sin = Math.sin(heading);
  let x = dx * cos - dz * sin;
  let z = dx * sin + dz * cos;
  const overlapX = box.w / 2 + CHARACTER.radius - Math.abs(x - box.x);
  const overlapZ = box.l / 2 + CHARACTER.radius - Math.abs(z - box.z);
  if (overlapX <= 0 || overlapZ <= 0) return;
  const { y } = toHullSpace(vehicle.group, point, local);
  const upright = uprightness(vehicle);
  if (upright !== 0 && !def.hitBoxes.some((other) => isBeside(other, x, y, z, upright))) return;
  const floor = pos.y - vehicle.clearance();
  const isBelowFloor = point.y < floor - CHARACTER.height;
  if (bottomOf(vehicle) - floor > MAX_PUSH_CLEARANCE || isBelowFloor) return;
  const side = x >= box.x ? 1 : -1;
  const end = z >= box.z ? 1 : -1;
  if (overlapX < overlapZ) x += side * overlapX;
  else {
    z += end * overlapZ;
    // Also aside, as at a boat's bow.
    if (end * (vel.x * sin + vel.z * cos) > PASSING_SPEED) x += side * overlapZ;
  }
  point.x = pos.x + x * cos + z * sin;
  point.z = pos.z - x * sin + z * cos;
}
