// Points a turret's barrel at what its gunner aims at.
import { clamp, wrapAngle } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { type Object3D, Quaternion } from '#scene/three.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import { aimAngle } from './crew.ts';
import { fromHullSpace } from './hullModel.ts';
import { firingHull, shellDrop } from './seatWeapons.ts';
import type { SeatWeapon, VehicleState } from './vehicleState.ts';

/** Radians: the turret relative to the hull, and the barrel's elevation. */
interface TurretAngles {
  readonly yaw: number;
  readonly pitch: number;
}

/** Radians between the view and the turret. A tank's cannon doesn't fire far from the view. */
const MAX_OFFSET = 0.24;
/** Radians by which an NPC's view may lag behind its target. */
const MAX_LOOK_ERROR = 0.1;

const target = new V();
const pivot = new V();
const trunnion = new V();
const muzzle = new V();
const fromMuzzle = new V();
const inverse = new Quaternion();

/** Whether the aim point is in an NPC's line of sight, and not left over from its last target. */
function looksAt(gunner: CharacterState, point: V): boolean {
  const view = target.subVectors(point, gunner.eyeWorld(pivot));
  return view.angleTo(gunner.lookDir(muzzle)) < MAX_LOOK_ERROR;
}

/** The angles at which a gun points along the occupant's view. */
export function viewAngles({ group }: VehicleState, occupant: CharacterState): TurretAngles {
  const { x, y, z } = occupant.lookDir(target).applyQuaternion(inverse.copy(group.quaternion).conjugate());
  return { yaw: Math.atan2(x, z), pitch: Math.atan2(y, Math.hypot(x, z)) };
}

/**
 * The angles at which the weapon hits the gunner's aim point, such as what is under a player's crosshair. The camera and
 * an NPC's eyes aren't where the gun is, so the view's own angles would miss it.
 */
export function turretAngles(
  vehicle: VehicleState,
  gunner: CharacterState,
  weapon: SeatWeapon | undefined,
  dt: number,
): TurretAngles {
  const view = { yaw: aimAngle(vehicle, gunner), pitch: gunner.pitch };
  const { group, anchors, parts } = vehicle;
  const { turret, barrel } = parts;
  if (!gunner.aimPoint || !weapon || !turret || !barrel) return view;
  if (!gunner.isPlayer && !looksAt(gunner, gunner.aimPoint)) return view;

  fromHullSpace(firingHull(vehicle, gunner, weapon), placeIn(group, turret, pivot), pivot);
  placeIn(turret, barrel, trunnion);
  placeIn(barrel, anchors[weapon.id] ?? anchors[weapon.def.from] ?? barrel, muzzle);
  const reach = trunnion.z + muzzle.z;
  target.subVectors(gunner.aimPoint, pivot);

  const [x, z] = [-Math.sin(gunner.yaw), -Math.cos(gunner.yaw)];
  const distance = target.x * x + target.z * z;
  // Beside the barrel, small movements of the crosshair would swing it.
  const ahead = Math.max(distance, 2 * reach);
  const aside = target.x * z - target.z * x;
  // The crosshair left it while a menu was open, or has yet to set it.
  if (distance < -reach || Math.abs(aside) > ahead / 2) return view;
  target.x += x * (ahead - distance);
  target.z += z * (ahead - distance);
  target.y += shellDrop(weapon, fromMuzzle.copy(target).setLength(target.length() - reach), dt);
  target.applyQuaternion(inverse.copy(group.quaternion).conjugate());

  const offset = wrapAngle(angleTo(target.x, target.z, trunnion.x + muzzle.x) - view.yaw);
  const fromTrunnion = Math.hypot(target.x, target.z) - trunnion.z;
  return {
    yaw: view.yaw + clamp(offset, -MAX_OFFSET, MAX_OFFSET),
    pitch: angleTo(target.y - trunnion.y, fromTrunnion, muzzle.y),
  };
}

/** Writes where a node is in the space of another. */
const placeIn = (space: Object3D, node: Object3D, out: V): V =>
  space.worldToLocal(node.getWorldPosition(out));

/** The angle of a line to a point from a pivot that it passes at an offset. */
const angleTo = (across: number, ahead: number, offset: number): number =>
  Math.atan2(across, ahead) - Math.asin(clamp(offset / (Math.hypot(across, ahead) || 1), -1, 1));
