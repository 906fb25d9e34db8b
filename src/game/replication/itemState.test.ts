import { expect, it } from 'vitest';
import { type ItemInstance, makeItem } from '#simulation/inventory/item.ts';
import { SmallWorld } from '../world/testing/smallWorld.ts';
import { itemFromState, itemState } from './itemState.ts';

it('rebuilds an item with its contents', () => {
  const { inv } = new SmallWorld().character();
  const vest = makeItem('plateCarrier', { durability: 37.3, color: 0x112233, pieces: ['pouch'] });
  inv.add(vest);
  inv.insert(vest, 'front', makeItem('plateL1', { durability: 2 }));
  const gun = Object.assign(makeItem('glock', { ammo: 0 }), { emissionIndex: 3 });
  vest.grids?.[0]?.items.push(
    { x: 0, y: 0, rot: 1, item: gun },
    { x: 0, y: 1, rot: 0, item: makeItem('rock', { count: Infinity }) },
  );
  const state = itemState(vest);
  const copy = itemFromState(JSON.parse(JSON.stringify(state))) as ItemInstance;
  expect([copy.durability, copy.grids?.[0]?.items[0]?.item.ammo]).toEqual([37.3, 0]);
  expect(itemState(copy)).toEqual(state);
});

it("ignores values that the item can't have", () => {
  const state = { id: 'plateCarrier', uid: 1.5, ammo: 7, emissionIndex: -1, durability: 1e9 };
  const made = itemFromState(state);
  expect(made).toEqual({ ...makeItem('plateCarrier'), uid: made?.uid });
});
