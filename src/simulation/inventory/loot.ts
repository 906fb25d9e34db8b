// Looting the dead.
import { INVENTORY } from '#content/stock/inventory.ts';
import { flatDistance } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { Actor, HasCharacters } from '../world.ts';
import type { Inventory } from './inventory.ts';
import type { ItemInstance } from './item.ts';
import { inventoryLocation } from './moveOrSwap.ts';

interface Owner {
  readonly inv: Inventory;
}

/** A character that can be looted once dead. */
interface Lootable extends Actor, Owner {
  readonly lootable?: boolean;
  /** Writes the position of the loot and returns it. */
  lootPos(out: V): V;
}

interface NearbyBody<Body extends Lootable> {
  readonly body: Body;
  readonly pos: V;
  /** Horizontal distance in metres. */
  readonly d: number;
}

const isGun = ({ def }: ItemInstance): boolean => def.kind === 'gun';

/** The bodies within `radius` that carry a wanted item, nearest first. */
export function lootableNear<Body extends Lootable>(
  world: HasCharacters<Body>,
  position: V,
  radius: number,
  wanted: (item: ItemInstance) => boolean = isGun,
): NearbyBody<Body>[] {
  const found: NearbyBody<Body>[] = [];
  for (const body of world.characters) {
    if (body.alive || !body.lootable || body.removed) continue;
    const pos = body.lootPos(new V());
    const d = flatDistance(pos, position);
    if (d <= radius && body.inv.all().some(wanted)) found.push({ body, pos, d });
  }
  return found.sort((a, b) => a.d - b.d);
}

/** Takes weapons for free slots, ammunition for the taker's guns, and throwables. Returns the number of items taken. */
export function takeUseful({ inv: taker }: Owner, { inv: source }: Owner): number {
  return takeWeapons(taker, source) + takeSupplies(taker, source);
}

function takeWeapons(taker: Inventory, source: Inventory): number {
  const items = source.all();
  const weapons = [...items.filter(isGun), ...items.filter(({ def }) => def.kind === 'melee')];
  return weapons.filter((item) => {
    const free = INVENTORY.weapons.find((slot) => !taker.weapons[slot] && taker.canHold(item, slot));
    return free !== undefined && taker.moveTo(item, { weapon: free }, source);
  }).length;
}

function takeSupplies(taker: Inventory, source: Inventory): number {
  const calibres = new Set<string>();
  for (const slot of INVENTORY.weapons) {
    const def = taker.weapons[slot]?.def;
    if (def?.kind === 'gun') calibres.add(def.ammo);
  }
  let taken = 0;
  for (const item of source.all()) {
    const isUseful = item.def.kind === 'throwable' || (item.def.kind === 'ammo' && calibres.has(item.id));
    const place = isUseful ? inventoryLocation(source, item) : undefined;
    if (!place) continue;
    source.remove(item);
    if (!taker.add(item, { equip: false })) {
      // Its old location is certain to be free, unlike the other pockets.
      source.moveTo(item, place, null);
      break;
    }
    taken++;
  }
  return taken;
}
