// Which controller drives a vehicle or boat. Servers and clients reach the same answer.
import type { Controls } from './controlDefinitions.ts';
import type { ModeControls } from './modeControls.ts';
import type { ChassisKind, VehicleController } from './vehicleController.ts';

export interface ControlledWorld {
  readonly packages: { readonly controls: Controls };
  readonly modeClass?: ModeControls | undefined;
}

/** A vehicle or boat, which need not exist yet. */
export interface Chassis {
  readonly world: ControlledWorld;
  readonly kind: ChassisKind;
  readonly vehicleController?: string | undefined;
}

export const vehicleKind = ({ kind }: Chassis): ChassisKind => kind;

/** The vehicle's own controller, else the mode's for its kind, else the built-in one. */
export const vehicleControllerId = ({ vehicleController, world, kind }: Chassis): string =>
  vehicleController ?? world.modeClass?.controls?.vehicles?.[kind] ?? kind;

/** The vehicle that a character sits in, on any seat, or the boat whose helm it holds. */
export function controlledVehicle<Vehicle, Boat>(character: {
  readonly inVehicle: boolean;
  readonly driving: boolean;
  readonly vehicle?: Vehicle | undefined;
  readonly boat?: Boat | undefined;
}): Vehicle | Boat | undefined {
  if (character.inVehicle) return character.vehicle;
  return character.driving ? character.boat : undefined;
}

/** The definition of the selected controller. */
export const vehicleDefinition = (chassis: Chassis): VehicleController =>
  chassis.world.packages.controls.get('vehicles', vehicleControllerId(chassis));

/** Returns a controller's definition. Throws if it is unknown or can't drive this kind. */
export function assertVehicleController(chassis: Chassis, id: string): VehicleController {
  const controller = chassis.world.packages.controls.get('vehicles', id);
  const kind = vehicleKind(chassis);
  if (controller.kinds && !controller.kinds.includes(kind)) {
    throw new Error(`Vehicle controller does not support ${kind}`);
  }
  return controller;
}
