import { INVENTORY } from '#content/stock/inventory.ts';
import type { CharacterState } from '../characters/characterState.ts';
import { lootableNear } from '../inventory/loot.ts';
import type { Pile } from '../inventory/pickups/pile.ts';
import { reachProblem } from '../inventory/service/resolveTarget.ts';
import type { Interaction, InteractionWorld } from './interactionWorld.ts';

/** What `onNoRoom` tells a player. */
export const NO_ROOM = 'No room in your pockets';

/** Takes what fits from a pile. Returns whether anything was taken. */
export const pickUp = (character: CharacterState, pile: Pile, { pickups }: InteractionWorld): boolean =>
  pickups.collect(character, pile);

export function offerPile(character: CharacterState, world: InteractionWorld): Interaction | undefined {
  const { state } = character;
  if (state !== 'ground' && state !== 'deck' && state !== 'swim') return undefined;
  const pile = world.pickups.nearest(character);
  if (!pile) return undefined;
  const more = pile.items.length > 1 ? ` (+${pile.items.length - 1})` : '';
  return {
    label: `Pick up ${pile.def.name}${more}`,
    run() {
      if (!pickUp(character, pile, world)) world.onNoRoom?.(character);
    },
  };
}

const anyItem = (): boolean => true;

export function offerBody(character: CharacterState, world: InteractionWorld): Interaction | undefined {
  if (!character.isPlayer || character.state !== 'ground') return undefined;
  const bodies = lootableNear(world, character.pos, INVENTORY.lootReach, anyItem);
  const body = bodies.find(({ pos }) => !reachProblem(world, character, pos))?.body;
  if (!body) return undefined;
  const { participant } = character;
  const isOwn = participant !== undefined && body.corpse?.participant === participant;
  const name = isOwn ? 'your body' : body.name || 'body';
  return {
    label: `Search ${name}`,
    run: () => world.openScreen(character.participant, 'inventory', { body }),
  };
}
