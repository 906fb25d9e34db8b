import { describe, expect, it } from 'vitest';
import { Guard } from '#core/guard.ts';
import { Inventory } from './inventory.ts';
import { makeItem } from './item.ts';
import { dressed, laid, supplies } from './testing/dressed.ts';

describe('adding', () => {
  it('wears and holds what it can, then fills pockets from the trousers up', () => {
    const inventory = dressed(
      'jeans',
      'tshirt',
      'daypack',
      'rifle',
      'dmr',
      'shotgun',
      'glock',
      'knife',
      'ammo9',
    );
    expect(inventory.weapons).toMatchObject({ primary1: { id: 'rifle' }, primary2: { id: 'dmr' } });
    expect(inventory.slots.backpack?.grids?.[0]?.items[0]).toMatchObject({
      item: { id: 'shotgun' },
      x: 0,
      y: 0,
    });
    expect(inventory.slots.pants?.grids?.[0]?.items[0]?.item.id).toBe('ammo9');
    expect(inventory.all().map(({ id }) => id)).toEqual([
      'tshirt',
      'jeans',
      'ammo9',
      'daypack',
      'shotgun',
      'rifle',
      'dmr',
      'glock',
      'knife',
    ]);
  });

  it('tops up stacks before it takes a new place, and keeps what has no room', () => {
    const inventory = dressed('shorts', makeItem('ammo38', { count: 20 }));
    expect(inventory.add(makeItem('ammo38', { count: 25 }))).toBe(true);
    expect(supplies(inventory)).toEqual(['ammo38 30', 'ammo38 15']);
    const { version } = inventory;
    const more = makeItem('ammo38', { count: 20 });
    expect(inventory.add(more)).toBe(false);
    expect([more.count, inventory.version]).toEqual([5, version + 1]);
    expect(inventory.count('ammo38')).toBe(60);
  });

  it('makes stacks, says how many had no room, and foresees it', () => {
    const inventory = dressed('shorts');
    expect(inventory.canAdd('ammo38', 60)).toBe(true);
    expect(inventory.canAdd('ammo38', 61)).toBe(false);
    expect(inventory.canAdd('rifle', 2)).toBe(true);
    expect(inventory.canAdd('rifle', 3)).toBe(false);
    expect(inventory.canAdd('cap', 2)).toBe(true);
    expect(inventory.canAdd('cap', 3)).toBe(false);
    expect(supplies(inventory)).toEqual([]);
    expect(inventory.addNew('ammo38', { count: 100 })).toBe(40);
    expect(() => inventory.addNew('constructor')).toThrow('No item "constructor" in ITEMS');
  });

  it('never puts a bag into itself or into what it holds', () => {
    const inventory = dressed('duffel');
    const bag = makeItem('daypack');
    const pouch = laid(bag.grids?.[0], 'tshirt');
    const [compartment] = inventory.grids();
    expect(inventory.moveTo(bag, { grid: compartment!, x: 0, y: 0 }, null)).toBe(true);
    for (const grid of [bag.grids![0]!, pouch.grids![0]!]) {
      expect(inventory.inside(grid, bag)).toBe(true);
      expect(inventory.moveTo(bag, { grid, x: 0, y: 0 })).toBe(false);
      expect(inventory.add(bag, { equip: false, grids: [grid] })).toBe(false);
    }
    expect(inventory.locate(pouch)).toEqual({ type: 'grid', grid: bag.grids![0] });
  });
});

