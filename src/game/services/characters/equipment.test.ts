import { beforeEach, describe, expect, onTestFinished, test } from 'vitest';
import { ITEMS } from '#content/stock/items.ts';
import { PACKAGE_ROWS } from '#content/stock/packageRows.ts';
import { GameMode } from '#game/modes/gameMode.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { makeItem } from '#simulation/inventory/item.ts';
import { bundle } from '#simulation/inventory/pickups/bundle.ts';
import type { ModeServices } from '../modeServices.ts';
import { ServiceRound } from '../testing/serviceRound.ts';

class Loud extends GameMode {
  override allowItem(_actor: Character, id: string): boolean {
    return id !== 'pistolSuppressor' && id !== 'boonie';
  }
}

let game: ModeServices;
let round: ServiceRound;
let ann: Character;

beforeEach(() => {
  round = new ServiceRound(undefined, Loud);
  game = round.game;
  ann = round.world.character();
});

describe('equipment', () => {
  test('is given, counted and taken', () => {
    const { equipment, items } = game;
    equipment.outfit(ann, ['cargoPants', 'daypack']);
    expect([equipment.has(ann, 'cargoPants'), equipment.give(ann, 'glock')]).toEqual([true, true]);
    const { magazine, ammo } = items.get('glock') as { magazine?: number; ammo?: string };
    expect([ann.item.id, ann.item.ammo, equipment.count(ann, ammo!) > 0]).toEqual(['glock', magazine, true]);
    expect([equipment.carry(ann, ammo!, 7), equipment.canAdd(ann, ammo!, 10_000)]).toEqual([0, false]);
    const before = equipment.count(ann, ammo!);
    expect([equipment.take(ann, ammo!), equipment.count(ann, ammo!)]).toEqual([true, before - 1]);
    expect([equipment.take(ann, 'glock'), equipment.take(ann, 'glock')]).toEqual([true, false]);
    expect([equipment.add(ann, 'knife'), equipment.select(ann, 'melee')]).toEqual([true, true]);
    expect([equipment.select(ann, 'constructor' as never), ann.item.id]).toEqual([false, 'knife']);
  });

  test('comes in whole pieces if the amount was calculated', () => {
    const { equipment } = game;
    equipment.outfit(ann, ['cargoPants']);
    expect([equipment.carry(ann, 'ammo556', 25 * 1.5), equipment.count(ann, 'ammo556')]).toEqual([0, 37]);
  });

  test('what clothes have in their pockets is not taken with them', () => {
    const { equipment } = game;
    equipment.outfit(ann, ['jeans']);
    equipment.carry(ann, 'redDot', 3);
    equipment.outfit(ann, ['tshirt']);
    expect([equipment.take(ann, 'jeans'), equipment.count(ann, 'redDot')]).toEqual([true, 2]);
    expect(round.world.pickups.list.map(({ items }) => items.map(({ id }) => id))).toEqual([['redDot']]);

    equipment.outfit(ann, ['daypack']);
    const spare = makeItem('chestRig');
    spare.grids?.[0]?.place(makeItem('scope4x'), 0, 0);
    ann.inv.add(spare, { equip: false });
    expect([equipment.take(ann, 'chestRig'), equipment.count(ann, 'scope4x')]).toEqual([true, 1]);
  });

  test('comes with no free ammunition if the gun has no room', () => {
    const { equipment } = game;
    equipment.outfit(ann, ['jeans']);
    expect(['rifle', 'rifle', 'rifle'].map((id) => equipment.give(ann, id))).toEqual([true, true, false]);
    expect(equipment.count(ann, 'ammo556')).toBe(2 * 90);
  });

  test('includes a gun whose ammunition is not installed', () => {
    const { items } = PACKAGE_ROWS;
    onTestFinished(() => items.remove('orphan'));
    items.add('test', 'orphan', { ...ITEMS.glock, ammo: 'absent' });
    expect(game.equipment.give(ann, 'orphan')).toBe(true);
    expect([ann.item.id, ann.reserveFor(ann.item)]).toEqual(['orphan', 0]);
    expect(bundle('orphan')).toHaveLength(1);
  });

  test('includes as many rounds as fit for a gun that has endless ones', () => {
    const { items } = PACKAGE_ROWS;
    const { equipment } = game;
    onTestFinished(() => items.remove('endless'));
    items.add('test', 'endless', { ...ITEMS.glock, startReserve: Infinity });
    equipment.outfit(ann, ['jeans']);
    equipment.give(ann, 'endless', { drop: true });
    expect([equipment.count(ann, 'ammo9'), bundle('endless').length > 1]).toEqual([4 * 60, true]);
  });

  test('is validated before it is given', () => {
    const { equipment, items, wallet } = game;
    const asks: (() => unknown)[] = [
      () => items.get('constructor'),
      () => equipment.give(ann, 'constructor'),
      () => equipment.has(ann, 'constructor'),
    ];
    for (const ask of asks) expect(ask).toThrow('Unknown item: constructor');
    for (const outfit of ['constructor', 'colors', 5 as never]) {
      expect(() => equipment.outfit(ann, outfit)).toThrow('Unknown outfit');
    }
    for (const count of [-1, Number.NaN, Infinity]) {
      expect(() => equipment.carry(ann, 'knife', count)).toThrow('Expected a nonnegative amount');
    }
    expect(() => equipment.carry(ann, 'knife', 1e9, { drop: true })).toThrow('At most 10000 items');
    expect(() => equipment.tool(ann, 'knife')).toThrow('Expected a tool');
    expect(() => wallet.set(ann, -1)).toThrow('Expected a nonnegative amount');
    expect(ann.inv.all()).toEqual([]);
  });

  test('a tool replaces the previous one', () => {
    const { equipment } = game;
    equipment.tool(ann, 'spawnTool');
    const own = ann.inv.weapons.tool;
    equipment.tool(ann, 'gravityTool');
    expect([ann.item.id, equipment.has(ann, 'spawnTool')]).toEqual(['gravityTool', false]);
    expect(round.world.pickups.list.map(({ items }) => items)).toEqual([[own]]);
  });
});

