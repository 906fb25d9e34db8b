import { AI } from '#content/stock/npcCombat.ts';
import { flatDistance } from '#core/math.ts';
import { lootableNear, takeUseful } from '../../inventory/loot.ts';
import type { Pile } from '../../inventory/pickups/pile.ts';
import type { AiState } from './aiState.ts';

const LOOT_REACH_METRES = 1.8;

const holdsGun = ({ cash, items }: Pile): boolean =>
  cash === undefined && items.some(({ def }) => def.kind === 'gun');

/** Gets an NPC without a usable gun one from the ground or from a body. Returns true while it is busy with that. */
export function fetchWeapon(ai: AiState, radius = AI.weaponSearchRadius): boolean {
  const { c, world } = ai;
  if (!c.capabilities.items || ai.profile?.allowLoot === false || c.usableGun()) return false;
  const { pickups } = world;
  const atHand = pickups.nearest(c);
  // With no room for it, the NPC would stand over the pile for ever.
  if (atHand && holdsGun(atHand)) return pickups.collect(c, atHand);

  let [pile, reach]: [Pile | undefined, number] = [undefined, radius];
  for (const other of pickups.list) {
    const distance = flatDistance(other.local, c.pos);
    if (!other.anchor && distance < reach && holdsGun(other)) [pile, reach] = [other, distance];
  }
  const [corpse] = lootableNear(world, c.pos, reach);
  if (corpse && corpse.d < LOOT_REACH_METRES) {
    const taken = takeUseful(c, corpse.body);
    corpse.body.lootable = corpse.body.inv.all().length > 0;
    return taken > 0;
  }
  const goal = corpse?.pos ?? pile?.local;
  if (goal) ai.moveToward(goal.x, goal.z, { y: goal.y, repath: 1 });
  return goal !== undefined;
}
