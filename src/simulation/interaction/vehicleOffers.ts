import { CHARACTER } from '#content/stock/character.ts';
import { flatDistance } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '../characters/characterState.ts';
import type { EnterableVehicle, Interaction, InteractionWorld } from './interactionWorld.ts';

/** Metres beyond the vehicle's radius, and above what is below it. */
const REACH = 3;
const MAX_CLEARANCE = 3;
/** Metres above the vehicle, or below its floor. From a roof, nobody gets into a car in the street. */
const MAX_STEP = 2.5;
/** Metres above the feet. People get in over a fence, but not through a wall. */
const WALL_HEIGHT = 1.6;
/** Metres added for vehicles that the character doesn't look at, so that they come last. */
const UNSEEN = 100;

/** The free vehicle in reach that the character looks at, or else the nearest. */
export function offerVehicle(character: CharacterState, world: InteractionWorld): Interaction | undefined {
  const { boat, pos, state } = character;
  if (state !== 'ground' && state !== 'deck') return undefined;
  const look = character.lookDir(new V()).setY(0).normalize();
  let best: Interaction | undefined;
  let closest = Infinity;
  for (const vehicle of world.vehicles) {
    const { def } = vehicle;
    const away = flatDistance(vehicle.pos, pos);
    if (away > def.radius + REACH || !vehicle.admits(character)) continue;
    if (boat ? vehicle.deckSpot()?.boat !== boat : !isLevel(vehicle, pos)) continue;
    const distance = Math.min(vehicle.distanceAlong(pos, look), UNSEEN + away);
    const seat = distance < closest && vehicle.freeSeat();
    if (!seat || isBehindWall(world, vehicle, pos)) continue;
    best = { label: `Get in: ${def.name} (${seat.def.name})`, run: () => vehicle.enter(character) };
    closest = distance;
  }
  return best;
}

/** Whether a wall stands before the side of the vehicle that faces the point. People get past a post or a tree. */
function isBehindWall(world: InteractionWorld, vehicle: EnterableVehicle, pos: V): boolean {
  const ahead = vehicle.pos.clone().sub(pos).setY(0);
  const distance = Math.min(ahead.length(), vehicle.distanceAlong(pos, ahead.normalize()));
  const left = new V(ahead.z, 0, -ahead.x);
  return [0, CHARACTER.radius, -CHARACTER.radius].every((aside) => {
    const from = pos.clone().addScaledVector(left, aside);
    from.y += WALL_HEIGHT;
    return world.rayStatic(from, ahead, distance) !== undefined;
  });
}

function isLevel(vehicle: EnterableVehicle, { y }: V): boolean {
  const clearance = vehicle.clearance();
  const floor = vehicle.pos.y - clearance;
  return clearance <= MAX_CLEARANCE && y <= vehicle.pos.y + MAX_STEP && y >= floor - MAX_STEP;
}
