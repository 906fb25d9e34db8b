import { beforeEach, describe, expect, test } from 'vitest';
import { PackageManager } from '#game/packages/packageManager.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { type ItemInstance, makeItem } from '#simulation/inventory/item.ts';
import { SmallWorld } from '../world/testing/smallWorld.ts';
import { equipRole, isRole, replaceRoleKit, roleOf, validateNpcAssignment } from './kit.ts';
import { applyRoleLook, lookFor, modelFor } from './roleLook.ts';
import type { RoleRegistry } from './roleRegistry.ts';
import { TestPackages } from './testing/testPackages.ts';

let world: SmallWorld;
let roles: RoleRegistry;

const uniform = ['tshirt', 'cargoPants', 'boots'];
const claws = { kind: 'melee', id: 'claws', name: 'Claws', damage: 1, range: 1, arc: 1, swing: 1, hitAt: 1 };

beforeEach(() => {
  world = new SmallWorld();
  const packages = new TestPackages();
  ({ roles } = packages);
  world.packages = Object.assign(new PackageManager(world), { roles, bodies: packages.bodies });
  packages.bodies.define('bear', {
    health: 260,
    capabilities: { items: false, vehicles: false },
    naturalWeapon: { ...claws, knockback: 1 },
  });
  roles.define('people', 'civilian', { outfit: ['tshirt', 'jeans'] });
  roles.define('people', 'soldier', {
    outfit: uniform,
    looks: { red: { model: 'suit', outfit: ['cap', 'hoodie', 'jeans'] } },
    loadout: ['glock', 'bat'],
    oneOf: ['rifle', 'smg', 'shotgun'],
    supplies: [{ id: 'grenade', count: 2 }],
    armor: 20,
    class: {},
  });
  roles.define('people', 'medic', { extends: 'soldier' });
  roles.define('animals', 'bear', { body: 'bear', outfit: uniform, loadout: ['glock'], armor: 5 });
});

const carried = ({ inv }: Character): string[] => inv.all().map(({ id }) => id);
const worn = ({ inv }: Character): string[] =>
  Object.values(inv.slots).flatMap((item) => (item ? [item.id] : []));

describe('a kit', () => {
  test('comes with one of several guns in hand, spare rounds, clothes and supplies', () => {
    const character = world.character();
    const draws = [0.5];
    expect(equipRole(character, 'medic', () => draws.shift() ?? 0)).toBe(roles.resolve('medic'));
    expect(character.item).toMatchObject({ id: 'smg', ammo: character.inv.weapons.primary1?.ammo });
    expect(character.inv.weapons).toMatchObject({ sidearm: { id: 'glock' }, melee: { id: 'bat' } });
    expect(worn(character)).toEqual(['tshirt', 'cargoPants', 'boots']);
    expect(character.inv.count('grenade')).toBe(2);
    expect(character.inv.count('ammo9')).toBeGreaterThan(0);
    expect([character.armor, character.armorMax]).toEqual([20, 20]);
    expect([character.role, character.roleOwner, character.classId]).toEqual(['medic', 'people', 'medic']);
    expect(character.cls).toBe(character.roleDef);
    const isIn = ['medic', 'soldier', 'civilian', 'constructor'].map((id) => isRole(character, id));
    expect(isIn).toEqual([true, true, false, false]);
  });

  test('is added to the inventory, or replaces it', () => {
    const character = world.character();
    equipRole(character, 'soldier', () => 0);
    equipRole(character, 'soldier', () => 0);
    expect(character.inv.weapons).toMatchObject({ primary1: { id: 'rifle' }, primary2: { id: 'rifle' } });
    replaceRoleKit(character, 'medic');
    replaceRoleKit(character, 'medic');
    expect([character.inv.count('grenade'), character.inv.weapons.primary2]).toEqual([2, undefined]);
    const before = carried(character);
    expect(() => replaceRoleKit(character, 'nobody')).toThrow('No role "nobody"');
    expect(carried(character)).toEqual(before);
  });

  test("skips what doesn't fit, and throws for an unknown item", () => {
    const character = world.character();
    const soldier = roles.resolve('soldier');
    equipRole(character, { ...soldier, supplies: [{ id: 'grenade', count: 500 }] });
    expect(character.inv.weapons.sidearm?.id).toBe('glock');
    expect(character.inv.count('grenade')).toBeLessThan(500);
    const odd = { ...soldier, oneOf: [], loadout: ['constructor'] };
    expect(() => equipRole(character, odd)).toThrow('Role soldier gives "constructor", which isn\'t an item');
  });

  test('has its first weapon in hand, also after clothes and grenades', () => {
    const character = world.character();
    const loadout = ['hoodie', 'grenade', 'rifle', 'glock'];
    equipRole(character, { ...roles.resolve('civilian'), loadout });
    expect(character.item.id).toBe('rifle');
  });

  test('of a body without hands is only armour, and held items are dropped', () => {
    const character = world.character();
    equipRole(character, 'soldier');
    equipRole(character, 'bear');
    expect([carried(character), character.armor, character.health, character.item.id]).toEqual([
      [],
      5,
      260,
      'claws',
    ]);
    expect(world.pickups.list).toHaveLength(1);
  });
});

