import type { Person } from '../characters/person.ts';
import { offerBoarding, offerSeat, offerStanding } from './boatOffers.ts';
import type { Interaction, InteractionWorld } from './interactionWorld.ts';

type Offer = (person: Person, world: InteractionWorld) => Interaction | undefined;

/** The first that applies is what the key does. */
const OFFERS: readonly Offer[] = [
  offerStanding,
  (person, { guard, mode }) =>
    guard.run('The mode hook interaction', () => mode?.interaction?.(person), undefined),
  (person, { doors }) => doors.interaction(person),
  (person, { objects }) => objects.interaction(person),
  offerPile,
  offerSeat,
  offerBoarding,
];

/** What the interact key does for somebody now, if anything. */
export function findInteraction(person: Person, world: InteractionWorld): Interaction | undefined {
  if (!person.alive || !person.capabilities.items) return undefined;
  for (const offer of OFFERS) {
    const interaction = offer(person, world);
    if (interaction) return interaction;
  }
  return undefined;
}

function offerPile(person: Person, { pickups }: InteractionWorld): Interaction | undefined {
  const { state } = person;
  if (state !== 'ground' && state !== 'deck' && state !== 'swim') return undefined;
  const pile = pickups.nearest(person);
  if (!pile) return undefined;
  const more = pile.items.length > 1 ? ` (+${pile.items.length - 1})` : '';
  return { label: `Pick up ${pile.def.name}${more}`, run: () => pickups.collect(person, pile) };
}
