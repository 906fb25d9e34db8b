// Adds vehicles and boats to the world.
import type { V } from '#core/vector.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { assertVehicleController } from '#simulation/controls/vehicleSelection.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { BoatColors, VehicleWorld } from '#simulation/vehicles/base/vehicleState.ts';
import { Boat } from '#simulation/vehicles/boat/boat.ts';
import { VEHICLE_KINDS } from '#simulation/vehicles/kinds/vehicleKinds.ts';
import type { HasReplication } from '#simulation/world.ts';

export interface VehicleHooks {
  onVehicleDestroyed(vehicle: Vehicle, attacker: Character | undefined): void;
}

interface VehicleOwner extends VehicleWorld, HasReplication {
  vehicles: readonly Vehicle[];
  boats: readonly Boat[];
}

/** Gives a new vehicle or boat the controller that its definition names, unless that can't drive it. */
function useOwnController(craft: Vehicle | Boat): void {
  const { controller } = craft.kind === 'boat' ? craft.type : craft.def;
  if (controller === undefined) return;
  const assign = (): void => {
    assertVehicleController(craft, controller);
    craft.vehicleController = controller;
  };
  craft.world.guard.run(`The controller of ${craft.typeId}`, assign, undefined);
}

export function addBoat(
  world: VehicleOwner,
  typeId: string,
  colors: BoatColors,
  x: number,
  z: number,
  heading: number,
): Boat {
  const boat = new Boat(world, typeId, colors, x, z, heading);
  useOwnController(boat);
  world.boats = [...world.boats, boat];
  world.replication.track('boat', boat);
  return boat;
}

export function addVehicle(
  world: VehicleOwner,
  typeId: string,
  team: string,
  teamColor: number,
  pos: V,
  heading: number,
): Vehicle | Boat {
  const { kind } = world.vehicleDefinitions.get(typeId);
  if (kind === 'boat') {
    const boat = addBoat(world, typeId, { wood: teamColor, trim: teamColor }, pos.x, pos.z, heading);
    boat.team = team;
    return boat;
  }
  const vehicle = new VEHICLE_KINDS[kind](world, typeId, team, teamColor, pos, heading);
  useOwnController(vehicle);
  world.vehicles = [...world.vehicles, vehicle];
  world.replication.track('vehicle', vehicle);
  return vehicle;
}
