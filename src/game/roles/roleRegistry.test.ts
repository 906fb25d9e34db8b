import { beforeEach, describe, expect, test } from 'vitest';
import type { RoleRegistry } from './roleRegistry.ts';
import { TestPackages } from './testing/testPackages.ts';

let packages: TestPackages;
let roles: RoleRegistry;

beforeEach(() => {
  packages = new TestPackages();
  ({ roles } = packages);
  roles.define('people', 'soldier', {
    label: 'Soldier',
    reaction: 'defend',
    behaviors: ['npc.cover', 'npc.fight', 'npc.patrol'],
    profile: { sight: 90, fleeDistance: [10, 20] },
    look: { model: ['shirt'], outfit: ['helmet', 'boots'] },
    looks: { red: { outfit: ['cap'] } },
    loadout: ['rifle'],
    abilities: { heal: { radius: 3, rate: 1 }, shop: true },
    class: { limit: 4 },
  });
});

const behaviorsOf = (id: string): string[] => roles.resolve(id).behaviors.map((behavior) => behavior.id);

describe('what a registry refuses', () => {
  const role = 'Role x (package me)';
  test.each([
    [[], `${role}: definition must be an object`],
    [null, `${role}: definition must be an object`],
    [{ reaction: 'run' }, `${role}: reaction must be one of flee, surrender, defend, protect, attack`],
    [{ extends: '', reaction: 'flee' }, `${role}: extends must be a nonempty id`],
    [{ body: 4 }, `${role}: body must be a nonempty id`],
    [{ supplies: {} }, `${role}: supplies must be an array`],
    [{ abilities: [] }, `${role}: abilities must be an object`],
    [{ weights: { 'npc.hunt': -1 } }, `${role}: weight npc.hunt must be finite and nonnegative`],
    [{ profile: { sight: Infinity } }, `${role}: profile sight must be finite`],
    [{ speed: '2' }, `${role}: speed must be finite and nonnegative`],
    [{ targeting: 'nearest' }, `${role}: targeting must be a function or null`],
    [{ class: true }, `${role}: class must be an object or null`],
    [{ class: { limit: 1.5 } }, `${role}: class limit must be a nonnegative integer or Infinity`],
    [{ class: { npcWeight: Infinity } }, `${role}: class npcWeight must be finite and nonnegative`],
    [{ looks: { red: 'red' } }, `${role}: look must be an object`],
    [{ look: { outfit: 'helmet' } }, `${role}: look.outfit must be an array`],
    [{ look: { model: ['suit', 3] } }, `${role}: look.model must be an id or array of ids`],
  ])('%j', (spec, message) => {
    expect(() => roles.define('me', 'x', spec as object)).toThrow(new Error(message));
    expect(roles.list()).toEqual(['soldier']);
  });

  test('invalid ids, and ids of other owners', () => {
    for (const id of ['1st', '_x', '', 'a b', 'x'.repeat(65)]) {
      expect(() => roles.add('me', id, {})).toThrow(
        `Role id "${id}" must be letters, digits, _ . : - (up to 64)`,
      );
    }
    roles.add('me', `x${'.:-_0'.repeat(12)}abc`, {});
    expect(() => roles.define('me', 'soldier', {})).toThrow('both provide role "soldier"');
  });

  test('patches of unknown roles, and patches that change the parent', () => {
    expect(() => roles.patch('me', 'later', {})).toThrow(
      'Package me extends role "later", which doesn\'t exist (yet: require the package that defines it)',
    );
    expect(() => roles.patch('me', 'soldier', { speed: -1 })).toThrow(
      'Package me patch of role soldier: speed must be finite and nonnegative',
    );
    expect(() => roles.patch('me', 'soldier', { extends: 'x' })).toThrow('patches cannot change ancestry');
    packages.modes.war = { roles: { medic: {} } };
    for (const [mode, role] of [
      ['war', 'constructor'],
      ['toString', 'medic'],
    ] as const) {
      expect(() => roles.patchMode('me', mode, role, {})).toThrow(
        `mode ${mode} does not define role ${role}`,
      );
    }
  });

  test('roles that extend themselves or an unknown role, and unknown behaviours', () => {
    roles.add('me', 'a', { extends: 'b' });
    roles.add('me', 'b', { extends: 'a' });
    roles.add('me', 'orphan', { extends: 'nobody' });
    roles.add('me', 'odd', { behaviors: ['odd.one'] });
    expect(() => roles.resolve('a')).toThrow('Role "a" extends itself');
    expect(() => roles.resolve('orphan')).toThrow(new Error('No role "nobody"'));
    expect(() => roles.resolve('odd')).toThrow('Role odd (package me): No NPC behavior "odd.one"');
  });
});

