import { INVENTORY } from '#content/stock/inventory.ts';
import type { CharacterState } from '../characters/characterState.ts';
import { lootableNear } from '../inventory/loot.ts';
import type { Pile } from '../inventory/pickups/pile.ts';
import type { Interaction, InteractionWorld } from './interactionWorld.ts';

/** Takes what fits from a pile. Returns whether anything was taken. */
export const pickUp = (person: CharacterState, pile: Pile, { pickups }: InteractionWorld): boolean =>
  pickups.collect(person, pile);

export function offerPile(person: CharacterState, world: InteractionWorld): Interaction | undefined {
  const { state } = person;
  if (state !== 'ground' && state !== 'deck' && state !== 'swim') return undefined;
  const pile = world.pickups.nearest(person);
  if (!pile) return undefined;
  const more = pile.items.length > 1 ? ` (+${pile.items.length - 1})` : '';
  return {
    label: `Pick up ${pile.def.name}${more}`,
    run() {
      if (!pickUp(person, pile, world)) world.onNoRoom?.(person);
    },
  };
}

const anyItem = (): boolean => true;

export function offerBody(person: CharacterState, world: InteractionWorld): Interaction | undefined {
  if (!person.isPlayer || person.state !== 'ground') return undefined;
  const body = lootableNear(world, person.pos, INVENTORY.lootReach, anyItem)[0]?.body;
  if (!body) return undefined;
  return {
    label: `Search ${body.name || 'body'}`,
    run: () => world.openScreen(person.participant, 'inventory', { body }),
  };
}
