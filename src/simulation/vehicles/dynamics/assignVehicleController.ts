import { controllerMemory } from '../../controls/controllerMemory.ts';
import { assertVehicleController } from '../../controls/vehicleSelection.ts';
import type { Vehicle } from '../base/vehicle.ts';
import type { VehicleWorld } from '../base/vehicleState.ts';
import type { Boat } from '../boat/boat.ts';
import { pendingMemories, prepareVehicleController, resetVehicleController } from '../host/controllerHost.ts';
import { DynamicVehicles } from './dynamicVehicles.ts';

function isInRound(world: VehicleWorld, entity: Vehicle | Boat | undefined): entity is Vehicle | Boat {
  if (entity?.world !== world || entity.removed) return false;
  return entity.kind === 'boat'
    ? world.boats.includes(entity)
    : entity.alive && world.vehicles.includes(entity);
}

/**
 * Gives one vehicle or boat a controller, with the `prepared` memory or a fresh one. It takes over at once, or at the
 * first physics step of an entity that has no body yet. On failure, the previous selection stays.
 */
export function assignVehicleController(
  world: VehicleWorld,
  entity: Vehicle | Boat | undefined,
  id: string,
  prepared?: unknown,
): void {
  if (!isInRound(world, entity)) throw new Error('Vehicle does not belong to this round');
  assertVehicleController(entity, id);
  const manager = world.physics?.dynamicVehicles;
  if (!(manager instanceof DynamicVehicles)) {
    throw new Error('Vehicle controller assignment requires the physics engine');
  }
  const entry = manager.entries.get(entity);
  const previous = {
    assigned: entity.vehicleController,
    active: entry?.controller,
    memory: controllerMemory(entity.controllerState),
  };
  try {
    const memory = prepared === undefined ? prepareVehicleController(entity, id) : controllerMemory(prepared);
    entity.vehicleController = id;
    pendingMemories.set(entity, { id, memory });
    if (entry) resetVehicleController(manager, entry, true);
    else entity.controllerState = controllerMemory(memory);
  } catch (failure) {
    pendingMemories.delete(entity);
    entity.vehicleController = previous.assigned;
    entity.controllerState = previous.memory;
    if (entry) entry.controller = previous.active;
    throw failure;
  }
}
