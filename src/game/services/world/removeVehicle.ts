import type { World } from '#game/world/world.ts';
import { EXIT_GAP } from '#simulation/vehicles/base/crew.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';

/** Removes a vehicle or boat from the world, and places its occupants beside it, or `exitMetres` along +X. */
export function removeVehicle(world: World, craft: Vehicle | Boat, exitMetres?: number): void {
  const { x, y, z } = craft.pos;
  const radius = 'passengers' in craft ? craft.type.radius : craft.def.radius;
  const spot = world.openSpot(x + (exitMetres ?? (radius ?? 0) + EXIT_GAP), z, y);
  for (const character of world.characters) {
    if (character.vehicle === craft || character.boat === craft) character.placeOnGround(spot);
  }
  if (!craft.removed) craft.dispose();
  world.vehicles = world.vehicles.filter((other) => other !== craft);
  world.boats = world.boats.filter((other) => other !== craft);
}
