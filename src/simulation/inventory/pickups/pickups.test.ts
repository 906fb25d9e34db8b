import { describe, expect, it } from 'vitest';
import { V } from '#core/vector.ts';
import { Object3D } from '#scene/three.ts';
import { makeItem } from '../item.ts';
import { at, TradingWorld } from '../testing/tradingWorld.ts';
import type { Pile } from './pile.ts';

const ids = ({ items }: Pile): string[] => items.map(({ id, count }) => `${id} ${count}`);

describe('a map item spawn', () => {
  it('includes ammunition, and respawns after a delay', () => {
    const { pickups } = new TradingWorld();
    pickups.addSpawn('rifle', at(1), 40);
    pickups.addSpawn('rpg', at(5), 40);
    pickups.addSpawn('ammo9', at(9), 400);
    expect(pickups.list.map(ids)).toEqual([
      ['rifle 1', 'ammo556 60', 'ammo556 30'],
      ['rpg 1', 'rocket 1', 'rocket 1', 'rocket 1'],
      ['ammo9 60'],
    ]);
    pickups.update(100);
    pickups.take(pickups.list[0]!);
    pickups.update(39);
    expect(pickups.list.map(({ def }) => def.name)).toEqual(['RPG', '9mm']);
    pickups.update(1);
    expect(pickups.list.map(({ def }) => def.name)).toEqual(['RPG', '9mm', 'Rifle']);
  });

  it('stays empty where the map names an unknown item', () => {
    const world = new TradingWorld();
    world.pickups.addSpawn('constructor', at(0), 1);
    for (let step = 0; step < 5; step++) world.pickups.update(1);
    expect(world.pickups.list).toEqual([]);
    expect(world.problems).toEqual(['An item spot of the map failed: No item "constructor" in ITEMS']);
  });
});

describe('taking', () => {
  it('leaves what there is no room for, and equips a gun in place of rocks', () => {
    const world = new TradingWorld();
    const shown: string[] = [];
    Object.assign(world.presentation, { refreshPickup: ({ def }: Pile) => shown.push(def.name) });
    const character = world.character(0, 0, 'shorts', 'rifle', 'smg');
    const pile = world.pickups.spawnItems(
      ['glock', 'dmr', 'ammo9'].map((id) => makeItem(id)),
      at(1),
    );
    expect(world.pickups.collect(character, pile)).toBe(true);
    expect([ids(pile), shown, character.selected]).toEqual([['dmr 1'], ['Marksman Rifle'], ['sidearm']]);
    expect(world.pickups.collect(character, pile)).toBe(false);
    character.inv.remove(character.inv.weapons.primary1!);
    expect(world.pickups.collect(character, pile)).toBe(true);
    expect([world.pickups.list, pile.taken]).toEqual([[], true]);
    expect(world.pickups.collect(character, pile)).toBe(false);
  });

  it('reaches the top of a shelf, but not another storey', () => {
    const world = new TradingWorld();
    const isInReach = (height: number): boolean => {
      const pile = world.pickups.spawnItems([makeItem('cap')], new V(1, height, 0));
      return world.pickups.inReach(world.character()).includes(pile);
    };
    expect([-3, 0, 2.1, 3].map(isInReach)).toEqual([false, true, true, false]);
  });

  it('pays cash once, even a zero amount or when listeners throw', () => {
    const world = new TradingWorld();
    const character = world.character();
    const paid: number[] = [];
    world.events.on('cash', ({ amount }) => paid.push(amount));
    world.mode = {
      onCashTaken: () => {
        throw new Error('no shop');
      },
    };
    const piles = [world.pickups.spawnCash(at(1), 25), world.pickups.spawnCash(at(1), 0)];
    expect(piles[0]).toMatchObject({
      def: { name: '$25', model: 'cash' },
      items: [{ id: 'cash', count: 1 }],
    });
    expect([world.pickups.nearest(character), world.pickups.near(character.pos)]).toEqual([piles[0], []]);
    for (const pile of [...piles, ...piles]) world.pickups.collect(character, pile);
    expect([character.cash, paid, world.pickups.list]).toEqual([25, [25, 0], []]);
    expect(world.problems).toEqual(['The hook "onCashTaken" failed: no shop']);
  });
});

describe('dropping', () => {
  it('lays things on the ground ahead, for two minutes', () => {
    const world = new TradingWorld();
    const pile = world.pickups.drop(world.character(), [makeItem('cap')]);
    expect(pile.local).toEqual(new V(0, 0, -0.6));
    expect(pile.spin).toBe(true);
    world.pickups.update(119);
    expect(world.pickups.list).toEqual([pile]);
    world.pickups.update(1);
    expect([world.pickups.list, pile.group.parent]).toEqual([[], null]);
  });

  it('throws them where physics runs, and leaves nothing behind where that fails', () => {
    const world = new TradingWorld();
    const thrown: V[] = [];
    const character = world.character();
    const addPile = (_pile: Pile, vel: V) => void thrown.push(vel);
    world.physics = { ready: true, addPile, clearWayForPile: () => 1, removePile: () => {} };
    expect(world.pickups.drop(character, [makeItem('cap')])).toMatchObject({ spin: false });
    expect(thrown).toEqual([expect.objectContaining({ x: 0, y: 1.5 })]);
    world.replication.track = () => {
      throw new Error('full');
    };
    expect(() => world.pickups.drop(character, [makeItem('cap')])).toThrow('full');
    expect([world.pickups.list.length, world.scene.children.length]).toEqual([1, 1]);
  });

  it('passes script ownership on to the pile, up to the limit', () => {
    const world = new TradingWorld();
    const character = world.character();
    const ends: (() => void)[] = [];
    const forgotten: object[] = [];
    const inherit = (_source: object, _pile: object, remove: () => void) => {
      if (ends.length === 1) throw new Error('Invalid resource cleanup');
      ends.push(remove);
    };
    world.mode = { _runtime: { inherit, forget: (thing) => forgotten.push(thing) } };
    const [first, second] = [1, 2].map(() => world.pickups.drop(character, [makeItem('cap')]));
    for (const end of ends) end();
    expect([world.pickups.list, forgotten]).toEqual([[second], [first]]);
  });
});

it('a pile on a boat moves and goes with it', () => {
  const world = new TradingWorld();
  const group = new Object3D();
  const boat = { group, removed: false, toWorld: (local: V, out: V) => out.copy(local).add(group.position) };
  const pile = world.pickups.spawnItems([makeItem('cap')], new V(0, 1, 0), { anchor: boat });
  group.position.set(10, 0, 0);
  expect(world.pickups.worldPos(pile, new V())).toEqual(new V(10, 1, 0));
  const sailor = Object.assign(world.character(), { aboard: true, boat, local: new V(0.5, 1, 0) });
  expect(world.pickups.nearest(sailor)).toBe(pile);
  expect(world.pickups.nearest(world.character())).toBeUndefined();
  boat.removed = true;
  world.pickups.update(0);
  expect(world.pickups.list).toEqual([]);
});