describe('moving', () => {
  it('merges what a stack has room for, and refuses a full one', () => {
    const inventory = dressed('daypack');
    const [grid] = inventory.grids();
    laid(grid, 'ammo9', 0, 0, { count: 50 });
    const moving = laid(grid, 'ammo9', 1, 0, { count: 30 });
    expect(inventory.moveTo(moving, { grid: grid!, x: 0, y: 0 })).toBe(true);
    expect(supplies(inventory)).toEqual(['ammo9 60', 'ammo9 20']);
    expect(inventory.moveTo(moving, { grid: grid!, x: 0, y: 0 })).toBe(false);
  });

  it('uses up the smallest stacks first', () => {
    const inventory = dressed('daypack');
    [40, 10, 60].forEach((count, x) => void laid(inventory.grids()[0], 'ammo9', x, 0, { count }));
    expect(inventory.take('ammo9', 45)).toBe(45);
    expect(supplies(inventory)).toEqual(['ammo9 5', 'ammo9 60']);
    expect(inventory.take('ammo9', 100)).toBe(65);
    expect(inventory.take('ammo9', Number.NaN)).toBe(0);
  });

  it('rejects unknown slot names', () => {
    const inventory = dressed();
    for (const slot of ['constructor', '__proto__', 'toString', 'head']) {
      expect(inventory.moveTo(makeItem('rifle'), { slot }, null), slot).toBe(false);
      expect(inventory.moveTo(makeItem('rifle'), { weapon: slot }, null), slot).toBe(false);
    }
    const rifle = makeItem('rifle');
    expect(inventory.moveTo(rifle, { weapon: 'primary2' }, null)).toBe(true);
    expect(inventory.insert(rifle, 'constructor', makeItem('redDot'), null)).toBe(false);
    expect(inventory.extract(rifle, 'constructor')).toBeUndefined();
    expect('constructor' in inventory.slots).toBe(false);
  });
});

describe('fitting', () => {
  it('puts the rounds that a smaller magazine no longer holds into the pockets', () => {
    const gun = makeItem('smg', { ammo: 48 });
    const inventory = dressed('daypack', gun);
    gun.inserts!.magazine = makeItem('smgExtMag');
    inventory.restat(gun);
    expect([gun.ammo, gun.def]).toMatchObject([48, { magazine: 48 }]);
    // The magazine's destination is the first free spot for the ejected rounds, so they must go elsewhere.
    const magazine = gun.inserts!.magazine;
    expect(inventory.moveTo(magazine, { grid: inventory.grids()[0]!, x: 0, y: 0 })).toBe(true);
    expect([gun.ammo, gun.def]).toMatchObject([30, { magazine: 30 }]);
    expect(supplies(inventory)).toEqual(['smgExtMag 1', 'ammo9 18']);
    expect(inventory.insert(gun, 'magazine', magazine)).toBe(true);
    expect(inventory.locate(magazine)).toEqual({ type: 'insert', key: 'magazine', host: gun });
    expect(supplies(inventory)).toEqual(['ammo9 18']);
  });

  it('leaves fitted what has no room in the pockets', () => {
    const gun = makeItem('rifle');
    const inventory = dressed(gun);
    const sight = makeItem('redDot');
    expect(inventory.insert(gun, 'optic', sight, null)).toBe(true);
    expect(inventory.insert(gun, 'optic', makeItem('redDot'), null)).toBe(false);
    expect(inventory.extract(gun, 'optic')).toBeUndefined();
    expect(gun.inserts?.optic).toBe(sight);
  });
});

it('a body without hands takes nothing', () => {
  const inventory = new Inventory({ capabilities: { items: false } });
  expect(inventory.add(makeItem('cap'))).toBe(false);
  expect(inventory.canAdd('cap')).toBe(false);
  expect(inventory.moveTo(makeItem('cap'), { slot: 'head' }, null)).toBe(false);
  expect(inventory.canHold(makeItem('knife'), 'melee')).toBe(false);
});

it('notifies all listeners even if one throws', () => {
  const problems: string[] = [];
  const inventory = new Inventory(undefined, new Guard((problem) => problems.push(problem)));
  const heard: number[] = [];
  inventory.onChange = () => {
    throw new Error('no model');
  };
  const stop = inventory.listen(({ version }) => heard.push(version));
  expect(inventory.add(makeItem('cap'))).toBe(true);
  stop();
  inventory.changed();
  expect(heard).toEqual([1]);
  expect(problems).toEqual(['Inventory observer failed after commit: no model']);
});