describe('gear', () => {
  test('is changed without losing what was in its pockets', () => {
    const { gear, equipment } = game;
    gear.wear(ann, 'cargoPants');
    equipment.add(ann, 'grenade');
    const old = ann.inv.slots.pants;
    const worn = gear.wear(ann, 'jeans');
    expect([ann.inv.slots.pants, equipment.has(ann, 'grenade')]).toEqual([worn, true]);
    const lying = round.world.pickups.list.flatMap(({ items }) => items);
    expect([...ann.inv.pocketed(), ...lying]).toContain(old);
    expect(() => gear.wear(ann, 'knife')).toThrow("knife can't be worn");
    expect(() => gear.wear(ann, 'boonie')).toThrow("boonie isn't allowed in this mode");
    expect([gear.allowed(ann, 'boonie'), gear.allowed(ann, 'cap')]).toEqual([false, true]);
  });

  test('protects, wears down and is repaired from the outside in', () => {
    const { gear } = game;
    gear.wear(ann, 'plateCarrier');
    const [front, back] = ['front', 'back'].map((slot) => gear.insert(ann, 'vest', slot, 'plateL3'));
    const { max } = gear.status(ann);
    for (const plate of [front!, back!]) plate.durability! -= 20;
    expect(gear.status(ann)).toEqual({ value: max - 40, max });
    const whole = front!.durability! + 20;
    expect([gear.repair(ann, 30), front!.durability, back!.durability]).toEqual([30, whole, whole - 10]);
    expect([gear.repair(ann), gear.repair(ann)]).toEqual([10, 0]);
    expect(() => gear.repair(ann, Number.NaN)).toThrow('Expected a nonnegative amount');
    expect(() => gear.insert(ann, 'vest', 'front', 'plateL3')).toThrow("plateL3 doesn't go in vest/front");
    expect(() => gear.insert(ann, 'constructor', 'front', 'plateL3')).toThrow('Nothing worn in constructor');
  });

  test('is fitted to weapons where the mode and the weapon allow it', () => {
    const { gear, equipment } = game;
    equipment.give(ann, 'glock');
    const dot = gear.attach(ann, undefined, ['pistolSuppressor', 'pistolDot']);
    expect([dot.id, gear.attachments(ann).optic, gear.attachments(ann, 'primary1')]).toEqual([
      'pistolDot',
      'pistolDot',
      {},
    ]);
    expect(() => gear.attach(ann, 'sidearm', 'pistolSuppressor')).toThrow(
      /^No weapon here takes it: .* isn't allowed in this mode$/,
    );
    expect(() => gear.attach(ann, 'sidearm', 'pistolDot')).toThrow('No weapon here has a free slot for it');
    expect(() => gear.attach(ann, 'sidearm', 'knife')).toThrow('knife is not a weapon attachment');
    // A character without clothes has no pockets.
    expect([gear.detach(ann, 'sidearm', 'optic'), gear.attachments(ann).optic]).toEqual([
      undefined,
      'pistolDot',
    ]);
    gear.wear(ann, 'cargoPants');
    expect([gear.detach(ann, 'sidearm', 'optic'), gear.attachments(ann).optic]).toEqual([dot, undefined]);
    expect(() => gear.detach(ann, 'primary1', 'optic')).toThrow('Nothing in primary1');
  });
});

test("a wallet can't be overdrawn", () => {
  const { wallet } = game;
  wallet.set(ann, 30);
  expect([wallet.spend(ann, 40), wallet.spend(ann, 20), wallet.get(ann)]).toEqual([false, true, 10]);
});
