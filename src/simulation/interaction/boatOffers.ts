import { V } from '#core/vector.ts';
import { climb, sit, stand } from '../characters/boats.ts';
import type { BoatCraft, BoatSeat } from '../characters/craft.ts';
import type { Person } from '../characters/person.ts';
import type { Interaction, InteractionWorld } from './interactionWorld.ts';

/** Metres from the eye to a seat, and from its middle to the line of sight. */
const SEAT = { reach: 3.2, aside: 0.65, middle: 0.2 };
/** Metres that a deck may be above or below who boards from land. */
const GANGWAY = 2.5;

export const offerStanding = (person: Person): Interaction | undefined =>
  person.state === 'seat' ? { label: 'Stand up', run: () => stand(person) } : undefined;

/** The free seat that somebody on deck looks at. */
export function offerSeat(person: Person, world: InteractionWorld): Interaction | undefined {
  const { boat } = person;
  if (person.state !== 'deck' || !boat) return undefined;
  const eye = person.eyeWorld(new V());
  const look = person.lookDir(new V());
  const middle = new V();
  const aside = new V();
  let best: BoatSeat | undefined;
  let closest = SEAT.reach;
  for (const seat of boat.seats) {
    if (seat.occupant) continue;
    boat.toWorld(aside.copy(seat.pos).setY(seat.pos.y + SEAT.middle), middle);
    const along = aside.subVectors(middle, eye).dot(look);
    if (along < 0 || along > closest || aside.addScaledVector(look, -along).length() >= SEAT.aside) continue;
    if (!world.lineOfSight(eye, middle)) continue;
    best = seat;
    closest = along;
  }
  return best && { label: best.helm ? 'Sit and steer' : 'Sit', run: () => sit(person, best) };
}

/** The nearest boat that somebody in the water or at its side can climb onto. */
export function offerBoarding(person: Person, { boats }: InteractionWorld): Interaction | undefined {
  const { state, pos } = person;
  if (state !== 'swim' && state !== 'ground') return undefined;
  let best: BoatCraft | undefined;
  let closest = Infinity;
  for (const boat of boats) {
    const { x, y, z } = boat.group.position;
    const away = Math.hypot(x - pos.x, z - pos.z);
    if (away >= closest || (state === 'ground' && Math.abs(y - pos.y) > GANGWAY)) continue;
    if (!boat.climbSpot(pos)) continue;
    best = boat;
    closest = away;
  }
  return best && { label: state === 'swim' ? 'Climb aboard' : 'Board boat', run: () => climb(person, best) };
}
