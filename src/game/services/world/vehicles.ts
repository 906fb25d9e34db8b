import { V } from '#core/vector.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { ChassisKind } from '#simulation/controls/vehicleController.ts';
import { feetOf } from '#simulation/inventory/feet.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';
import type { ActorRef } from '../characters/actorHandles.ts';
import type { ServiceContext } from '../serviceContext.ts';
import type { Spot } from '../spot.ts';
import { removeCraft } from './removeCraft.ts';

type Craft = Vehicle | Boat;

/** Ground vehicles, aircraft and boats. */
export interface VehicleServices {
  /** The definition of a vehicle type. */
  definition(type: string): object;
  /** The types that can be created. */
  list(): string[];
  /** Resolves once the type's model is loaded. */
  ready(type: string): Promise<void>;
  create(type: string, options?: { readonly at?: Spot; readonly team?: unknown }): Craft;
  all(which?: { readonly team?: string; readonly kind?: ChassisKind; readonly alive?: boolean }): Craft[];
  inspect(vehicle: Craft): VehicleFacts;
  /** Seats a character that is within `reach` metres; defaults to the first free seat. */
  enter(
    actor: ActorRef,
    vehicle: Craft,
    options?: { readonly seat?: number; readonly reach?: number },
  ): boolean;
  /** Makes the character exit, unless the vehicle is moving too fast. */
  exit(actor: ActorRef): boolean;
  /** Removes the vehicle from the world, and places its occupants beside it. */
  remove(vehicle: Craft): void;
}

export interface VehicleFacts {
  readonly id: number | undefined;
  readonly type: string;
  readonly kind: ChassisKind;
  readonly team: string | undefined;
  readonly alive: boolean;
  readonly health: number;
  readonly maxHealth: number;
  readonly position: Spot;
  /** Radians; 0 faces +Z. */
  readonly heading: number;
  /** m/s. */
  readonly speed: number;
  readonly seats: readonly { readonly index: number; readonly label: string; readonly occupied: boolean }[];
}

/** Metres. */
const REACH = 5;
const MOST_REACH = 10;
/** Gap in metres between the hull and an exiting character. */
const BESIDE = 1.2;
/** Default speed in m/s from which a character can't leave a boat. */
const TOO_FAST = 4;

export function vehicleFamily(context: ServiceContext): VehicleServices {
  const { world, active, actor, vehicle, duration } = context;
  const isBoat = (craft: Craft): craft is Boat => world.boats.includes(craft as Boat);
  const setDown = (person: Character, { pos: { x, y, z } }: Craft, radius: number): void =>
    person.placeOnGround(world.openSpot(x + radius + BESIDE, z, y));

  // No vehicle definitions are registered in the world yet.
  const unknown = (type: string): never => {
    active();
    throw new Error(`Unknown vehicle: ${type}`);
  };
  return Object.freeze<VehicleServices>({
    definition: unknown,
    list() {
      active();
      return [];
    },
    ready: async (type) => unknown(type),
    create(type) {
      active();
      throw new Error(`Unknown vehicle type: ${type}. Use game.catalog.list("vehicles")`);
    },
    all({ team, kind, alive = false } = {}) {
      active();
      return [...world.vehicles, ...world.boats].filter(
        (craft) =>
          !craft.removed &&
          (team === undefined || craft.team === team) &&
          (kind === undefined || craft.kind === kind) &&
          (!alive || craft.alive),
      );
    },
    inspect: (value) => factsOf(vehicle(value), world.replication.id(value)),
    enter(who, value, { seat, reach = REACH } = {}) {
      const person = actor(who);
      const craft = vehicle(value);
      if (duration(reach) > MOST_REACH)
        throw new Error(`Vehicle boarding reach is at most ${MOST_REACH} meters`);
      if (seat != null && !(Number.isInteger(seat) && seat >= 0 && seat < craft.seats.length)) {
        throw new Error('Unknown vehicle seat');
      }
      const isFar = feetOf(person, new V()).distanceTo(craft.pos) > reach;
      if (!person.alive || person.inVehicle || person.aboard || isFar) return false;
      return isBoat(craft) ? boardBoat(person, craft, seat) : craft.enter(person, craft.seats[seat ?? -1]);
    },
    exit(who) {
      const person = actor(who);
      if (person.aboard && person.boat) {
        const boat = vehicle(person.boat) as Boat;
        if (Math.abs(boat.speed) >= (boat.type.exit?.maxSpeed ?? TOO_FAST)) return false;
        setDown(person, boat, boat.type.radius);
        return true;
      }
      return person.inVehicle && ((vehicle(person.vehicle) as Vehicle).exit?.(person) ?? false);
    },
    remove: (value) => removeCraft(world, vehicle(value)),
  });
}

/** Boards the boat at the seat's standing spot, then sits down. */
function boardBoat(person: Character, boat: Boat, index?: number): boolean {
  const seat = index == null ? boat.seats.find(({ occupant }) => !occupant) : boat.seats[index];
  if (!boat.afloat || !seat || seat.occupant) return false;
  return person.board(boat, seat.standSpot) && person.sit(seat);
}

function factsOf(craft: Craft, id: number | undefined): VehicleFacts {
  const { typeId, kind, team, alive, health, maxHealth, pos, heading, seats, speed } = craft;
  return {
    ...{ id, type: typeId, kind, team, alive, health, maxHealth, heading },
    position: { x: pos.x, y: pos.y, z: pos.z },
    speed: typeof speed === 'number' ? speed : (craft as Vehicle).speed(),
    seats: seats.map((seat, index) => ({
      index,
      label: seatName(seat) ?? `Seat ${index + 1}`,
      occupied: seat.occupant !== undefined,
    })),
  };
}

const seatName = (seat: Craft['seats'][number]): string | undefined => {
  if ('def' in seat) return seat.def.name;
  return seat.helm ? 'Helm' : undefined;
};
