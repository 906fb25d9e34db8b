import { clamp } from '#core/math.ts';
import type { Object3D } from '#scene/three.ts';

export interface GearedVehicle {
  readonly parts: Readonly<Record<string, Object3D>>;
  /** Of the vehicle's origin above the ground, in metres. */
  altitude(): number;
}

/** In metres: the height at which the struts meet the airframe, and their travel. */
const STRUT_TOP = 1.1;
const MAX_EXTENSION = 0.45;

/** The suspension carries an aircraft's origin above the ground; this stretches its gear down to the runway. */
export function extendLandingGear(vehicle: GearedVehicle): void {
  const { gear } = vehicle.parts;
  if (!gear) return;
  const { restPosition } = gear.userData;
  const pivotY: number = restPosition?.y ?? 0;
  const stretch = 1 + clamp(vehicle.altitude(), 0, MAX_EXTENSION) / STRUT_TOP;
  gear.scale.y = stretch;
  gear.position.y = STRUT_TOP + (pivotY - STRUT_TOP) * stretch;
  // Wheels that are parts of their own stay round.
  for (const child of gear.children) if (child.userData.restPosition) child.scale.y = 1 / stretch;
}
