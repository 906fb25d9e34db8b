import type { BuiltinType } from '#game/replication/builtinState.ts';
import { CHARACTER_REPLICA } from './characterReplica.ts';
import { FLIGHT_REPLICA, SMOKE_REPLICA } from './combatReplicas.ts';
import { CORPSE_REPLICA } from './corpseReplica.ts';
import { MATCH_REPLICA } from './matchReplica.ts';
import { DOOR_REPLICA, OBJECT_REPLICA, PICKUP_REPLICA, PROP_REPLICA } from './objectReplicas.ts';
import type { ReplicaKind } from './replicaKind.ts';
import { ROPE_REPLICA } from './ropeReplica.ts';
import { BOAT_REPLICA, VEHICLE_REPLICA } from './vehicleReplicas.ts';

/** The kind of each replicated type, in the order of a frame: characters follow the vehicles that carry them. */
export const REPLICAS = new Map<string, ReplicaKind>(
  Object.entries({
    match: MATCH_REPLICA,
    vehicle: VEHICLE_REPLICA,
    boat: BOAT_REPLICA,
    character: CHARACTER_REPLICA,
    corpse: CORPSE_REPLICA,
    object: OBJECT_REPLICA,
    door: DOOR_REPLICA,
    pickup: PICKUP_REPLICA,
    projectile: FLIGHT_REPLICA,
    ordnance: FLIGHT_REPLICA,
    prop: PROP_REPLICA,
    smoke: SMOKE_REPLICA,
    rope: ROPE_REPLICA,
  } satisfies Record<BuiltinType, ReplicaKind>),
);

/** Replaces an earlier kind of the same type. */
export function registerReplica(type: string, kind: ReplicaKind): void {
  REPLICAS.set(type, kind);
}
