import { CHARACTER } from '#content/stock/character.ts';
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { RideableBoat, RideableVehicle } from '#simulation/characters/rideables.ts';
import type { CharacterState } from '../characters/characterState.ts';
import { stand } from '../characters/movement/boats.ts';
import { leaveVehicle } from '../characters/movement/leaveVehicle.ts';
import { waterDepth } from '../characters/movement/water.ts';
import { startRagdoll } from './startRagdoll.ts';

/** A corpse lies along its boat: its yaw in radians, and its minimum distance from the deck's `minZ` in metres. */
const DECK_CORPSE = { yaw: Math.PI, room: 1.6 };
/** Metres between a vehicle and an ejected body. */
const EJECT_GAP = 1.2;
/** Metres above the ground. */
const EJECT_HEIGHT = 0.1;

/** Kills a character in place, leaving its body. Does nothing if it is already dead. */
export function die(person: CharacterState): void {
  if (!person.alive) return;
  person.health = 0;
  if (person.inVehicle && person.vehicle) dieInVehicle(person, person.vehicle);
  else dieInPlace(person);
  person.world.onCharacterDied(person);
}

/** Writes the world position at which a dead character is searched, and returns it. */
export function lootPos({ corpse, boat, local, pos }: CharacterState, out: V): V {
  if (corpse && !corpse.removed) return out.copy(corpse.position);
  return boat ? boat.toWorld(local, out) : out.copy(pos);
}

function dieInPlace(person: CharacterState): void {
  if (person.state === 'seat') stand(person);
  person.diedOn = placeOfDeath(person);
  person.setState('dead');
  if (person.diedOn === 'boat' && person.boat) layOut(person, person.boat);
  person.model.setHeld();
  person.lootable = person.diedOn !== 'water';
  person.world.guard.run('The ragdoll of a character', () => startRagdoll(person), undefined);
}

function placeOfDeath(person: CharacterState): 'boat' | 'water' | 'ground' {
  if (person.aboard) return 'boat';
  const isOverWater = person.state === 'air' && waterDepth(person) > CHARACTER.swimDepth;
  return person.state === 'swim' || isOverWater ? 'water' : 'ground';
}

function layOut(person: CharacterState, { type: { deck, deckY } }: RideableBoat): void {
  const { local } = person;
  person.yaw = DECK_CORPSE.yaw;
  local.x = clamp(local.x, deck.minX, deck.maxX);
  local.y = deckY;
  local.z = clamp(local.z, deck.minZ + DECK_CORPSE.room, deck.maxZ);
}

const beside = new V();

/** Ejects the dead character from its seat and places the body, hidden, beside the vehicle. */
function dieInVehicle(person: CharacterState, vehicle: RideableVehicle): void {
  const { world, pos } = person;
  const { heading, def } = vehicle;
  const away = def.radius + EJECT_GAP;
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
  pos.set(x, isDeep ? water : y + EJECT_HEIGHT, z);
  person.diedOn = vehicle.alive ? (isDeep ? 'water' : 'ground') : 'vehicle';
  person.setState('dead');
  person.model.group.visible = false;
}
