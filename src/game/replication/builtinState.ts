import { CHARACTER_STATE } from './characterState.ts';
import { ORDNANCE_STATE, PROJECTILE_STATE, SMOKE_STATE } from './combatStates.ts';
import { CORPSE_STATE } from './corpseState.ts';
import { MATCH_STATE } from './matchState.ts';
import { DOOR_STATE, OBJECT_STATE, PICKUP_STATE, PROP_STATE } from './objectStates.ts';
import type { ReplicationSource } from './replicationSource.ts';
import { BOAT_STATE, VEHICLE_STATE } from './vehicleStates.ts';

/**
 * Registers the entity types that every world replicates. Entities that weren't tracked at creation get their network
 * ids in the order of these sources.
 */
export function installBuiltinState(world: ReplicationSource): void {
  const { replication } = world;
  replication.define('corpse', CORPSE_STATE);
  replication.source('corpse', () => world.corpses.all());
  replication.define('object', OBJECT_STATE);
  // An array like the other sources: a loop that only sees arrays stays monomorphic and doesn't allocate.
  replication.source('object', () => [...world.objects.records.values()]);
  replication.define('character', CHARACTER_STATE);
  replication.source('character', () => world.characters);
  replication.define('vehicle', VEHICLE_STATE);
  replication.source('vehicle', () => world.vehicles);
  replication.define('boat', BOAT_STATE);
  replication.source('boat', () => world.boats);
  replication.define('pickup', PICKUP_STATE);
  replication.source('pickup', () => world.pickups.list);
  replication.define('projectile', PROJECTILE_STATE);
  replication.source('projectile', () => world.projectiles.list);
  replication.define('ordnance', ORDNANCE_STATE);
  replication.source('ordnance', () => world.ordnance.list);
  replication.define('prop', PROP_STATE);
  replication.source('prop', () => world.physics?.props ?? []);
  replication.define('smoke', SMOKE_STATE);
  replication.source('smoke', () => world.smoke.clouds);
  replication.define('door', DOOR_STATE);
  replication.source('door', () => world.doors.list);
  replication.define('match', MATCH_STATE);
  replication.source('match', () => (world.mode ? [world.mode] : []));
}