describe('a role', () => {
  test('merges inherited fields, its own, and patches to its ancestors', () => {
    const targeting = () => null;
    class Heal {
      readonly id = 'own';
      readonly priority = 7;
      readonly #result = 'healed';
      run(): string {
        return this.#result;
      }
    }
    roles.define('people', 'medic', {
      extends: 'soldier',
      label: 'Medic',
      remove: ['npc.fight'],
      behaviors: [new Heal()],
      add: ['npc.ignored'],
      weights: { 'npc.patrol': 0, 'npc.cover': undefined },
      profile: { fleeDistance: [1, 2], sight: undefined },
      outfit: ['cap'],
      abilities: { shop: false, heal: { radius: 9 } },
      class: { npcWeight: 2 },
      targeting,
    });
    roles.patch('mod', 'soldier', { profile: { sight: 50 }, looks: { red: null, blue: { model: 'suit' } } });
    const medic = roles.resolve('medic');
    expect(medic).toMatchObject({
      id: 'medic',
      owner: 'people',
      chain: ['soldier', 'medic'],
      name: 'Medic',
      short: 'SOL',
      reaction: 'defend',
      calm: false,
      weights: { 'npc.patrol': 0 },
      loadout: ['rifle'],
      targeting,
    });
    expect(medic.profile).toEqual({ sight: 50, fleeDistance: [1, 2] });
    expect(medic.look).toEqual({ model: ['shirt'], outfit: ['cap'] });
    expect(medic.looks).toEqual({ blue: { model: 'suit' } });
    expect(medic.abilities).toEqual({ heal: { radius: 9 } });
    expect(medic.class).toEqual({ limit: 4, npcWeight: 2 });
    expect(behaviorsOf('medic')).toEqual(['npc.cover', 'npc.patrol', 'own']);
    const heal = medic.behaviors.at(-1);
    expect([heal?.score({}, {}), heal?.run({}, 0, {})]).toEqual([7, 'healed']);
    expect(medic.abilities.constructor).toBeUndefined();
  });

  test('keeps the place of a behaviour that is replaced, and moves one that is removed and added', () => {
    const fight = { id: 'npc.fight', score: () => 1, run: () => true };
    roles.patch('mod', 'soldier', { add: [fight], behaviors: ['npc.ignored'] });
    expect(behaviorsOf('soldier')).toEqual(['npc.cover', 'npc.fight', 'npc.patrol']);
    expect(roles.resolve('soldier').behaviors[1]).toBe(fight);
    roles.patch('mod', 'soldier', { remove: ['npc.cover'], behaviors: ['npc.cover'] });
    expect(behaviorsOf('soldier')).toEqual(['npc.fight', 'npc.patrol', 'npc.cover']);
  });

  test.each([
    [{}, 'defend', false],
    [{ calm: true }, 'flee', true],
    [{ calm: false }, 'defend', false],
    [{ reaction: 'surrender' }, 'surrender', true],
    [{ reaction: 'attack', calm: true }, 'attack', true],
  ])('that says %j reacts by "%s"; calm: %s', (spec, reaction, calm) => {
    roles.add('me', 'x', spec);
    expect(roles.resolve('x')).toMatchObject({ reaction, calm });
  });

  test('passes on its reaction, but not an explicit calm flag', () => {
    roles.add('me', 'guard', { extends: 'soldier' });
    roles.patch('mod', 'soldier', { calm: true });
    expect([roles.resolve('soldier'), roles.resolve('guard')]).toMatchObject([
      { reaction: 'defend', calm: true },
      { reaction: 'defend', calm: false },
    ]);
  });

  test.each([
    ['city.night_guard', 'City Night Guard', 'CIT'],
    ['team:1', 'Team:1', 'TEA'],
  ])('%s without a name is called %s', (id, label, short) => {
    roles.add('me', id, { label: null });
    expect(roles.resolve(id)).toMatchObject({ label, short, name: label });
  });

  test("is immutable once resolved, and doesn't freeze package data", () => {
    const run = { id: 'run', run: () => true, score: () => 1 };
    const spec = { behaviors: [run], loadout: ['glock'], abilities: { heal: { rate: 1 } } };
    roles.add('me', 'x', spec);
    const role = roles.resolve('x');
    expect(() => (role.loadout as string[]).push('bat')).toThrow();
    expect(() => Object.assign(role.abilities.heal as object, { rate: 2 })).toThrow();
    expect(() => (role.behaviors as object[]).pop()).toThrow();
    spec.loadout.push('knife');
    Object.assign(run, { tuned: true });
    expect(role.loadout).toEqual(['glock']);
    roles.patch('me', 'x', {});
    expect([role.loadout, roles.resolve('x').loadout]).toEqual([['glock'], ['glock', 'knife']]);
  });
});

