import { isColor } from '#core/checks.ts';
import { V } from '#core/vector.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { ChassisKind } from '#simulation/controls/vehicleController.ts';
import { feetOf } from '#simulation/inventory/feet.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';
import { assignVehicleController } from '#simulation/vehicles/dynamics/assignVehicleController.ts';
import { prepareVehicleController } from '#simulation/vehicles/host/controllerHost.ts';
import type { ActorRef } from '../characters/actorHandles.ts';
import type { ServiceContext } from '../serviceContext.ts';
import type { Spot } from '../spot.ts';
import { removeVehicle } from './removeVehicle.ts';

type Craft = Vehicle | Boat;

/** Ground vehicles, aircraft and boats. */
export interface VehicleServices {
  /** The definition of a vehicle type. */
  definition(type: string): object;
  /** The types that can be created. */
  list(): string[];
  /** Resolves once the type's model is loaded. */
  ready(type: string): Promise<void>;
  create(type: string, options?: VehicleOptions): Craft;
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

interface VehicleOptions {
  /** The stock tank, helicopter and jet admit nobody else. Defaults to "neutral". */
  readonly team?: string;
  readonly color?: number;
  /** Defaults to the map's start. */
  readonly at?: Spot;
  /** Radians; 0 faces +Z. */
  readonly heading?: number;
  /** The id of a vehicle controller, in place of the kind's own. */
  readonly controller?: string;
}

interface VehicleFacts {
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

const DEFAULT_COLOR = 0x556655;
/** Metres. */
const REACH = 5;
const MAX_REACH = 10;
/** Default speed in m/s from which a character can't leave a boat. */
const MAX_EXIT_SPEED = 4;

export function createVehicleServices(context: ServiceContext): VehicleServices {
  const { world, active, actor, vehicle, duration } = context;
  const isBoat = (craft: Craft): craft is Boat => world.boats.includes(craft as Boat);

  const { vehicleDefinitions: types } = world;
  return Object.freeze<VehicleServices>({
    definition(type) {
      active();
      return types.get(type);
    },
    list() {
      active();
      return types.list();
    },
    ready(type) {
      active();
      return types.ready(type);
    },
    create: (type, options = {}) => createVehicle(context, type, options),
    all({ team, kind, alive = false } = {}) {
      active();
      return [...world.vehicles, ...world.boats].filter(
        (craft) =>
          !craft.removed &&
          (team == null || craft.team === team) &&
          (kind == null || craft.kind === kind) &&
          (!alive || craft.alive),
      );
    },
    inspect: (value) => factsOf(vehicle(value), world.replication.id(value)),
    enter(who, value, { seat, reach = REACH } = {}) {
      const character = actor(who);
      const craft = vehicle(value);
      if (duration(reach) > MAX_REACH)
        throw new Error(`Vehicle boarding reach is at most ${MAX_REACH} meters`);
      if (seat != null && !(Number.isInteger(seat) && seat >= 0 && seat < craft.seats.length)) {
        throw new Error('Unknown vehicle seat');
      }
      const feet = feetOf(character, new V());
      // Whoever was just placed in deep water only rises from its ground in the next step.
      const isJustPlaced = character.stateT === 0;
      if (isBoat(craft) && isJustPlaced) feet.y = Math.max(feet.y, world.waveHeight(feet.x, feet.z));
      const isFar = feet.distanceTo(craft.pos) > reach;
      if (!character.alive || character.inVehicle || character.aboard || isFar) return false;
      return isBoat(craft)
        ? boardBoat(character, craft, seat)
        : craft.enter(character, craft.seats[seat ?? -1]);
    },
    exit(who) {
      const character = actor(who);
      if (character.aboard && character.boat) {
        const boat = vehicle(character.boat) as Boat;
        if (Math.abs(boat.speed) >= (boat.type.exit?.maxSpeed ?? MAX_EXIT_SPEED)) return false;
        character.placeOnGround(boat.exitSpot());
        return true;
      }
      return character.inVehicle && (vehicle(character.vehicle) as Vehicle).exit(character);
    },
    remove: (value) => removeVehicle(world, vehicle(value)),
  });
}

function createVehicle(
  { world, active, point }: ServiceContext,
  type: string,
  options: VehicleOptions,
): Craft {
  const {
    team = 'neutral',
    color = DEFAULT_COLOR,
    at = world.map.startSpot(),
    heading = 0,
    controller,
  } = options;
  active();
  if (!world.vehicleDefinitions.has(type)) {
    throw new Error(`Unknown vehicle type: ${type}. Use game.catalog.list("vehicles")`);
  }
  if (typeof team !== 'string' || team === '' || !Number.isFinite(heading) || !isColor(color)) {
    throw new Error('Vehicle needs a team, finite heading in radians and color 0x000000–0xffffff');
  }
  if (controller === undefined) return world.addVehicle(type, team, color, point(at), heading);
  if (!world.physics) throw new Error('Vehicle controllers require the physics engine');
  // First, so that a bad controller leaves no vehicle behind.
  const memory = prepareVehicleController(
    { world, kind: world.vehicleDefinitions.get(type).kind },
    controller,
  );
  const created = world.addVehicle(type, team, color, point(at), heading);
  assignVehicleController(world, created, controller, memory);
  return created;
}

/** Boards the boat at the seat's standing spot, then sits down. */
function boardBoat(character: Character, boat: Boat, index?: number): boolean {
  const seat = index == null ? boat.seats.find(({ occupant }) => !occupant) : boat.seats[index];
  if (!boat.afloat || !seat || seat.occupant) return false;
  return character.board(boat, seat.standSpot) && character.sit(seat);
}

function factsOf(craft: Craft, id: number | undefined): VehicleFacts {
  const { typeId, kind, team, alive, health, maxHealth, pos, heading, seats, speed } = craft;
  return {
    id,
    type: typeId,
    kind,
    team,
    alive,
    health,
    maxHealth,
    heading,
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
