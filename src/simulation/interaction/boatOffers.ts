import { USE_REACH } from '#content/stock/character.ts';
import { V } from '#core/vector.ts';
import type { RideableBoat, RideableBoatSeat } from '#simulation/characters/rideables.ts';
import type { CharacterState } from '../characters/characterState.ts';
import { climb, sit, stand } from '../characters/movement/boats.ts';
import type { Interaction, InteractionWorld, PlacedInteraction } from './interactionWorld.ts';

/** Metres: the tolerance from the view ray, and the height of the seat's centre. */
const SEAT = { aside: 0.65, middle: 0.2 };
/** Maximum height difference for boarding from land, in metres. */
const MAX_BOARDING_HEIGHT = 2.5;

export const offerStanding = (character: CharacterState): Interaction | undefined =>
  character.state === 'seat' ? { label: 'Stand up', run: () => stand(character) } : undefined;

/** The free seat that a character on deck is looking at. */
export function offerSeat(character: CharacterState, world: InteractionWorld): PlacedInteraction | undefined {
  const { boat } = character;
  if (character.state !== 'deck' || !boat) return undefined;
  const eye = character.eyeWorld(new V());
  const look = character.lookDir(new V());
  const middle = new V();
  const aside = new V();
  let best: RideableBoatSeat | undefined;
  let closest = USE_REACH;
  for (const seat of boat.seats) {
    if (seat.occupant) continue;
    boat.toWorld(aside.copy(seat.pos).setY(seat.pos.y + SEAT.middle), middle);
    const along = aside.subVectors(middle, eye).dot(look);
    if (along < 0 || along > closest || aside.addScaledVector(look, -along).length() >= SEAT.aside) continue;
    if (!world.lineOfSight(eye, middle)) continue;
    best = seat;
    closest = along;
  }
  return (
    best && {
      at: boat.toWorld(best.pos, new V()),
      label: best.helm ? 'Sit and steer' : 'Sit',
      run: () => sit(character, best),
    }
  );
}

/** The nearest boat that can be boarded from the water or the shore. */
export function offerBoarding(
  character: CharacterState,
  { boats }: InteractionWorld,
): PlacedInteraction | undefined {
  const { state, pos } = character;
  if (state !== 'swim' && state !== 'ground') return undefined;
  let best: RideableBoat | undefined;
  let at = pos;
  let closest = Infinity;
  for (const boat of boats) {
    const { x, y, z } = boat.group.position;
    const away = Math.hypot(x - pos.x, z - pos.z);
    if (away >= closest || (state === 'ground' && Math.abs(y - pos.y) > MAX_BOARDING_HEIGHT)) continue;
    const spot = boat.climbSpot(pos);
    if (!spot) continue;
    best = boat;
    at = boat.toWorld(spot, new V());
    closest = away;
  }
  return (
    best && {
      at,
      label: state === 'swim' ? 'Climb aboard' : 'Board boat',
      run: () => climb(character, best),
    }
  );
}