test('records which package set and overrode each field', () => {
  roles.define('people', 'medic', { extends: 'soldier', look: { model: 'suit' }, loadout: ['glock'] });
  roles.patch('mod', 'soldier', { loadout: ['bat'], weights: {} });
  const { layers, ...rest } = roles.inspect('medic');
  expect(layers.map(({ role, kind, fields }) => [role, kind, fields])).toEqual([
    ['soldier', 'definition', expect.arrayContaining(['profile.sight', 'look.model', 'class.limit'])],
    ['soldier', 'patch', ['loadout']],
    ['medic', 'definition', ['look.model', 'loadout']],
  ]);
  const writer = (by: string, role: string, kind: string) => ({ package: by, role, kind });
  expect(rest).toEqual({
    id: 'medic',
    owner: 'people',
    chain: ['soldier', 'medic'],
    overrides: [
      {
        field: 'loadout',
        previous: writer('people', 'soldier', 'definition'),
        next: writer('mod', 'soldier', 'patch'),
      },
      {
        field: 'loadout',
        previous: writer('mod', 'soldier', 'patch'),
        next: writer('people', 'medic', 'definition'),
      },
    ],
  });
});

describe('what a role names must be installed', () => {
  test.each([
    [{ body: 'bear' }, 'Unknown body: bear'],
    [{ loadout: ['constructor'] }, 'equipment: unknown item constructor'],
    [{ oneOf: [null] }, 'equipment: unknown item null'],
    [{ supplies: [{ id: 'pie', count: 1 }] }, 'supplies: unknown item pie'],
    [{ supplies: [{ id: 'grenade', count: 0 }] }, 'supplies grenade: count must be a positive integer'],
    [{ look: { model: 'robot' } }, 'unknown character model robot'],
    [{ looks: { red: { outfit: [{ pick: [] }] } } }, 'outfit pick needs item ids'],
    [{ outfit: [null] }, 'outfit pick needs item ids'],
    [{ outfit: [{ pick: ['cap'], chance: 2 }] }, 'outfit chance must be 0–1'],
    [{ outfit: ['top hat'] }, 'outfit: unknown item top hat'],
    [{ outfit: [{ id: 'glock' }] }, 'outfit glock is not clothing'],
  ])('%j', (spec, problem) => {
    roles.add('me', 'x', spec);
    expect(() => roles.validateRole('x')).toThrow(new Error(`Role x (package me): ${problem}`));
  });

  test('and all errors are reported together, with the packages that may have caused them', () => {
    roles.add('me', 'x', { extends: 'nobody' });
    roles.patch('mod', 'soldier', { loadout: ['pie'] });
    const suspects = (by: string) => `(package ${by}; installed patches: mod)`;
    expect(() => roles.validateAll()).toThrow(
      new Error(
        `Invalid NPC roles:\nRole soldier ${suspects('people')}: equipment: unknown item pie\n` +
          `Role x ${suspects('me')}: No role "nobody"`,
      ),
    );
    expect(() => roles.validateRole('y')).toThrow(`Role y ${suspects('null')}: No role "y"`);
  });
});

