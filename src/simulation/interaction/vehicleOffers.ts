import type { CharacterState } from '../characters/characterState.ts';
import type { Interaction, InteractionWorld } from './interactionWorld.ts';

/** Metres beyond the vehicle's radius, and above the terrain. */
const REACH = 3;
const MAX_ALTITUDE = 3;

/** The first vehicle in reach that admits the character and has a free seat. */
export function offerVehicle(
  person: CharacterState,
  { vehicles }: InteractionWorld,
): Interaction | undefined {
  if (person.state !== 'ground') return undefined;
  for (const vehicle of vehicles) {
    const { pos, def } = vehicle;
    if (Math.hypot(pos.x - person.pos.x, pos.z - person.pos.z) > def.radius + REACH) continue;
    const seat = vehicle.admits(person) && vehicle.altitude() <= MAX_ALTITUDE && vehicle.freeSeat();
    if (seat) return { label: `Get in: ${def.name} (${seat.def.name})`, run: () => vehicle.enter(person) };
  }
  return undefined;
}
