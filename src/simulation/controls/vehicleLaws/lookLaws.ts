import type { JetSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import { clamp } from '#core/math.ts';
import type { Facing, VehicleLookContext, VehiclePointer } from '../vehicleController.ts';

/** Radians up or down. */
export const MAX_VEHICLE_PITCH = 1.4;

/** Free mouse look. */
export const pilotLook = (
  { driver }: VehicleLookContext,
  { dx, dy, sensitivity }: VehiclePointer,
): Facing => ({
  yaw: driver.yaw - dx * sensitivity,
  pitch: clamp(driver.pitch - dy * sensitivity, -MAX_VEHICLE_PITCH, MAX_VEHICLE_PITCH),
});

/** While the keys steer, the view follows the nose, so that releasing them doesn't turn the aircraft back. */
export function fixedWingLook(context: VehicleLookContext<JetSpec>, pointer: VehiclePointer): Facing {
  const { yaw, pitch } = pilotLook(context, pointer);
  const { pitchLimit } = context.definition.physics.assist;
  return {
    yaw: context.input.moveX ? context.vehicle.heading + Math.PI : yaw,
    pitch: clamp(pitch, -pitchLimit, pitchLimit),
  };
}
