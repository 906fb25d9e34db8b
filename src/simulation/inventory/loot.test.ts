import { expect, it } from 'vitest';
import { lootableNear, takeUseful } from './loot.ts';
import { laid, supplies } from './testing/dressed.ts';
import { at, TradingWorld } from './testing/tradingWorld.ts';

it('finds the bodies worth searching, nearest first', () => {
  const world = new TradingWorld();
  const far = world.character(4, 0, 'rifle').die();
  const near = world.character(0, 3, 'glock').die();
  const unarmed = world.character(1, 0, 'cap').die();
  world.character(0, 0, 'rifle');
  world.character(0, 0, 'rifle').die().removed = true;
  world.character(0, 0, 'rifle').die().lootable = false;
  world.character(5.1, 0, 'rifle').die();
  expect(lootableNear(world, at(0), 5).map(({ body, d }) => [body, d])).toEqual([
    [near, 3],
    [far, 4],
  ]);
  expect(lootableNear(world, at(0), 5, () => true).map(({ body }) => body)).toEqual([unarmed, near, far]);
});

it('takes weapons for free hands and what goes with them, until something has no room', () => {
  const world = new TradingWorld();
  const body = world.character(0, 0, 'daypack', 'knife', 'glock', 'rifle', 'smg').die();
  const bag = body.inv.grids()[0];
  ['ammo556', 'ammo50', 'ammo9', 'grenade'].forEach((id, x) => void laid(bag, id, x, 0, { count: 3 }));
  const taker = world.character(0, 0, 'shorts');
  taker.inv.addNew('ammo9', { count: 59 });
  expect(takeUseful(taker, body)).toBe(5);
  expect(taker.inv.weapons).toMatchObject({
    primary1: { id: 'rifle' },
    primary2: { id: 'smg' },
    sidearm: { id: 'glock' },
    melee: { id: 'knife' },
  });
  expect(supplies(taker.inv)).toEqual(['ammo9 60', 'ammo556 3']);
  expect(supplies(body.inv)).toEqual(['ammo50 3', 'grenade 3', 'ammo9 2']);
});
