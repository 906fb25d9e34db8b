// The replicas of vehicles and boats.
import {
  type BOAT_STATE,
  GUN_ANGLES,
  type GunAngles,
  type VEHICLE_STATE,
} from '#game/replication/vehicleStates.ts';
import type { StateOf } from '#session/replication/stateType.ts';
import { Character } from '#simulation/characterEntity/character.ts';
import { controllerMemory } from '#simulation/controls/controllerMemory.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import { Boat } from '#simulation/vehicles/boat/boat.ts';
import { applyReport } from '#simulation/vehicles/host/status.ts';
import { Jet } from '#simulation/vehicles/kinds/jet.ts';
import { VEHICLE_KINDS } from '#simulation/vehicles/kinds/vehicleKinds.ts';
import { changeBoat } from './characterReplica.ts';
import { blendAngle, blendPose, saneVector } from './interpolation.ts';
import type { Replica, ReplicaHost, ReplicaKind } from './replicaKind.ts';

type VehicleFields = StateOf<typeof VEHICLE_STATE>;
type BoatFields = StateOf<typeof BOAT_STATE>;

interface CraftReplica<Craft extends Vehicle | Boat> extends Replica<Craft> {
  /** By seat: a network id. */
  occupants?: VehicleFields['occupants'];
}

function applyShared(
  host: ReplicaHost,
  replica: CraftReplica<Vehicle | Boat>,
  fields: VehicleFields | BoatFields,
): void {
  const { entity: craft } = replica;
  if (fields.controller) craft.vehicleController = fields.controller.id;
  if (fields.controllerMemory)
    craft.controllerState = controllerMemory(fields.controllerMemory.controllerState);
  replica.occupants = fields.occupants;
  seatOccupants(host, replica);
}

/** Also runs every frame, since an occupant's replica may be created after the craft's. */
function seatOccupants(host: ReplicaHost, { entity, occupants }: CraftReplica<Vehicle | Boat>): void {
  for (const [index, seat] of entity.seats.entries()) {
    const occupant = host.entity(occupants?.[index]);
    seat.occupant = occupant instanceof Character ? occupant : undefined;
  }
}

export const VEHICLE_REPLICA: ReplicaKind<VehicleFields, CraftReplica<Vehicle>> = {
  isMovable: true,
  create({ world }, { fields: { identity, transform } }) {
    const { type, team, color } = identity;
    if (!world.vehicleDefinitions.has(type)) return undefined;
    const { kind } = world.vehicleDefinitions.get(type);
    if (kind === 'boat') return undefined;
    const pos = saneVector(transform?.position);
    const entity = new VEHICLE_KINDS[kind](
      world,
      type,
      team ?? '',
      color ?? 0x667766,
      pos,
      transform?.heading,
    );
    entity.remote = true;
    world.vehicles = [...world.vehicles, entity];
    return { entity };
  },

  apply(host, replica, fields) {
    const { entity: vehicle } = replica;
    const { condition, articulation, seatWeapons } = fields;
    const { player, presentation } = host.world;
    applyShared(host, replica, fields);
    if (condition) {
      vehicle.health = condition.health;
      vehicle.maxHealth = condition.maxHealth ?? vehicle.def.health;
      vehicle.wreckT = condition.wreckT ?? 0;
      if (vehicle.alive && !condition.alive) {
        vehicle.alive = false;
        presentation.wreck(vehicle);
      }
    }
    applyReport(replica, { warning: '', gearVisible: true, ...articulation });
    for (const [index, weapon] of ((player && vehicle.seatOf(player)?.weapons) ?? []).entries()) {
      const state = seatWeapons?.[index];
      if (!state) continue;
      weapon.ammo = state.unlimited ? Infinity : (state.ammo ?? 0);
      weapon.cooldown = state.cooldown;
      weapon.reloadT = state.reloadT;
    }
  },

  blend(_host, { entity: vehicle }, { transform, articulation }, b, t) {
    if (transform) {
      blendPose(vehicle.group, transform, b?.transform, t);
      if (vehicle instanceof Jet) vehicle.quat.copy(vehicle.group.quaternion);
      vehicle.pos.copy(vehicle.group.position);
      // Between the headings before and after a leap, as head over heels, there are no others.
      vehicle.heading = vehicle.group.rotation.y;
      vehicle.pitch = transform.pitch;
      vehicle.roll = transform.roll;
      saneVector(transform.velocity, vehicle.vel);
    }
    for (const name of GUN_ANGLES) {
      const angle = articulation?.[name];
      if (typeof angle === 'number')
        (vehicle as GunAngles)[name] = blendAngle(angle, b?.articulation?.[name], t);
    }
  },

  frame(host, replica, dt) {
    const { entity: vehicle } = replica;
    seatOccupants(host, replica);
    if (vehicle.alive) vehicle.poseParts(dt);
    vehicle.group.updateMatrixWorld();
  },

  remove({ world }, { entity }) {
    world.vehicles = world.vehicles.filter((other) => other !== entity);
    entity.dispose();
  },
};

export const BOAT_REPLICA: ReplicaKind<BoatFields, CraftReplica<Boat>> = {
  isMovable: true,
  create({ world }, { fields: { identity, transform } }) {
    const { type, team, colors = { wood: 0x886344, trim: 0x484039 } } = identity;
    if (!world.vehicleDefinitions.has(type)) return undefined;
    const { x, z } = saneVector(transform?.position);
    const entity = new Boat(world, type, colors, x, z, transform?.heading);
    entity.remote = true;
    entity.team = team ?? undefined;
    world.boats = [...world.boats, entity];
    return { entity };
  },

  apply(host, replica, fields) {
    const { entity: boat } = replica;
    const { condition } = fields;
    applyShared(host, replica, fields);
    if (!condition) return;
    boat.hp = condition.hp;
    boat.maxHp = condition.maxHp ?? boat.maxHp;
    boat.sinking = condition.sinking === true;
    boat.sinkT = condition.sinkT ?? 0;
  },

  blend(_host, { entity: boat }, { transform }, b, t) {
    if (!transform) return;
    blendPose(boat.group, transform, b?.transform, t);
    boat.x = boat.pos.x;
    boat.z = boat.pos.z;
    boat.heading = blendAngle(transform.heading, b?.transform?.heading, t);
    boat.speed = transform.speed;
  },

  frame(host, replica, dt) {
    seatOccupants(host, replica);
    replica.entity.animateParts(dt);
    replica.entity.group.updateMatrixWorld();
  },

  remove({ world }, { entity }) {
    world.boats = world.boats.filter((other) => other !== entity);
    // A boat that is removed takes its passengers with it, but here only the server removes characters.
    for (const passenger of entity.passengers) changeBoat(passenger as Character, undefined);
    entity.remove();
  },
};
