import type { V } from '#core/vector.ts';
import type { CharacterState } from '../characterState.ts';

/** Writes the velocity in the world, which aboard a vehicle or boat is that of the craft. */
export function velocityOf(character: CharacterState, out: V): V {
  const { state, aboard, vehicle, boat, vel, moveVel } = character;
  if (state === 'vehicle' && vehicle) return out.copy(vehicle.vel);
  if (aboard && boat) return boat.velocity(out);
  if (state === 'air') return out.copy(vel);
  return state === 'swim' || state === 'ground' ? out.copy(moveVel) : out.set(0, 0, 0);
}
