import { expect, test } from 'vitest';
import { BodyRegistry } from '#content/definitions/bodies.ts';
import type { Character } from '../../characterEntity/character.ts';
import { WalkingWorld } from '../../characterEntity/testing/walkingWorld.ts';
import { kitMap } from '../../testing/kitMap.ts';

const world = new WalkingWorld(kitMap(() => {}));

const measureSpeed = (person: Character, input: object = {}): number => {
  const { z } = person.pos;
  return z - world.act(person, 1, { moveY: 1, ...input }).pos.z;
};

test('heavy gear and guns slow a character down, as does aiming', () => {
  const person = world.person();
  expect(measureSpeed(person)).toBeCloseTo(3.5);
  person.inv.addNew('heavyArmor');
  expect(measureSpeed(person)).toBeCloseTo(3.5 * 0.92);
  person.inv.addNew('sniper50');
  person.held = 'primary1';
  expect(measureSpeed(person, { aim: true })).toBeCloseTo(3.5 * 0.92 * 0.8 * 0.6);
  expect(person.aimT).toBeGreaterThan(0.9);
  person.roleDef = { speed: 1.1 };
  expect(measureSpeed(person)).toBeCloseTo(3.5 * 0.92 * 0.8 * 1.1);
});

test('holds what its quick key names, and rocks otherwise', () => {
  const person = world.person();
  const held: (string | undefined)[] = [];
  person.model.setHeld = (model) => held.push(model);
  for (const id of ['duffel', 'glock', 'grenade', 'smokeGrenade']) person.inv.addNew(id);
  const itemAt = (key: Character['held']): string => {
    person.held = key;
    return person.item.id;
  };
  expect([itemAt('rocks'), itemAt('melee'), itemAt(undefined)]).toEqual(['rock', 'rock', 'rock']);
  expect([itemAt('sidearm'), itemAt('throwable')]).toEqual(['glock', 'grenade']);
  person.throwableId = 'smokeGrenade';
  expect(itemAt('throwable')).toBe('smokeGrenade');
  person.inv.changed();
  person.inv.changed();
  expect(held.at(-1)).toBe('smokeGrenade');
  expect(held).toHaveLength(2);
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
  const person = world.person();
  expect([person.give('bat'), person.item.id]).toEqual([true, 'bat']);
  expect([person.give('glock', 3, 5), person.item]).toMatchObject([true, { id: 'glock', ammo: 3 }]);
  expect([person.carry('ammo9', 4), dropped.size]).toEqual([4, 0]);
  expect(person.give('glock', undefined, 100, { drop: true })).toBe(false);
  expect([...dropped]).toEqual([
    ['glock', 1],
    ['ammo9', 100],
  ]);
  person.inv.addNew('jeans');
  expect([person.give('grenade', undefined, 2), person.inv.count('grenade')]).toEqual([true, 2]);
  expect(() => person.give('constructor')).toThrow('No item "constructor"');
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
  const person = world.person();
  for (const id of ['heavyArmor', 'glock']) person.inv.addNew(id);
  person.setBody('bear');
  expect(dropped).toEqual(['heavyArmor', 'glock']);
  expect([person.inv.all(), person.inv.addNew('glock')]).toEqual([[], 1]);
});
