import { V } from '#core/vector.ts';
import type { CharacterState } from '../characters/characterState.ts';
import { offerBoarding, offerSeat, offerStanding } from './boatOffers.ts';
import type { Interaction, InteractionWorld, PlacedInteraction } from './interactionWorld.ts';
import { offerBody, offerPiles } from './lootOffers.ts';
import { offerVehicle } from './vehicleOffers.ts';

type Offer<Offered = Interaction> = (
  character: CharacterState,
  world: InteractionWorld,
) => Offered | undefined;

/** In priority order: the first that applies wins. */
const OFFERS: readonly Offer[] = [
  offerStanding,
  (character, { guard, mode }) =>
    guard.run('The mode hook interaction', () => mode?.interaction?.(character), undefined),
  (character, { doors }) => doors.interaction(character),
  (character, { objects }) => objects.interaction(character),
  offerVehicleOrLoot,
  offerInView,
  offerBoarding,
];

/** Things that may be close together, as in a boat. */
const PLACED_OFFERS: readonly Offer<PlacedInteraction | readonly PlacedInteraction[]>[] = [
  offerPiles,
  offerBody,
  offerSeat,
  // On land, it would win over whatever lies at one's feet.
  (character, world) => (character.state === 'swim' ? offerBoarding(character, world) : undefined),
];

/** Radians from the line of sight within which loot is offered, and not the vehicle beside or below it. */
const MAX_LOOT_ASIDE = 0.2;

function offerVehicleOrLoot(character: CharacterState, world: InteractionWorld): Interaction | undefined {
  const vehicle = offerVehicle(character, world);
  if (!vehicle) return undefined;
  return offerInView(character, world, MAX_LOOT_ASIDE) ?? offerSeat(character, world) ?? vehicle;
}

/** The one nearest to the character's line of sight. */
function offerInView(
  character: CharacterState,
  world: InteractionWorld,
  maxAside = Infinity,
): Interaction | undefined {
  const eye = character.eyeWorld(new V());
  const look = character.lookDir(new V());
  const aside = ({ at }: PlacedInteraction): number => at.clone().sub(eye).angleTo(look);
  return PLACED_OFFERS.flatMap((offer) => offer(character, world) ?? [])
    .filter((offer) => aside(offer) <= maxAside)
    .sort((a, b) => aside(a) - aside(b))[0];
}

/** The interact key's current action for a character, if any. */
export function findInteraction(character: CharacterState, world: InteractionWorld): Interaction | undefined {
  if (!character.alive || !character.capabilities.items) return undefined;
  for (const offer of OFFERS) {
    const interaction = offer(character, world);
    if (interaction) return interaction;
  }
  return undefined;
}
