// A round without a mode, for benchmarks: the furnished map and one equipped player.
import { ITEMS } from '#content/stock/items.ts';
import { MATCH } from '#content/stock/match.ts';
import type { World } from '#game/world/world.ts';
import type { ModeControls } from '#simulation/controls/modeControls.ts';
import { makeItem } from '#simulation/inventory/item.ts';

export const WALK: ModeControls = { views: ['first', 'third'] };

const MORNING = 9.5;
const SHIRT = 0x2f7f86;
const CLOTHES = ['tshirt', 'jeans', 'sneakers', 'daypack'];
const SPARE_ROUNDS = 60;
const THINGS = ['rifle', 'glock', 'knife', 'grenade', 'healTool'];

/** Furnishes the map, and puts its player down where it starts. */
export function startWalk(world: World): void {
  world.modeClass = WALK;
  const { map, doors, physics, pickups, daylight } = world;
  doors.restore();
  physics?.spawnProps(map.def);
  for (const { at, item, index = 0 } of map.def.pickups ?? []) {
    const spots = map.places(at);
    const spot = spots[index % spots.length];
    if (spot) pickups.addSpawn(item, spot, MATCH.pickupRespawn);
  }
  daylight.start(MORNING);

  const player = world.addCharacter({ team: 'neutral', shirt: SHIRT, isPlayer: true });
  for (const id of [...CLOTHES, ...THINGS]) player.inv.add(makeItem(id));
  for (const id of ['rifle', 'glock'] as const) player.carry(ITEMS[id].ammo, SPARE_ROUNDS);
  const start = map.startSpot();
  if (start) player.placeOnGround(start);
  world.possess(world.viewer ?? world.join({ name: 'You', local: true }), player);
}
