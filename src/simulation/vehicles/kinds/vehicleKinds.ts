import type { VehicleKind } from '#content/definitions/vehicles/vehicleSchema.ts';
import type { Vehicle } from '../base/vehicle.ts';
import { Car } from './car.ts';
import { Heli } from './heli.ts';
import { Jet } from './jet.ts';
import { Plane } from './plane.ts';
import { Tank } from './tank.ts';

type VehicleClass = new (...args: ConstructorParameters<typeof Vehicle>) => Vehicle;

/** The class of each definition kind. Boats are not vehicles of this family. */
export const VEHICLE_KINDS: Readonly<Record<Exclude<VehicleKind, 'boat'>, VehicleClass>> = {
  tank: Tank,
  heli: Heli,
  jet: Jet,
  car: Car,
  plane: Plane,
};
