// Fuzz test: many players contend for items over a network that reorders and repeats requests. Nothing may be lost or
// duplicated.
import { expect, it } from 'vitest';
import { mulberry32 } from '#core/random.ts';
import { overlaps } from '../grid.ts';
import { contents, type ItemInstance, makeItem } from '../item.ts';
import { takeUseful } from '../loot.ts';
import { at, TradingWorld } from '../testing/tradingWorld.ts';
import type { Participant } from './serviceWorld.ts';

const CLOTHES = ['cargoPants', 'tshirt', 'hoodie', 'plateCarrier', 'daypack'];
const LOOT = [
  'rifle',
  'smg',
  'glock',
  'dmr',
  'knife',
  'katana',
  'cap',
  'jeans',
  'duffel',
  'chestRig',
  'workShirt',
  'redDot',
  'pistolDot',
  'suppressor',
  'smgExtMag',
  'foregrip',
  'plateL2',
  'plateL3',
  'radio',
  'ammo9',
  'ammo556',
  'ammo762',
  'grenade',
  'ammo9',
  'ammo556',
  'smokeGrenade',
];

function crowd(seed: number) {
  const random = mulberry32(seed);
  const one = <Value>(values: readonly Value[]): Value =>
    values[Math.floor(random() * values.length)] as Value;
  const some = (id: string) =>
    makeItem(id, { count: id.startsWith('ammo') ? 1 + Math.floor(random() * 60) : 1 });
  const world = new TradingWorld();
  const characters = Array.from({ length: 9 }, () => {
    const character = world.character(random(), random(), ...CLOTHES);
    for (let n = 0; n < 12; n++) character.inv.add(some(one(LOOT)));
    return character;
  });
  const players = characters.slice(0, 6).map((character) => world.player(character));
  for (const body of characters.slice(6)) body.die();
  for (let n = 0; n < 8; n++)
    world.pickups.spawnItems([some(one(LOOT)), some(one(LOOT))], at(random(), random()));
  return { random, one, world, characters, players };
}

type Crowd = ReturnType<typeof crowd>;

const everything = ({ world, characters }: Crowd): ItemInstance[] => [
  ...characters.flatMap(({ inv }) => inv.all()),
  ...world.pickups.list.flatMap(({ items }) => items.flatMap((item) => [item, ...contents(item)])),
];

/** Total counts by item id, including loaded rounds. */
function stock(items: readonly ItemInstance[]): Record<string, number> {
  const counts: Record<string, number> = {};
  const add = (id: string, count: number) => {
    counts[id] = (counts[id] ?? 0) + count;
  };
  for (const { id, def, count, ammo = 0 } of items) {
    add(id, count);
    if (def.kind === 'gun') add(def.ammo, ammo);
  }
  return Object.fromEntries(Object.entries(counts).sort());
}

/** Invariant violations: an item in two locations, overlapping another, or outside its grid. */
function faults(items: readonly ItemInstance[]): string[] {
  const found = new Set(items).size < items.length ? ['something is in two places'] : [];
  for (const { id, count, grids = [] } of items) {
    if (!(count > 0)) found.push(`there are ${count} of ${id}`);
    for (const { w, h, items: entries } of grids) {
      entries.forEach((entry, index) => {
        const [across, down] = entry.item.def.size ?? [1, 1];
        const [right, bottom] = entry.rot === 1 ? [down, across] : [across, down];
        if (entry.x < 0 || entry.y < 0 || entry.x + right > w || entry.y + bottom > h)
          found.push(`${id}: outside`);
        if (entries.slice(index + 1).some((other) => overlaps(entry.item, entry, other)))
          found.push(`${id}: overlap`);
      });
    }
  }
  return found;
}

