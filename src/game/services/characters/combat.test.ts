import { beforeEach, describe, expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import type { ModeServices } from '../modeServices.ts';
import { ServiceRound } from '../testing/serviceRound.ts';

let round: ServiceRound;
let game: ModeServices;
let ann: Character;
let bob: Character;

beforeEach(() => {
  round = new ServiceRound(kitMap((kit) => kit.solid(10, 0, 2, 10, 0, 0, 3)));
  game = round.game;
  ann = round.world.character(0, 0, 0, { team: 'red' });
  bob = round.world.character(0, 3, 0, { team: 'blue' });
});

describe('combat', () => {
  test('a raycast hits static geometry, not characters', () => {
    const { trace, lineOfSight } = game.combat;
    const eyes = { x: 0, y: 1, z: 0 };
    expect(trace(eyes, { x: 0, y: 0, z: 5 }, 12)).toEqual({ blocked: false, distance: 12 });
    expect(trace(eyes, { x: 5, y: 0, z: 0 }, 50)).toEqual({ blocked: true, distance: expect.closeTo(9, 1) });
    expect(lineOfSight(eyes, { x: 0, y: 1, z: 9 })).toBe(true);
    expect(lineOfSight(eyes, { x: 14, y: 1, z: 0 })).toBe(false);
    expect(() => trace(eyes, { x: 0, y: 0, z: 0 }, 5)).toThrow('Invalid ray direction');
    expect(() => trace(eyes, eyes, -1)).toThrow('Expected a nonnegative duration');
    expect(() => trace(eyes, 'up' as never, 5)).toThrow('Expected a finite world position');
  });

  test('attackers are remembered while they are in the world', () => {
    const carl = round.world.character(3, 3, 0, { team: 'blue' });
    for (const [attacker, points] of [[bob, 5] as const, [carl, 7] as const, [bob, 10] as const]) {
      ann.damage(points, undefined, attacker);
    }
    expect(game.combat.contributors(ann)).toEqual([
      { actor: bob, amount: 15, at: 0 },
      { actor: carl, amount: 7, at: 0 },
    ]);
    bob.die();
    game.actors.remove(carl);
    expect(game.combat.contributors(ann).map(({ actor }) => actor)).toEqual([bob]);
  });

  test('the hit zone determines the damage', () => {
    const { hitZone, zones, zoneDamage, lastZone } = game.combat;
    const head = hitZone(ann, { x: 0, y: 1.75, z: 0 });
    expect([head, zones().includes('head')]).toEqual(['head', true]);
    expect(zoneDamage(ann, head)).toBeGreaterThan(1);
    expect([zoneDamage(ann), zoneDamage(ann, 'constructor'), lastZone(ann)]).toEqual([1, 1, undefined]);
  });

  test('suppression lasts for the duration set last', () => {
    const { suppress, suppressed } = game.combat;
    suppress(ann, { seconds: 2, from: { x: 1, y: 2, z: 3 } });
    expect([suppressed(ann), ann.threatPoint]).toEqual([true, new V(1, 2, 3)]);
    expect(() => suppress(ann, { seconds: 5, from: {} as never })).toThrow(
      'Expected a finite world position',
    );
    expect(() => suppress(ann, {} as never)).toThrow('Expected a nonnegative duration');
    suppress(ann, { seconds: 0 });
    expect(suppressed(ann)).toBe(false);
  });

  test('the held item determines range and noise radius', () => {
    ann.give('glock', 17, 0);
    ann.select('pistol' as never);
    expect(game.combat.range(ann)).toBeGreaterThan(0);
    expect(game.combat.noise(ann)).toBe(1);
  });
});

describe('factions', () => {
  test('decide who fights whom', () => {
    const { factions } = game;
    factions.define('red', { relations: { blue: 'hostile' }, color: 0xff0000 });
    factions.define('blue');
    expect([factions.list(), factions.has('red'), factions.has('constructor')]).toEqual([
      ['red', 'blue'],
      true,
      false,
    ]);
    expect([factions.relation(ann, 'blue'), factions.isTarget(ann, bob)]).toEqual(['hostile', true]);
    factions.setRelationship('red', 'blue', 'neutral');
    expect([factions.relation('blue', game.actors.reference(ann)), factions.isTarget(ann, bob)]).toEqual([
      'neutral',
      false,
    ]);
    expect(() => factions.relation({} as never, 'red')).toThrow('Actor does not belong to this round');
  });

  test('are neutral to nobody, and judge those who have left', () => {
    const { factions } = game;
    factions.define('red', { relations: { blue: 'hostile' } });
    factions.define('blue');
    round.world.removeCharacter(bob);
    const accident = undefined;
    expect([factions.relation(accident, ann), factions.relation(ann, bob)]).toEqual(['neutral', 'hostile']);
    expect(factions.relation(accident, accident)).toBe('neutral');
    expect(round.world.participantOf(accident)).toBeUndefined();
  });

  test('admit members, openly or secretly', () => {
    const { factions } = game;
    factions.define('green', { color: 0x00ff00 });
    factions.define('plain');
    factions.set(ann, 'green');
    factions.set(ann, 'plain');
    expect([ann.team, ann.teamColor]).toEqual(['plain', 0x00ff00]);
    factions.secret(ann, 'blue');
    expect([factions.of(ann), factions.relation(ann, bob), ann.team]).toEqual(['blue', 'ally', 'plain']);
    factions.secret(ann);
    expect(factions.of(ann)).toBe('plain');
    expect(() => factions.set(ann, '')).toThrow('Expected a faction id');
    expect(() => factions.secret(ann, 5 as never)).toThrow('Expected a faction id or null');
  });

  test('allow grudges between characters', () => {
    const { grudge, holdsGrudge, forgive, isTarget } = game.factions;
    grudge(ann, bob);
    grudge(ann, bob, 0.1);
    round.world.pass(1, 0.1);
    expect([holdsGrudge(ann, bob), isTarget(ann, bob), holdsGrudge(bob, ann)]).toEqual([true, true, false]);
    forgive(ann, bob);
    grudge(ann, bob, 0.5);
    round.world.pass(1, 0.1);
    expect(holdsGrudge(ann, bob)).toBe(false);
    expect(() => grudge(ann, bob, -1)).toThrow('Expected a nonnegative duration');
    expect(() => grudge(ann, undefined as never)).toThrow('Actor does not belong to this round');
  });
});

test('friendly fire applies only where the mode allows it', () => {
  const friend = round.world.character(1, 0, 0, { team: 'red' });
  game.rules.friendlyFire(false);
  ann.damage(10, undefined, friend);
  game.rules.friendlyFire(true);
  ann.damage(20, undefined, friend);
  expect(ann.health).toBe(80);
});

test.each([
  [12, '12:00 PM'],
  [0.5, '12:30 AM'],
  [13.75, '1:45 PM'],
])('at hour %d the clock says %s', (hour, text) => {
  round.world.daylight.start(hour);
  expect([game.clock.hour, game.clock.text, game.clock.darkness > 0]).toEqual([hour, text, hour < 1]);
});
