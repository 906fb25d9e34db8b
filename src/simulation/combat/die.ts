import { CHARACTER } from '#content/stock/character.ts';
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { stand } from '../characters/boats.ts';
import type { BoatCraft, VehicleCraft } from '../characters/craft.ts';
import { leaveVehicle } from '../characters/leaveVehicle.ts';
import type { Person } from '../characters/person.ts';
import { waterDepth } from '../characters/water.ts';

/** Radians, and metres from the low end of the deck: a body lies along its boat. */
const LAID_OUT = { yaw: Math.PI, room: 1.6 };
/** Metres from a vehicle to who fell out of it, and from its middle to its side where nobody says. */
const BESIDE = 1.2;
const HALF_VEHICLE = 3;
/** Metres above the ground. */
const DROPPED = 0.1;

/** Ends a life where it is; the body stays. Who is dead already doesn't die again. */
export function die(person: Person): void {
  if (!person.alive) return;
  person.health = 0;
  if (person.inVehicle && person.vehicle) fallOut(person, person.vehicle);
  else fall(person);
  person.world.onCharacterDied(person);
}

function fall(person: Person): void {
  if (person.state === 'seat') stand(person);
  person.diedOn = placeOfDeath(person);
  person.setState('dead');
  if (person.diedOn === 'boat' && person.boat) layOut(person, person.boat);
  person.model.setHeld();
  person.lootable = person.diedOn !== 'water';
}

function placeOfDeath(person: Person): 'boat' | 'water' | 'ground' {
  if (person.aboard) return 'boat';
  const isOverWater = person.state === 'air' && waterDepth(person) > CHARACTER.swimDepth;
  return person.state === 'swim' || isOverWater ? 'water' : 'ground';
}

function layOut(person: Person, { type: { deck, deckY } }: BoatCraft): void {
  const { local } = person;
  person.yaw = LAID_OUT.yaw;
  local.x = clamp(local.x, deck.minX, deck.maxX);
  local.y = deckY;
  local.z = clamp(local.z, deck.minZ + LAID_OUT.room, deck.maxZ);
}

const beside = new V();

/** The dead don't stay in their seats: the body is beside the vehicle, out of sight. */
function fallOut(person: Person, vehicle: VehicleCraft): void {
  const { world, pos } = person;
  const { heading, def } = vehicle;
  const away = (def.radius ?? def.width ?? HALF_VEHICLE) + BESIDE;
  beside.set(Math.cos(heading), 0, -Math.sin(heading)).multiplyScalar(away).add(vehicle.pos);
  const { x, y, z } = world.openSpot(
    beside.x,
    beside.z,
    world.groundHeight(beside.x, beside.z, vehicle.pos.y),
  );
  const water = world.waveHeight(x, z);
  const isDeep = water - y > CHARACTER.swimDepth;

  person.deathContext = { vehicleDestroyed: !vehicle.alive, vehicleType: vehicle.typeId };
  leaveVehicle(person);
  pos.set(x, isDeep ? water : y + DROPPED, z);
  person.diedOn = vehicle.alive ? (isDeep ? 'water' : 'ground') : 'vehicle';
  person.setState('dead');
  person.model.group.visible = false;
}
