// The replicated state of vehicles and boats.
import type { StateField, StateSchema } from '#session/replication/stateType.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { VehicleReport } from '#simulation/controls/vehicleController.ts';
import { vehicleControllerId } from '#simulation/controls/vehicleSelection.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { SeatWeapon } from '#simulation/vehicles/base/vehicleState.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';
import type { ReplicationSource } from './replicationSource.ts';
import { secondsLeft } from './secondsLeft.ts';

type SharedField = StateField<Vehicle | Boat, ReplicationSource, Character>;
/** Angles that only some kinds have. Clients interpolate them. */
export const GUN_ANGLES = ['turretYaw', 'barrelPitch', 'mgYaw', 'mgPitch', 'chinYaw', 'chinPitch'] as const;
export type GunAngles = Partial<Record<(typeof GUN_ANGLES)[number], number>>;

/** What controllers report and clients don't need, or only get while it has something to tell. */
type Omitted = 'airspeed' | 'angleOfAttack' | 'stalled' | 'warning' | 'gearVisible';

const visibility = 'public';

const controller = {
  visibility,
  read: (entity) => ({ id: vehicleControllerId(entity) }),
} satisfies SharedField;
const controllerMemory = {
  visibility: 'owner',
  read: ({ controllerState }) => ({ controllerState }),
} satisfies SharedField;
const occupants = {
  visibility,
  read: ({ seats }, { replication }) => seats.map(({ occupant }) => replication.id(occupant) ?? null),
} satisfies SharedField;

const articulation = (vehicle: Vehicle & GunAngles) =>
  ({
    turretYaw: vehicle.turretYaw ?? null,
    barrelPitch: vehicle.barrelPitch ?? null,
    mgYaw: vehicle.mgYaw ?? null,
    mgPitch: vehicle.mgPitch ?? null,
    chinYaw: vehicle.chinYaw ?? null,
    chinPitch: vehicle.chinPitch ?? null,
    rotorSpin: vehicle.rotorSpin ?? null,
    grounded: vehicle.grounded ?? null,
    throttle: vehicle.throttle ?? null,
    steering: vehicle.steering ?? null,
    speedF: vehicle.speedF ?? null,
    // Left out while they have nothing to tell.
    ...(vehicle.warning && { warning: vehicle.warning }),
    ...(vehicle.parts.gear?.visible === false && { gearVisible: false }),
  }) satisfies Record<keyof GunAngles | Exclude<keyof VehicleReport, Omitted>, unknown>;

function weaponState({ id, cooldown, reloadT, ammo }: SeatWeapon) {
  const unlimited = ammo === Infinity;
  return {
    id,
    cooldown: secondsLeft(cooldown),
    reloadT: secondsLeft(reloadT),
    ammo: unlimited ? null : ammo,
    unlimited,
  };
}

export const VEHICLE_STATE = {
  owner: ({ driver }) => driver,
  fields: {
    controller,
    controllerMemory,
    identity: {
      visibility,
      read: ({ typeId, team, teamColor }) => ({ type: typeId, team, color: teamColor }),
    },
    transform: {
      visibility,
      read: ({ group, heading, pitch, roll, vel }) => ({
        position: group.position.toArray(),
        rotation: group.quaternion.toArray(),
        heading,
        pitch,
        roll,
        velocity: vel.toArray(),
      }),
    },
    condition: {
      visibility,
      read: ({ health, alive, wreckT, maxHealth }) => ({ health, alive, wreckT, maxHealth }),
    },
    articulation: { visibility, read: articulation },
    seatWeapons: {
      visibility: (vehicle, viewer) => viewer !== undefined && vehicle.seatOf(viewer) !== undefined,
      perViewer: true,
      read: (vehicle, _world, viewer) => (viewer && vehicle.seatOf(viewer)?.weapons.map(weaponState)) ?? [],
    },
    occupants,
  },
} satisfies StateSchema<Vehicle, ReplicationSource, Character>;

export const BOAT_STATE = {
  owner: ({ driver }) => driver,
  fields: {
    controller,
    controllerMemory,
    identity: {
      visibility,
      read: ({ typeId, colors, team }) => ({ type: typeId, colors, team: team ?? null }),
    },
    transform: {
      visibility,
      read: ({ pos, group, heading, speed }) => ({
        position: pos.toArray(),
        rotation: group.quaternion.toArray(),
        heading,
        speed,
      }),
    },
    condition: { visibility, read: ({ hp, sinking, sinkT, maxHp }) => ({ hp, sinking, sinkT, maxHp }) },
    occupants,
  },
} satisfies StateSchema<Boat, ReplicationSource, Character>;
