import type { StateSchema } from '#session/replication/stateType.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { CHARACTER_STATE } from './characterState.ts';
import { ORDNANCE_STATE, PROJECTILE_STATE, SMOKE_STATE } from './combatStates.ts';
import { CORPSE_STATE } from './corpseState.ts';
import { MATCH_STATE } from './matchState.ts';
import { DOOR_STATE, OBJECT_STATE, PICKUP_STATE, PROP_STATE, ROPE_STATE } from './objectStates.ts';
import type { ReplicationSource } from './replicationSource.ts';
import { BOAT_STATE, VEHICLE_STATE } from './vehicleStates.ts';

/**
 * The entity types that every world replicates, each with its state and its entities. Those that weren't tracked at
 * creation get their network ids in this order.
 */
const STATES = {
  corpse: [CORPSE_STATE, ({ corpses }) => corpses.all()],
  // An array like the other sources: a loop that only sees arrays stays monomorphic and doesn't allocate.
  object: [OBJECT_STATE, ({ objects }) => [...objects.records.values()]],
  character: [CHARACTER_STATE, ({ characters }) => characters],
  vehicle: [VEHICLE_STATE, ({ vehicles }) => vehicles],
  boat: [BOAT_STATE, ({ boats }) => boats],
  pickup: [PICKUP_STATE, ({ pickups }) => pickups.list],
  projectile: [PROJECTILE_STATE, ({ projectiles }) => projectiles.list],
  ordnance: [ORDNANCE_STATE, ({ ordnance }) => ordnance.list],
  prop: [PROP_STATE, ({ physics }) => physics?.props ?? []],
  smoke: [SMOKE_STATE, ({ smoke }) => smoke.clouds],
  door: [DOOR_STATE, ({ doors }) => doors.list],
  match: [MATCH_STATE, ({ mode }) => (mode ? [mode] : [])],
  rope: [ROPE_STATE, ({ ropes }) => ropes],
} satisfies Record<
  string,
  [StateSchema<never, ReplicationSource, Character>, (world: ReplicationSource) => Iterable<object>]
>;

export type BuiltinType = keyof typeof STATES;

export function installBuiltinState(world: ReplicationSource): void {
  const { replication } = world;
  for (const [type, [schema, entities]] of Object.entries(STATES)) {
    replication.define<never>(type, schema);
    replication.source(type, () => entities(world));
  }
}
