import type { BoatCraft } from '../characters/craft.ts';
import type { Person } from '../characters/person.ts';
import type { Pile } from '../inventory/pickups/pile.ts';
import type { HasMode } from '../world.ts';

/** What the interact key does now. */
export interface Interaction {
  /** Shown to the player. */
  readonly label: string;
  run(): unknown;
}

export interface InteractionHooks {
  /** The running mode's own offer, a shop's say. */
  interaction(person: Person): Interaction | undefined;
}

interface Offers {
  interaction(person: Person): Interaction | undefined;
}

/** Everything in a world that people can use. */
export interface InteractionWorld extends HasMode<InteractionHooks> {
  readonly doors: Offers;
  readonly objects: Offers;
  readonly pickups: {
    nearest(person: Person): Pile | undefined;
    collect(person: Person, pile: Pile): boolean;
  };
  readonly boats: readonly BoatCraft[];
  lineOfSight(from: Person['pos'], to: Person['pos']): boolean;
}
