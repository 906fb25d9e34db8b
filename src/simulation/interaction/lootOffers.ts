import { INVENTORY } from '#content/stock/inventory.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '../characters/characterState.ts';
import { lootableNear } from '../inventory/loot.ts';
import { FLOAT_HEIGHT, type Pile, worldPos } from '../inventory/pickups/pile.ts';
import { reachProblem } from '../inventory/service/resolveTarget.ts';
import type { InteractionWorld, PlacedInteraction } from './interactionWorld.ts';

/** What `onNoRoom` tells a player. */
export const NO_ROOM = 'No room in your pockets';

/** Takes what fits from a pile. Returns whether anything was taken. */
export const pickUp = (character: CharacterState, pile: Pile, { pickups }: InteractionWorld): boolean =>
  pickups.collect(character, pile);

const hasFreeHands = ({ state }: CharacterState): boolean =>
  state === 'ground' || state === 'deck' || state === 'swim';

/** All in view: one that has no room in the pockets must not hide those beside it. Without any, the nearest. */
export function offerPiles(character: CharacterState, world: InteractionWorld): PlacedInteraction[] {
  if (!hasFreeHands(character)) return [];
  const piles = world.pickups.inReach(character);
  const inView = piles.filter((pile) => !reachProblem(world, character, worldPos(pile, new V())));
  return (inView.length > 0 ? inView : piles.slice(0, 1)).map((pile) => {
    const at = worldPos(pile, new V());
    if (pile.spin) at.y += FLOAT_HEIGHT;
    const more = pile.items.length > 1 ? ` (+${pile.items.length - 1})` : '';
    return {
      at,
      label: `Pick up ${pile.def.name}${more}`,
      run() {
        if (!pickUp(character, pile, world)) world.onNoRoom?.(character);
      },
    };
  });
}

const anyItem = (): boolean => true;

export function offerBodies(character: CharacterState, world: InteractionWorld): PlacedInteraction[] {
  if (!character.isPlayer || !hasFreeHands(character)) return [];
  const bodies = lootableNear(world, character.pos, INVENTORY.lootReach, anyItem);
  // Swimmers need the key to climb aboard.
  const isHidden = ({ corpse }: CharacterState): boolean => character.state === 'swim' && !!corpse?.boat;
  const inView = bodies.filter(({ body, pos }) => !isHidden(body) && !reachProblem(world, character, pos));
  const { participant } = character;
  return inView.map(({ body, pos: at }) => {
    const isOwn = participant !== undefined && body.corpse?.participant === participant;
    const name = isOwn ? 'your body' : body.name || 'body';
    return {
      at,
      label: `Search ${name}`,
      run: () => world.openScreen(participant, 'inventory', { body }),
    };
  });
}