/** A random request, based on a possibly stale view. */
function wish(
  { random, one, world, characters, players }: Crowd,
  id: number,
): [Participant, Record<string, unknown>] {
  const inventories = [
    ...characters.slice(6).map((body) => ({ target: { kind: 'body', id: body.id }, items: body.inv.all() })),
    ...world.pickups.list.map((pile) => ({
      target: { kind: 'pickup', id: world.service.pileId(pile) },
      items: pile.items.flatMap((item) => [item, ...contents(item)]),
    })),
  ];
  const player = one(players);
  const own = { target: { kind: 'self' }, items: player.character?.inv.all() ?? [] };
  const from = random() < 0.5 ? own : one(inventories);
  const to = random() < 0.6 ? own : one(inventories);
  const full = one(to.items.filter(({ grids = [] }) => grids[0]?.items.length));
  const entry = one(full?.grids?.[0]?.items ?? []);
  const place = one([
    {},
    { containerUid: full?.uid, x: entry?.x, y: entry?.y },
    { slot: one(['head', 'vest', 'backpack', 'pants', 'constructor']) },
    { weapon: one(['primary1', 'primary2', 'sidearm', 'melee', 'radio']) },
    { containerUid: one(to.items)?.uid, gridIndex: Math.floor(random() * 2) },
    {
      containerUid: one(to.items.filter(({ grids }) => grids))?.uid,
      x: Math.floor(random() * 4),
      y: 0,
      rot: one([0, 1]),
    },
    {
      hostUid: one(to.items.filter(({ inserts }) => inserts))?.uid,
      insert: one(['optic', 'magazine', 'front', 'muzzle']),
    },
  ]);
  const action = one(['move', 'move', 'quick', 'equip', 'split', 'insert', 'extract', 'drop']);
  const meant = from.items.filter(({ count, def }) => {
    if (action === 'split') return count > 1;
    return action !== 'insert' || 'fits' in def;
  });
  const request = {
    operationId: `op-${id}`,
    action,
    from: from.target,
    itemUid: one(meant)?.uid,
    to: { target: to.target, ...place },
    count: 1 + Math.floor(random() * 30),
    ...(random() < 0.1 && { expectedVersions: { from: Math.floor(random() * 50) } }),
  };
  return [player, request];
}

it.each([1, 2])('conserves all items under random requests (%i)', (seed) => {
  const all = crowd(seed);
  const { world, characters, random, one, players } = all;
  const before = stock(everything(all));
  const answers = new Map<unknown, string>();
  const state = () => [characters.map(({ inv }) => inv.version), world.pickups.list, stock(everything(all))];
  const deliver = ([player, request]: [Participant, Record<string, unknown>]) => {
    const known = answers.get(request.operationId);
    const now = known && state();
    const answer = world.service.execute(player, structuredClone(request));
    if (answer.ok) answers.set(request.operationId, answer.result);
    if (!known) return;
    // A repeated request gets the same result and changes nothing.
    expect(answer).toMatchObject({ ok: true, result: known });
    expect(state()).toEqual(now);
  };
  // Requests are reordered, and half arrive more than once.
  const underWay: [Participant, Record<string, unknown>][] = [];
  for (let id = 0; id < 3000; id++) {
    const asked = wish(all, id);
    underWay.push(asked);
    if (random() < 0.5) underWay.push(asked, asked);
    while (underWay.length > 12) {
      for (const arrived of underWay.splice(Math.floor(random() * underWay.length), 1)) deliver(arrived);
    }
    // Meanwhile, other characters take items without going through the service.
    const character = one(players).character;
    const pile = character && world.pickups.nearest(character);
    if (pile && random() < 0.4) world.pickups.collect(character, pile);
    if (character && random() < 0.02) takeUseful(character, one(characters.slice(6)));
    if (id % 10 === 0) expect(faults(everything(all))).toEqual([]);
  }
  expect([faults(everything(all)), stock(everything(all))]).toEqual([[], before]);
  expect(world.problems).toEqual([]);
  expect(new Set(answers.values())).toEqual(
    new Set([
      'Already there',
      'Drop',
      'Insert',
      'Merge',
      'Move',
      'Remove attachment',
      'Swap',
      'Transfer',
      'Swap — current item goes to ground',
    ]),
  );
});
