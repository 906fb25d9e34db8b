import { V } from '#core/vector.ts';
import { callMode } from '../callMode.ts';
import type { CharacterState } from '../characters/characterState.ts';
import { offerBoarding, offerSeat, offerStanding } from './boatOffers.ts';
import type { Interaction, InteractionWorld, PlacedInteraction } from './interactionWorld.ts';
import { offerBodies, offerPiles } from './lootOffers.ts';
import { offerVehicle } from './vehicleOffers.ts';

type Offer = (character: CharacterState, world: InteractionWorld) => Interaction | undefined;

/** In priority order: the first that applies wins. */
const OFFERS: readonly Offer[] = [
  offerStanding,
  (character, world) => callMode(world, 'interaction', character),
  (character, { doors }) => doors.interaction(character),
  (character, { objects }) => objects.interaction(character),
  offerInView,
];

/** Radians from the line of sight within which loot is offered, and not the vehicle beside or below it. */
const MAX_LOOT_ASIDE = 0.2;

/** Of the things that may be close together, as in a boat, the one nearest to the character's line of sight. */
function offerInView(character: CharacterState, world: InteractionWorld): Interaction | undefined {
  const eye = character.eyeWorld(new V());
  const look = character.lookDir(new V());
  const aside = ({ at }: PlacedInteraction): number => at.clone().sub(eye).angleTo(look);
  const seat = offerSeat(character, world);
  const vehicle = seat ? undefined : offerVehicle(character, world);
  const boat = offerBoarding(character, world);
  const offers = [
    ...offerPiles(character, world),
    ...offerBodies(character, world),
    seat,
    // On land, it would win over whatever lies at one's feet.
    character.state === 'swim' ? boat : undefined,
  ];
  const [nearest] = offers.flatMap((offer) => offer ?? []).sort((a, b) => aside(a) - aside(b));
  const isLookedAt = nearest && aside(nearest) <= MAX_LOOT_ASIDE;
  return isLookedAt ? nearest : (vehicle ?? nearest ?? boat);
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
