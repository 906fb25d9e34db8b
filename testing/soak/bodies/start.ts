// Where a run begins: on foot, in the water, or beside a vehicle or a boat.
import { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { makeItem } from '#simulation/inventory/item.ts';
import { randomPlace } from './places.ts';

/** How many of the runs begin beside something to drive, on maps with roads and moorings. */
const RIDES = 0.1;
/** Metres from a moored boat at which its player swims. */
const BESIDE_BOAT = 2.2;
/** How many of the players hold a gun with a scope. */
const GUNS = 0.3;
const GUN = 'sniper50';
const COLOR = 0xb04a3a;

/** Puts the player down. Returns whether there is something to drive. */
export function randomStart(world: World, character: Character, random: () => number): boolean {
  if (random() < GUNS) {
    character.inv.add(makeItem(GUN));
    character.equipSlot(1);
  }
  if (random() < RIDES && world.map.layout.roads) {
    if (random() < 0.5) startAtVehicle(world, character, random);
    else startAtBoat(world, character, random);
    return true;
  }
  const { feet, yaw = random() * 2 * Math.PI, swims } = randomPlace(world.map, random);
  character.placeOnGround(feet);
  character.yaw = yaw;
  if (swims) character.enterWater();
  return false;
}

const pick = <Value>(values: readonly Value[], random: () => number): Value =>
  values[Math.floor(random() * values.length)] as Value;

function startAtVehicle(world: World, character: Character, random: () => number): void {
  const { x, z, conn } = pick(world.map.layout.roads ?? [], random);
  const types = world.vehicleDefinitions
    .list()
    .filter((id) => ['car', 'tank'].includes(world.vehicleDefinitions.get(id).kind));
  const heading = conn.n || conn.s ? 0 : Math.PI / 2;
  const place = new V(x, world.map.heightAt(x, z), z);
  const vehicle = world.addVehicle(pick(types, random), 'neutral', COLOR, place, heading);
  character.placeOnGround(vehicle.kind === 'boat' ? place : vehicle.exitSpot());
}

function startAtBoat({ map }: World, character: Character, random: () => number): void {
  const { x, z } = pick(map.boatSpots, random);
  const angle = random() * 2 * Math.PI;
  const [swimX, swimZ] = [x + Math.sin(angle) * BESIDE_BOAT, z + Math.cos(angle) * BESIDE_BOAT];
  character.placeOnGround(new V(swimX, map.heightAt(swimX, swimZ), swimZ));
  character.enterWater();
}
