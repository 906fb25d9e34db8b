import { CHARACTER } from '#content/stock/character.ts';
import { clamp } from '#core/math.ts';
import type { V } from '#core/vector.ts';
import type { RideableBoat, RideableVehicle } from '#simulation/characters/rideables.ts';
import type { CharacterState } from '../characters/characterState.ts';
import { forgetBystander } from '../characters/deathCredit.ts';
import { stand } from '../characters/movement/boats.ts';
import { leaveVehicle } from '../characters/movement/leaveVehicle.ts';
import { waterDepth } from '../characters/movement/water.ts';
import { keepInHull } from '../corpses/body/bodyForm.ts';
import { describeDeath, type FatalHit } from './causeOfDeath.ts';
import { startRagdoll } from './startRagdoll.ts';

/** A corpse lies along its boat: its yaw in radians, and in metres its distance from the deck's `minZ` and half its width. */
const DECK_CORPSE = { yaw: Math.PI, room: 1.6, halfWidth: 0.3 };
/** Metres that a corpse takes up on a deck, and by which the next one is moved aside, in order of preference. */
const DECK_SPACE = { width: 0.4, length: 1.7, shifts: [0, 0.5, -0.5, 1, -1] };
/** Metres above the ground. */
const EJECT_HEIGHT = 0.1;

/** Kills a character in place, leaving its body. Does nothing if it is already dead, or a replica. */
export function die(character: CharacterState, hit?: FatalHit): void {
  if (!character.alive || character.remote) return;
  character.health = 0;
  character.causeOfDeath = describeDeath(character, hit);
  forgetBystander(character, hit?.attacker);
  if (character.inVehicle && character.vehicle) dieInVehicle(character, character.vehicle);
  else dieInPlace(character);
  character.world.onCharacterDied(character);
}

/** Writes the world position at which a dead character is searched, and returns it. */
export function lootPos({ corpse, boat, local, pos }: CharacterState, out: V): V {
  if (corpse && !corpse.removed) return out.copy(corpse.position);
  return boat ? boat.toWorld(local, out) : out.copy(pos);
}

function dieInPlace(character: CharacterState): void {
  if (character.state === 'seat') stand(character);
  character.diedOn = placeOfDeath(character);
  character.setState('dead');
  if (character.diedOn === 'boat' && character.boat) layOut(character, character.boat);
  character.model.setHeld();
  character.lootable = character.diedOn !== 'water';
  character.world.guard.run('The ragdoll of a character', () => startRagdoll(character), undefined);
}

function placeOfDeath(character: CharacterState): 'boat' | 'water' | 'ground' {
  if (character.aboard) return 'boat';
  const isOverWater = character.state === 'air' && waterDepth(character) > CHARACTER.swimDepth;
  return character.state === 'swim' || isOverWater ? 'water' : 'ground';
}

function layOut(character: CharacterState, boat: RideableBoat): void {
  const { local } = character;
  const { deck, deckY } = boat.type;
  // The hull would fling a body that is partly outside across the deck.
  const moveInside = (x: number): number => {
    local.x = clamp(x, deck.minX, deck.maxX);
    keepInHull(local, boat, DECK_CORPSE.halfWidth);
    return local.x;
  };
  character.yaw = DECK_CORPSE.yaw;
  local.y = deckY;
  local.z = clamp(local.z, deck.minZ + DECK_CORPSE.room, deck.maxZ);
  const start = moveInside(local.x);
  const isFree = (x: number): boolean =>
    ![...boat.passengers].some(
      (other) =>
        other !== character &&
        !other.alive &&
        Math.abs(other.local.x - x) < DECK_SPACE.width &&
        Math.abs(other.local.z - local.z) < DECK_SPACE.length,
    );
  const spots = DECK_SPACE.shifts.map((shift) => moveInside(start + shift));
  local.x = spots.find(isFree) ?? start;
}

/** Ejects the dead character from its seat and places the body, hidden, beside the vehicle. */
function dieInVehicle(character: CharacterState, vehicle: RideableVehicle): void {
  const { world, pos } = character;
  const spot = vehicle.exitSpot();
  const { x, z } = spot;
  const y = world.landingHeight(x, z, spot.y);
  const water = world.waveHeight(x, z);
  const isDeep = water - y > CHARACTER.swimDepth;

  character.deathContext = { vehicleDestroyed: !vehicle.alive, vehicleType: vehicle.typeId };
  leaveVehicle(character);
  pos.set(x, isDeep ? water : y + EJECT_HEIGHT, z);
  character.diedOn = vehicle.alive ? (isDeep ? 'water' : 'ground') : 'vehicle';
  character.diedIn = vehicle;
  character.setState('dead');
  // Other bodies appear as ragdolls.
  character.model.group.visible = vehicle.alive && character.body.visual !== undefined;
}
