// The round's vehicles: those of each side, which are replaced when lost, and the cars parked around town.
import { flatDistance, V } from '../../js/sdk/index.js';
import { nearestFirst, straightStreets } from './streets.js';

/** Types that aren't installed are left out. */
const GROUND_VEHICLES = ['zembrick-vehicles.pickup', 'zembrick-vehicles.apc', 'tank'];
/** The side colours in which some of these types also exist. */
const PAINTS = new Map([
  [0x3d6fb3, 'blue'],
  [0xc8553d, 'red'],
]);
const AIRCRAFT = { helipad: 'heli', runway: 'jet' };
/**
 * Metres that a jet starts up the street from its runway's spot. It takes off past the spot, over the sea: the other way,
 * street lights catch its wings.
 */
const TAKEOFF_RUN = 72;
/** NPCs leave the other kinds to players. */
const CREWED_KINDS = ['tank', 'heli'];
/** In m/s. */
const MAX_BOARDING_SPEED = 2;
/** Soldiers in a vehicle that stands wait so long for a player of their side who is on foot within so many metres. */
const WAITING = { seconds: 30, metres: 60 };
const CARS = ['zembrick-vehicles.car', 'zembrick-vehicles.car', 'brisco-truck.truck'];
const CAR_COLORS = [0xe8e4da, 0x2f7f86, 0xf2c14e, 0x5b8a3c, 0x4a5560, 0x8f3b52];
const PARKED_CARS = 14;
const REPLACE_AFTER_SECONDS = 45;
/** A vehicle that has been elsewhere without a driver for this long, and no player this close, returns to its spot. */
const ABANDONED = { seconds: 60, metres: 60 };
/** A replacement waits until no vehicle stands this close to its spot, in metres. People are pushed aside. */
const CLEARANCE = 5;

/** Where a jet starts on a runway whose spot faces up the street. */
function takeoffFrom(end) {
  const { heading } = end;
  if (heading === undefined) return { at: end, heading: 0 };
  const upStreet = new V(Math.sin(heading), 0, Math.cos(heading));
  return { at: end.clone().addScaledVector(upStreet, TAKEOFF_RUN), heading: heading + Math.PI };
}

export class MotorPool {
  constructor(game, sides) {
    this.game = game;
    /** Painted armoured cars withstand more bullets, so either both sides have them or neither. */
    this.paints = sides.every(({ color }) => PAINTS.has(color)) ? PAINTS : new Map();
    this.installed = new Set(game.vehicles.list());
    this.slots = [];
  }

  /**
   * Parks a side's ground vehicles in its streets, and its aircraft on the nearest helipad and runway. Types that exist in
   * the sides' colours come in them.
   */
  supply({ id: team, color, streets }, front) {
    if (streets.length === 0) return;
    const add = (model, place, end = place.at) => {
      const painted = `${model}-${this.paints.get(color)}`;
      const type = this.installed.has(painted) ? painted : model;
      if (this.installed.has(type))
        this.slots.push({ type, options: { team, color, ...place }, end, wait: 0, idle: 0, still: 0 });
    };
    GROUND_VEHICLES.forEach((type, index) => {
      const street = streets[index];
      if (street) add(type, street.parking(street.toward(front)));
    });
    for (const [place, type] of Object.entries(AIRCRAFT)) {
      const [at] = nearestFirst(this.game.map.places(place), streets[0].pos).filter(
        (spot) => !this.isReserved(spot),
      );
      if (at) add(type, place === 'runway' ? takeoffFrom(at) : { at, heading: at.heading ?? 0 }, at);
    }
  }

  /** Cars that anyone may take. `reserved` are the streets where soldiers spawn. */
  parkCars(reserved) {
    const { map, vehicles, random } = this.game;
    const pick = (list) => list[Math.floor(random() * list.length)];
    const types = CARS.filter((type) => this.installed.has(type));
    const streets = straightStreets(map).filter(
      ({ pos }) => !this.isReserved(pos) && !reserved.some((street) => street.pos.equals(pos)),
    );
    for (let n = 0; n < PARKED_CARS && streets.length > 0 && types.length > 0; n++) {
      const [street] = streets.splice(Math.floor(random() * streets.length), 1);
      const direction = street.axis.clone().multiplyScalar(pick([-1, 1]));
      vehicles.create(pick(types), { color: pick(CAR_COLORS), ...street.parking(direction) });
    }
  }

