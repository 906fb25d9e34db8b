// Which controller drives a vehicle or boat. Servers and clients reach the same answer.
import type { Controls } from './controlDefinitions.ts';
import type { ModeControls } from './modeControls.ts';
import type { ChassisKind, VehicleController } from './vehicleController.ts';
import { BUILTIN_VEHICLE_CONTROLLERS } from './vehicleLaws/builtinVehicleControllers.ts';

export interface ControlledWorld {
  /** Without packages, only the built-in definitions exist. */
  readonly packages?: { readonly controls: Controls } | undefined;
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

function lookUp({ packages }: ControlledWorld, id: string): VehicleController {
  if (packages) return packages.controls.get('vehicles', id);
  if (!Object.hasOwn(BUILTIN_VEHICLE_CONTROLLERS, id)) throw new Error(`Unknown vehicles controller: ${id}`);
  return BUILTIN_VEHICLE_CONTROLLERS[id as ChassisKind];
}

/** The definition of the selected controller. */
export const vehicleDefinition = (chassis: Chassis): VehicleController =>
  lookUp(chassis.world, vehicleControllerId(chassis));

/** Returns a controller's definition. Throws if it is unknown or can't drive this kind. */
export function assertVehicleController(chassis: Chassis, id: string): VehicleController {
  const controller = lookUp(chassis.world, id);
  const kind = vehicleKind(chassis);
  if (controller.kinds && !controller.kinds.includes(kind)) {
    throw new Error(`Vehicle controller does not support ${kind}`);
  }
  return controller;
}
