import type { CharacterState } from '../characters/characterState.ts';
import { offerBoarding, offerSeat, offerStanding } from './boatOffers.ts';
import type { Interaction, InteractionWorld } from './interactionWorld.ts';
import { offerBody, offerPile } from './lootOffers.ts';
import { offerVehicle } from './vehicleOffers.ts';

type Offer = (character: CharacterState, world: InteractionWorld) => Interaction | undefined;

/** In priority order: the first that applies wins. */
const OFFERS: readonly Offer[] = [
  offerStanding,
  (character, { guard, mode }) =>
    guard.run('The mode hook interaction', () => mode?.interaction?.(character), undefined),
  (character, { doors }) => doors.interaction(character),
  (character, { objects }) => objects.interaction(character),
  offerVehicle,
  offerPile,
  offerBody,
  offerSeat,
  offerBoarding,
];

/** The interact key's current action for a character, if any. */
export function findInteraction(character: CharacterState, world: InteractionWorld): Interaction | undefined {
  if (!character.alive || !character.capabilities.items) return undefined;
  for (const offer of OFFERS) {
    const interaction = offer(character, world);
    if (interaction) return interaction;
  }
  return undefined;
}