describe('the roles of a mode', () => {
  beforeEach(() => {
    packages.modes.war = { roles: { scout: { extends: 'soldier', speed: 1.2 } } };
    roles.useModeRoles('war', packages.modes.war?.roles);
  });

  test('exist while it runs, with package patches applied', () => {
    roles.patchMode('mod', 'war', 'scout', { speed: 2 });
    expect(roles.classes().map(({ id, owner, speed }) => [id, owner, speed])).toEqual([
      ['soldier', 'people', undefined],
      ['scout', 'mode.war', 2],
    ]);
    const scout = roles.resolve('scout');
    roles.useModeRoles('duel', { scout: { class: {} } });
    expect(roles.resolve('scout')).toMatchObject({ owner: 'mode.duel', chain: ['scout'] });
    roles.useModeRoles('peace');
    expect(() => roles.resolve('scout')).toThrow('No role "scout"');
    expect(scout.speed).toBe(2);
    roles.useModeRoles('war', packages.modes.war?.roles);
    expect(roles.resolve('scout').speed).toBe(2);
  });

  test("are kept when another mode's roles are invalid", () => {
    const before = roles.resolve('scout');
    expect(() => roles.useModeRoles('duel', { duellist: {}, soldier: {} })).toThrow(
      'Mode duel defines role "soldier", which package people already provides (extend it with a new id)',
    );
    expect(() => roles.useModeRoles('duel', { duellist: { body: 'bear' } })).toThrow('Unknown body: bear');
    expect(roles.list()).toEqual(['soldier', 'scout']);
    expect(roles.resolve('scout')).toBe(before);
  });

  test('can be previewed before it runs', () => {
    const preview = roles.preview('duel', { duellist: { extends: 'soldier' } });
    expect([preview.list(), roles.list()]).toEqual([
      ['soldier', 'duellist'],
      ['soldier', 'scout'],
    ]);
    expect(() => roles.preview('duel', { duellist: { extends: 'scout' } })).toThrow('No role "scout"');
  });

  test("don't affect the mode's permanent registrations, except those that need them", () => {
    roles.define('mode.war', 'veteran', {});
    roles.define('mode.war', 'corporal', { extends: 'recruit' });
    roles.define('mode.war', 'recruit', { extends: 'scout' });
    roles.define('mod', 'ranger', { extends: 'scout' });
    roles.useModeRoles('peace');
    expect(roles.list()).toEqual(['soldier', 'veteran']);
    roles.useModeRoles('war', packages.modes.war?.roles);
    expect(roles.list()).toEqual(['soldier', 'veteran', 'recruit', 'corporal', 'ranger', 'scout']);
  });
});

test('a failed installation leaves no trace', () => {
  const before = roles.resolve('soldier');
  packages.modes.war = { roles: { scout: {} } };
  const restore = roles.capture();
  roles.define('mod', 'soldier2', { extends: 'soldier' });
  roles.patch('mod', 'soldier', { speed: 3 });
  roles.patchMode('mod', 'war', 'scout', { speed: 3 });
  expect(roles.resolve('soldier2').speed).toBe(3);
  restore();
  expect(roles.list()).toEqual(['soldier']);
  expect(roles.resolve('soldier')).toBe(before);
  roles.useModeRoles('war', packages.modes.war.roles);
  expect(roles.resolve('scout').speed).toBeUndefined();
});
