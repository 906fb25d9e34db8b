import type { V } from '#core/vector.ts';
import type { DeckSpot, RideableBoat } from '#simulation/characters/rideables.ts';
import type { CharacterState } from '../characters/characterState.ts';
import type { Pile } from '../inventory/pickups/pile.ts';
import type { HasCharacters, HasMode, HasRays, VehicleHull } from '../world.ts';

/** An action offered on the interact key. */
export interface Interaction {
  /** Shown to the player. */
  readonly label: string;
  run(): unknown;
}

/** An interaction with something that a character may look at. */
export interface PlacedInteraction extends Interaction {
  readonly at: V;
}

export interface InteractionHooks {
  /** The mode's own interaction, such as a shop. */
  interaction(character: CharacterState): Interaction | undefined;
}

interface Offers {
  interaction(character: CharacterState): Interaction | undefined;
}

export interface EnterableVehicle extends VehicleHull {
  readonly def: VehicleHull['def'] & { readonly name: string };
  admits(character: CharacterState): boolean;
  clearance(): number;
  deckSpot(): DeckSpot | undefined;
  distanceAlong(from: V, direction: V): number;
  freeSeat(): { readonly def: { readonly name: string } } | undefined;
  /** Takes the first free seat. */
  enter(character: CharacterState): boolean;
}

/** The sources of interactions in a world. */
export interface InteractionWorld extends HasMode<InteractionHooks>, HasCharacters<CharacterState>, HasRays {
  readonly doors: Offers;
  readonly objects: Offers;
  readonly pickups: {
    inReach(character: CharacterState): readonly Pile[];
    collect(character: CharacterState, pile: Pile): boolean;
  };
  readonly vehicles: readonly EnterableVehicle[];
  readonly boats: readonly RideableBoat[];
  /** Set by a host that wants to know when nothing of a pile fits. */
  readonly onNoRoom: ((character: CharacterState) => void) | undefined;
  openScreen(participant: object | undefined, screen: string, args: Readonly<Record<string, unknown>>): void;
  lineOfSight(from: CharacterState['pos'], to: CharacterState['pos']): boolean;
}
