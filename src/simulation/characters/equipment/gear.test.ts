import { expect, test } from 'vitest';
import { BodyRegistry } from '#content/definitions/bodyRegistry.ts';
import type { Character } from '../../characterEntity/character.ts';
import { WalkingWorld } from '../../characterEntity/testing/walkingWorld.ts';
import { kitMap } from '../../testing/kitMap.ts';

const world = new WalkingWorld(kitMap(() => {}));

const measureSpeed = (character: Character, input: object = {}): number => {
  const { z } = character.pos;
  return z - world.act(character, 1, { moveY: 1, ...input }).pos.z;
};

test('heavy gear and guns slow a character down, as does aiming', () => {
  const character = world.character();
  expect(measureSpeed(character)).toBeCloseTo(3.5);
  character.inv.addNew('heavyArmor');
  expect(measureSpeed(character)).toBeCloseTo(3.5 * 0.92);
  character.inv.addNew('sniper50');
  character.held = 'primary1';
  expect(measureSpeed(character, { aim: true })).toBeCloseTo(3.5 * 0.92 * 0.8 * 0.6);
  expect(character.aimT).toBeGreaterThan(0.9);
  character.roleDef = { speed: 1.1 };
  expect(measureSpeed(character)).toBeCloseTo(3.5 * 0.92 * 0.8 * 1.1);
});

test('holds what its quick key names, and rocks otherwise', () => {
  const character = world.character();
  const held: (string | undefined)[] = [];
  character.model.setHeld = (model) => held.push(model);
  for (const id of ['duffel', 'glock', 'grenade', 'smokeGrenade']) character.inv.addNew(id);
  const itemAt = (key: Character['held']): string => {
    character.held = key;
    return character.item.id;
  };
  expect([itemAt('rocks'), itemAt('melee'), itemAt(undefined)]).toEqual(['rock', 'rock', 'rock']);
  expect([itemAt('sidearm'), itemAt('throwable')]).toEqual(['glock', 'grenade']);
  character.throwableId = 'smokeGrenade';
  expect(itemAt('throwable')).toBe('smokeGrenade');
  character.inv.changed();
  character.inv.changed();
  expect(held.at(-1)).toBe('smokeGrenade');
  expect(held).toHaveLength(2);
});

test('the throwable key changes to the next kind when it is pressed again', () => {
  const character = world.character();
  for (const id of ['duffel', 'grenade', 'smokeGrenade']) character.inv.addNew(id);
  const press = (number: number): string => {
    character.equipSlot(number);
    return character.item.id;
  };
  expect([5, 5, 6, 5, 5].map(press)).toEqual(['grenade', 'smokeGrenade', 'rock', 'smokeGrenade', 'grenade']);
});

test('equips a new weapon, and drops what does not fit on request', () => {
  const dropped = new Map<string, number>();
  Object.assign(world, {
    pickups: {
      drop: (_: Character, items: { id: string; count: number }[]) => {
        for (const { id, count } of items) dropped.set(id, (dropped.get(id) ?? 0) + count);
      },
    },
  });
  const character = world.character();
  expect([character.give('bat'), character.item.id]).toEqual([true, 'bat']);
  expect([character.give('glock', 3, 5), character.item]).toMatchObject([true, { id: 'glock', ammo: 3 }]);
  expect([character.carry('ammo9', 4), dropped.size]).toEqual([4, 0]);
  expect(character.give('glock', undefined, 100, { drop: true })).toBe(false);
  expect([...dropped]).toEqual([
    ['glock', 1],
    ['ammo9', 100],
  ]);
  character.inv.addNew('jeans');
  expect([character.give('grenade', undefined, 2), character.inv.count('grenade')]).toEqual([true, 2]);
  expect(() => character.give('constructor')).toThrow('No item "constructor"');
});

test('drops everything for a body that holds nothing', () => {
  const bodies = new BodyRegistry();
  const claws = {
    kind: 'melee',
    id: 'claws',
    name: 'Claws',
    damage: 1,
    range: 1,
    arc: 1,
    swing: 1,
    hitAt: 1,
  };
  bodies.define('bear', { capabilities: { items: false }, naturalWeapon: { ...claws, knockback: 1 } });
  const dropped: string[] = [];
  Object.assign(world, {
    packages: { ...world.packages, bodies },
    pickups: { drop: (_: Character, items: { id: string }[]) => dropped.push(...items.map(({ id }) => id)) },
  });
  const character = world.character();
  for (const id of ['heavyArmor', 'glock']) character.inv.addNew(id);
  character.setBody('bear');
  expect(dropped).toEqual(['heavyArmor', 'glock']);
  expect([character.inv.all(), character.inv.addNew('glock')]).toEqual([[], 1]);
});
