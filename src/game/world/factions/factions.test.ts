import { beforeEach, describe, expect, it } from 'vitest';
import type { Character } from '#simulation/characterEntity/character.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { SmallWorld } from '../testing/smallWorld.ts';
import type { FactionDefinition } from './factions.ts';

let world: SmallWorld;
const member = (team: string, x = 0, z = 0, reaction?: string): Character =>
  Object.assign(world.character(x, z, 0, { team }), { roleDef: reaction && { reaction } });

beforeEach(() => {
  world = new SmallWorld(kitMap((kit) => kit.solid(30, 40, 20, 1, 0, 0, 4), { size: 100 }));
  world.factions.begin({
    red: { label: 'Reds', relations: { blue: 'hostile' } },
    blue: {},
    wild: { default: 'hostile' },
    calm: { default: 'ally' },
  });
});

describe('factions', () => {
  it.each([
    ['red', 'blue', 'hostile'],
    ['blue', 'red', 'hostile'],
    ['wild', 'calm', 'hostile'],
    ['calm', 'wild', 'ally'],
    ['blue', 'calm', 'neutral'],
    ['nobody', 'nobody', 'ally'],
    ['nobody', 'red', 'neutral'],
    ['__proto__', 'constructor', 'neutral'],
  ])('%s sees %s as %s', (a, b, relation) => {
    expect(world.factions.relation(a, b)).toBe(relation);
  });

  it('follow teams, unless a character has a secret faction', () => {
    const { factions } = world;
    const [spy, red, stray] = [member('blue'), member('red'), member('')];
    expect([factions.relation(spy, red), factions.relation(stray, stray)]).toEqual(['hostile', 'ally']);
    expect(factions.relation(stray, member(''))).toBe('neutral');
    factions.setSecret(spy, 'red');
    expect([factions.relation(spy, red), factions.secretOf(spy)]).toEqual(['ally', 'red']);
    factions.begin({ red: { relations: { blue: 'hostile' } }, blue: {} });
    expect(factions.relation(spy, red)).toBe('hostile');
  });

  it('can change relations, except with themselves', () => {
    const { factions } = world;
    factions.setRelationship('blue', 'red', 'ally');
    expect([factions.relation('red', 'blue'), factions.list()]).toEqual([
      'ally',
      ['red', 'blue', 'wild', 'calm'],
    ]);
    expect(() => factions.setRelationship('red', 'red', 'hostile')).toThrow(
      'A faction is always friendly with itself.',
    );
    expect(() => factions.setRelationship('red', 'grey', 'ally')).toThrow(
      'Define both factions before setting their relationship.',
    );
    expect(() => factions.setRelationship('red', 'blue', 'foe' as 'hostile')).toThrow(
      'Choose ally, neutral or hostile.',
    );
  });

  it.each([
    ['', {}, 'A faction needs an id'],
    ['grey', { relations: { red: 'foe' } }, 'Faction grey: relation to red must be ally, neutral or hostile'],
    ['grey', { default: 'foe' }, 'Faction grey: default must be ally, neutral or hostile'],
  ])('refuse "%s" as %o', (id, definition, sentence) => {
    expect(() => world.factions.define(id, definition as FactionDefinition)).toThrow(sentence);
    expect(world.factions.has(id)).toBe(false);
  });
});

describe('grudges', () => {
  it('expire, and are never shortened', () => {
    const [a, b] = [member('blue'), member('calm')];
    const { factions } = world;
    factions.grudge(a, b);
    world.time = 10;
    factions.grudge(a, b, 5);
    world.time = 30;
    expect(factions.holdsGrudge(a, b)).toBe(true);
    world.time = 30.1;
    expect([factions.holdsGrudge(a, b), a.grudges.size]).toEqual([false, 0]);
    factions.grudge(a, b);
    factions.forgive(a);
    expect(factions.holdsGrudge(a, b)).toBe(false);
  });

  it('are given on a hit to the victim, to sympathetic witnesses and to followers', () => {
    const victim = member('blue', 0, 0);
    const attacker = member('calm', 3, 0);
    const witnesses: readonly [string, Character, (Character | undefined)?][] = [
      ['a friend 59 m away to both sides', member('blue', 59, -59), attacker],
      ['a friend who is too far', member('blue', 61, 0)],
      ['a friend behind a wall', member('blue', 30, 45)],
      ['a stranger', member('other', 5, 5)],
      ['a stranger who protects', member('other', 6, 5, 'protect'), attacker],
      ['a friend who flees', member('blue', 7, 5, 'flee')],
      ['a friend who fights the attacker already', member('sworn', 8, 5)],
      ['a player', Object.assign(member('blue', 9, 5), { isPlayer: true })],
      [
        'a follower',
        Object.assign(member('other', -90, 90), { brain: { leader: attacker, release() {} } }),
        victim,
      ],
    ];
    world.factions.define('sworn', { relations: { calm: 'hostile', blue: 'ally' } });
    victim.damage(10, undefined, attacker);
    expect(world.factions.holdsGrudge(victim, attacker)).toBe(true);
    const angry = witnesses.filter(([, { grudges }]) => grudges.size > 0);
    expect(angry.map(([who]) => who)).toEqual(
      witnesses.filter(([, , against]) => against).map(([who]) => who),
    );
    for (const [, { grudges }, against] of angry) expect(grudges.has(against!)).toBe(true);
  });

  it.each([
    ['defend', 'hostile', false, true],
    ['defend', 'neutral', false, false],
    ['defend', 'neutral', true, true],
    ['defend', 'ally', true, false],
    ['attack', 'neutral', false, true],
    ['attack', 'ally', false, false],
    ['attack', 'ally', true, true],
    ['flee', 'hostile', true, false],
    ['surrender', 'hostile', true, false],
  ] as const)(
    'make whoever would %s fight the %s (with a grudge: %s): %s',
    (reaction, to, isAngry, fights) => {
      const [a, b] = [member('red', 0, 0, reaction), member('blue')];
      world.factions.setRelationship('red', 'blue', to);
      if (isAngry) world.factions.grudge(a, b);
      expect(world.factions.isTarget(a, b)).toBe(fights);
      world.friendlyFire = true;
      expect(world.factions.isTarget(a, b)).toBe(fights || (reaction === 'defend' && isAngry));
      b.setState('dead');
      expect(world.factions.isTarget(a, b)).toBe(false);
    },
  );
});
