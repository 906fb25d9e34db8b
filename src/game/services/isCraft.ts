import type { World } from '#game/world/world.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';

/** Whether the value is one of the world's vehicles or boats. */
export const isCraft = ({ vehicles, boats }: World, value: unknown): value is Vehicle | Boat =>
  vehicles.includes(value as Vehicle) || boats.includes(value as Boat);
