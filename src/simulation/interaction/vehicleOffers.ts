import type { CharacterState } from '../characters/characterState.ts';
import type { Interaction, InteractionWorld } from './interactionWorld.ts';

/** Metres beyond the vehicle's radius, and above what is below it. */
const REACH = 3;
const MAX_CLEARANCE = 3;

/** The first vehicle in reach that admits the character and has a free seat. */
export function offerVehicle(
  character: CharacterState,
  { vehicles }: InteractionWorld,
): Interaction | undefined {
  if (character.state !== 'ground') return undefined;
  for (const vehicle of vehicles) {
    const { pos, def } = vehicle;
    if (Math.hypot(pos.x - character.pos.x, pos.z - character.pos.z) > def.radius + REACH) continue;
    const seat = vehicle.admits(character) && vehicle.clearance() <= MAX_CLEARANCE && vehicle.freeSeat();
    if (seat) return { label: `Get in: ${def.name} (${seat.def.name})`, run: () => vehicle.enter(character) };
  }
  return undefined;
}