describe('the look', () => {
  test('picks a model by character id, and inherits it if the role has none', () => {
    const pick = (id: string, variation: number, faction = ''): string => {
      const role = roleOf(world, id);
      return modelFor(role, lookFor(role, faction), variation);
    };
    roles.add('me', 'clerk', { look: { model: ['casual', 'suit'] } });
    roles.add('me', 'vendor', { extends: 'civilian' });
    roles.add('me', 'baker', { extends: 'vendor' });
    expect([pick('clerk', 7), pick('clerk', -4), pick('baker', 2)]).toEqual(['suit', 'casual', 'suit']);
    expect([pick('civilian', 1), pick('soldier', 2), pick('soldier', 2, 'red')]).toEqual([
      'shirt',
      'longSleeve',
      'suit',
    ]);
  });

  test('keeps a custom model, unless the mode forbids them', () => {
    roles.add('me', 'clerk', { look: { model: 'suit' } });
    const wears = (isPlayer: boolean): string => {
      const character = world.character(0, 0, 0, { modelId: 'casual', isPlayer });
      equipRole(character, 'clerk');
      return character.modelId;
    };
    expect([wears(true), wears(false)]).toEqual(['casual', 'casual']);
    world.mode = { settings: { customModels: false } };
    expect([wears(true), wears(false)]).toEqual(['suit', 'casual']);
  });

  test('changes with the faction, and keeps the pocket contents', () => {
    const character = world.character();
    equipRole(character, { ...roles.resolve('soldier'), oneOf: [] });
    const weapons = { ...character.inv.weapons };
    const gloves = makeItem('workGloves');
    expect(character.inv.add(gloves, { equip: false })).toBe(true);
    const count = (items: readonly ItemInstance[]) => items.reduce((sum, item) => sum + item.count, 0);
    const belongings = count(character.inv.pocketed());
    character.team = 'red';
    applyRoleLook(character);
    expect([worn(character), character.modelId]).toEqual([['cap', 'hoodie', 'jeans'], 'suit']);
    expect(character.inv.weapons).toEqual(weapons);
    const fallen = world.pickups.list.flatMap(({ items }) => items);
    expect(count([...character.inv.pocketed(), ...fallen])).toBe(belongings);
  });
});

test('a faction without clothes of its own leaves on what the loadout brought', () => {
  roles.add('me', 'guard', { look: { outfit: [] }, loadout: ['hoodie'] });
  const character = world.character();
  equipRole(character, 'guard');
  character.team = 'red';
  applyRoleLook(character);
  expect(worn(character)).toEqual(['hoodie']);
});

test("players and vehicle occupants can't be assigned just any role", () => {
  const character = world.character();
  expect(validateNpcAssignment(character, 'bear').id).toBe('bear');
  character.enterVehicle(world.tank(0, 0), 0);
  expect(() => validateNpcAssignment(character, 'bear')).toThrow(
    'Leave the vehicle before changing to this body',
  );
  expect(validateNpcAssignment(character, 'medic').id).toBe('medic');
  roles.add('me', 'odd', { body: 'cat' });
  expect(() => validateNpcAssignment(character, 'odd')).toThrow('Role odd (package me): Unknown body: cat');
  character.isPlayer = true;
  expect(() => validateNpcAssignment(character, 'medic')).toThrow(
    'Cannot assign an NPC role to a possessed actor',
  );
});
