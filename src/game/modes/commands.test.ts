import { beforeEach, describe, expect, it } from 'vitest';
import { makeItem } from '#simulation/inventory/item.ts';
import type { Participant } from '../world/participant.ts';
import { SmallWorld } from '../world/testing/smallWorld.ts';
import { type ArgumentType, checkArgument, commandNames } from './commands.ts';
import { GameMode } from './gameMode.ts';

class Shop extends GameMode {
  static override readonly commands = {
    'shop.buy': { run: 'buy', args: ['id', { type: 'integer', min: 1, max: 9 }] },
    'shop.lost': { run: 'nowhere' },
    'mode.dismissUI': { run: 'closed' },
  } as const;
  buy(_buyer: Participant, item: string, count: number): string {
    return `${count} ${item}`;
  }
  closed(): string {
    return 'closed';
  }
  override allowItem(_actor: unknown, id: string): boolean {
    return id !== 'plateL4';
  }
}

let world: SmallWorld;
let you: Participant;
beforeEach(() => {
  world = new SmallWorld();
  world.modes = { shop: Shop };
  world.reset();
  you = world.viewer!;
});

describe('a mode command', () => {
  it("is declared by the mode's class or its base classes", () => {
    expect(commandNames(Shop)).toEqual([
      'shop.buy',
      'shop.lost',
      'mode.dismissUI',
      'gear.insert',
      'gear.remove',
    ]);
    expect(world.command('shop.buy', 'apple', 2)).toBe('2 apple');
    expect(world.command('mode.dismissUI')).toBe('closed');
    for (const name of ['constructor', 'buy', '__proto__']) {
      expect(() => world.command(name)).toThrow(`Unknown command: ${name}`);
    }
    expect(() => world.command('shop.lost')).toThrow();
  });

  it('needs a participant and the declared arguments', () => {
    expect(() => world.command('shop.buy', 'apple')).toThrow('shop.buy takes 2 argument(s)');
    expect(() => world.command('shop.buy', 'apple', 10)).toThrow('Bad argument for shop.buy');
    expect(() => world.commandFrom(you, 'shop.buy', 'ab' as never)).toThrow('shop.buy takes 2 argument(s)');
    world.leave(you);
    expect(() => world.commandFrom(you, 'shop.buy')).toThrow('Commands need a participant in this session');
  });

  const options: ArgumentType = {
    type: 'options',
    keys: { size: 'integer', more: { type: 'options', keys: {} } },
  };
  it.each<[ArgumentType, unknown[], unknown[]]>([
    ['id', ['shop.item:a-1_B', 'x'.repeat(64)], ['', 'a b', 'x'.repeat(65), 'a\n', 1]],
    ['string', ['', 'x'.repeat(200)], ['x'.repeat(201), null]],
    [{ type: 'integer', min: 0 }, [0, 1_000_000_000], [-1, 2.5, '3', 1_000_000_001]],
    [{ type: 'number', max: Infinity }, [-2.5], [Infinity, Number.NaN, '1']],
    ['boolean', [true, false], [0, undefined]],
    [{ type: 'enum', values: [1, 'a'] }, [1, 'a'], ['1', 'b']],
    [
      options,
      [{}, { size: 1, more: {} }],
      [[], { sizes: 1 }, { size: 'x' }, { more: { size: 1 } }, new Map(), null],
    ],
  ])('%j takes some values and no others', (type, right, wrong) => {
    for (const value of right) expect(() => checkArgument(type, value, 'x')).not.toThrow();
    for (const value of wrong) expect(() => checkArgument(type, value, 'x')).toThrow('Bad argument for x');
    expect(() => checkArgument('vector' as never, 1, 'x')).toThrow(
      'Command x declares an unknown argument type',
    );
  });
});

describe('gear', () => {
  it('is inserted into a carried item, and removed again', () => {
    const { inv } = you.character!;
    const carrier = makeItem('plateCarrier');
    for (const worn of [carrier, makeItem('daypack')]) inv.add(worn);
    const items = ['plateL3', 'plateL3', 'plateL4'].map((id) => {
      const item = makeItem(id);
      expect(inv.add(item)).toBeTruthy();
      return item.uid;
    });
    const [plate, spare, refused] = items;
    const insert = (slot: string, item: number | undefined) =>
      world.command('gear.insert', carrier.uid, slot, item);
    expect(insert('front', plate)).toBe(true);
    expect(carrier.inserts?.front?.uid).toBe(plate);
    expect(() => insert('front', spare)).toThrow('That slot is taken; take the old one out first');
    expect(() => insert('back', refused)).toThrow("isn't allowed in this mode");
    expect(() => insert('constructor', spare)).toThrow("That doesn't go there");
    expect(() => insert('back', 0)).toThrow("That isn't in your inventory");
    expect(() => world.command('gear.remove', carrier.uid, 'back')).toThrow('Nothing there to take out');
    expect(world.command('gear.remove', carrier.uid, 'front')).toBe(true);
    expect([carrier.inserts?.front, inv.all().some(({ uid }) => uid === plate)]).toEqual([undefined, true]);
    you.character!.die();
    expect(() => insert('front', plate)).toThrow('You need to be alive to change your gear');
  });
});
