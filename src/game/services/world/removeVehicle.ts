import type { World } from '#game/world/world.ts';
import { eject } from '#simulation/vehicles/base/crew.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';

/** Removes a vehicle or boat from the world, and places its occupants beside it. */
export function removeVehicle(world: World, craft: Vehicle | Boat): void {
  for (const character of world.characters) {
    if (character.boat === craft) character.placeOnGround(craft.exitSpot());
    else if (character.vehicle === craft) eject(craft, character);
  }
  if (!craft.removed) craft.dispose();
  world.vehicles = world.vehicles.filter((other) => other !== craft);
  world.boats = world.boats.filter((other) => other !== craft);
}
