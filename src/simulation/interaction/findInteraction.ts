import type { CharacterState } from '../characters/characterState.ts';
import { offerBoarding, offerSeat, offerStanding } from './boatOffers.ts';
import type { Interaction, InteractionWorld } from './interactionWorld.ts';
import { offerBody, offerPile } from './lootOffers.ts';
import { offerVehicle } from './vehicleOffers.ts';

type Offer = (person: CharacterState, world: InteractionWorld) => Interaction | undefined;

/** In priority order: the first that applies wins. */
const OFFERS: readonly Offer[] = [
  offerStanding,
  (person, { guard, mode }) =>
    guard.run('The mode hook interaction', () => mode?.interaction?.(person), undefined),
  (person, { doors }) => doors.interaction(person),
  (person, { objects }) => objects.interaction(person),
  offerVehicle,
  offerPile,
  offerBody,
  offerSeat,
  offerBoarding,
];

/** The interact key's current action for a character, if any. */
export function findInteraction(person: CharacterState, world: InteractionWorld): Interaction | undefined {
  if (!person.alive || !person.capabilities.items) return undefined;
  for (const offer of OFFERS) {
    const interaction = offer(person, world);
    if (interaction) return interaction;
  }
  return undefined;
}