  /** The nearest tank or helicopter of a side that stands on the ground and has a free seat, among those that suit. */
  nearestOpenSeat(team, point, range, suits) {
    const isOpen = ({ vehicle }) =>
      vehicle?.alive &&
      !vehicle.removed &&
      vehicle.team === team &&
      CREWED_KINDS.includes(vehicle.kind) &&
      flatDistance(vehicle.pos, point) < range &&
      Math.abs(vehicle.pos.y - point.y) < CLEARANCE &&
      this.game.vehicles.inspect(vehicle).speed < MAX_BOARDING_SPEED &&
      vehicle.seats.some(({ occupant }) => !occupant) &&
      !this.isReservedForPlayer(vehicle) &&
      suits(vehicle);
    return nearestFirst(
      this.slots.filter(isOpen).map(({ vehicle }) => vehicle),
      point,
    )[0];
  }

  /** Whether a vehicle of either side stands at a point, or takes off over it. */
  isReserved(point) {
    return this.slots.some(({ options: { at }, end }) => {
      const run = end.clone().sub(at);
      const along = run.lengthSq() && run.dot(new V().subVectors(point, at)) / run.lengthSq();
      const nearest = run.multiplyScalar(Math.min(1, Math.max(0, along))).add(at);
      return flatDistance(nearest, point) < 2 * CLEARANCE;
    });
  }

  update(dt) {
    const { vehicles } = this.game;
    for (const slot of this.slots) {
      const { vehicle } = slot;
      if (vehicle?.alive && !vehicle.removed) {
        this.yieldToPlayer(vehicle);
        const isStill =
          vehicle.speed() < MAX_BOARDING_SPEED && !vehicle.crew.some(({ isPlayer }) => isPlayer);
        slot.still = isStill ? slot.still + dt : 0;
        if (!this.isAbandoned(slot, dt)) continue;
        vehicles.remove(vehicle);
        slot.wait = 0;
      }
      slot.wait -= dt;
      if (slot.wait > 0) continue;
      const { at } = slot.options;
      if (vehicles.all().some(({ pos }) => flatDistance(pos, at) < CLEARANCE)) continue;
      slot.vehicle = vehicles.create(slot.type, slot.options);
      slot.wait = REPLACE_AFTER_SECONDS;
      slot.idle = 0;
      slot.still = 0;
    }
  }

  /** Whether soldiers should leave a vehicle where it is: it is new, has just stopped, or was left by a player nearby. */
  waitsForPlayer(vehicle) {
    const slot = vehicle && this.slots.find((one) => one.vehicle === vehicle);
    return (
      slot !== undefined && slot.still > 0 && slot.still < WAITING.seconds && this.hasPlayerBeside(vehicle)
    );
  }

  /** Whether its driver's seat is free for a player beside it or one aboard, such as friends who change seats. */
  isReservedForPlayer(vehicle) {
    return !vehicle.driver && vehicle.crew.some(({ isPlayer }) => isPlayer) && this.hasPlayerBeside(vehicle);
  }

  hasPlayerBeside({ team, pos }) {
    return this.game.actors
      .observers()
      .some((one) => one.team === team && !one.inVehicle && flatDistance(one.pos, pos) < WAITING.metres);
  }

  /** An NPC pilot never lands to let a player out, so it gives its seat to one who gets in. */
  yieldToPlayer(vehicle) {
    const { driver, crew } = vehicle;
    const player = crew.find(({ isPlayer }) => isPlayer);
    if (vehicle.kind !== 'heli' || !player || !driver || driver.isPlayer) return;
    if (this.game.vehicles.exit(driver)) vehicle.enter(player, vehicle.seats[0]);
  }

  /** Call it once per step: it counts the time. */
  isAbandoned(slot, dt) {
    const { vehicle, options } = slot;
    const isLeft =
      !vehicle.driver &&
      flatDistance(vehicle.pos, options.at) > CLEARANCE &&
      !this.game.actors.observers().some(({ pos }) => flatDistance(pos, vehicle.pos) < ABANDONED.metres);
    slot.idle = isLeft ? slot.idle + dt : 0;
    return slot.idle > ABANDONED.seconds;
  }
}
