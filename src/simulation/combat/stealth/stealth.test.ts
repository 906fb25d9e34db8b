import { expect, test, vi } from 'vitest';
import { ITEMS } from '#content/stock/items.ts';
import { V } from '#core/vector.ts';
import { ServiceRound } from '#game/services/testing/serviceRound.ts';
import type { Character } from '../../characterEntity/character.ts';
import { FiringRange } from '../testing/firingRange.ts';

function scene(distance: number, state: Partial<Character> = {}) {
  const world = new FiringRange();
  const observer = world.dummy(0, 0);
  const target = Object.assign(world.character(distance, 0), state);
  const scansToSpot = (): number => {
    let scans = 1;
    for (; !world.stealth.observe(observer, target) && scans < 99; scans++) world.time += 0.45;
    return scans;
  };
  return { world, stealth: world.stealth, observer, target, scansToSpot };
}

test.each<[string, number, Partial<Character>, number, number]>([
  ['walking nearby', 10, { moving: true }, 0, 1],
  ['crouched at 60 m', 60, { crouch: 1 }, 0, 2],
  ['prone and far away at night', 115, { prone: 1 }, 1, 15],
  ['the same after a loud shot', 115, { prone: 1, lastShotAt: 0, lastShotLoud: true }, 1, 5],
  ['prone at night, but within reach', 3, { prone: 1 }, 1, 1],
])('scans to spot a target %s', (_name, distance, state, lampLevel, scans) => {
  const { world, scansToSpot } = scene(distance, state);
  world.mode = { dayNight: true };
  world.daylight.lampLevel = lampLevel;
  expect(scansToSpot()).toBe(scans);
});

test.each<[string, (it: ReturnType<typeof scene>) => unknown]>([
  ['the observer has fired', ({ world, observer }) => world.onShot(observer, ITEMS.rifle)],
  ['the observer was attacked', ({ observer, target }) => observer.damage(1, undefined, target)],
  ['the place is hot', ({ stealth, target }) => stealth.addHeat(target.pos, 6)],
  [
    'the mode turns stealth off',
    ({ world }) => Object.assign(world, { modeClass: { stealth: { enabled: false } } }),
  ],
  ['the mode raises the score', ({ world }) => Object.assign(world, { mode: { modifyDetection: () => 1 } })],
])('a hidden target is spotted at once when %s', (_name, prepare) => {
  const it = scene(115, { prone: 1 });
  prepare(it);
  expect(it.scansToSpot()).toBe(1);
});

test('shots and explosions heat a cell and its neighbours, which cool', () => {
  const { world, stealth, observer } = scene(10);
  const heatOf = (action: () => void): number => {
    world.time += 100;
    action();
    return stealth.heat(observer.pos);
  };
  const thrice = (action: () => void) => () => [1, 2, 3].forEach(action);
  expect(heatOf(thrice(() => world.onShot(observer, ITEMS.rifle)))).toBeCloseTo(1.2);
  expect(heatOf(() => world.onShot(observer, { ...ITEMS.rifle, noise: 0.35 }))).toBeCloseTo(0.2);
  expect(heatOf(() => world.onShot(observer, ITEMS.rpg))).toBe(2);
  expect(heatOf(thrice(() => world.explode(new V(40, 0, 0), { damage: 1, radius: 1 })))).toBeCloseTo(7.2);
  world.time += 4;
  expect(stealth.heat(new V(40, 0, 0))).toBe(10);
});

test('concealment stops helping once spotted, until the target is lost', () => {
  const { world, stealth, observer, target } = scene(10, { moving: true });
  const mode = { onSpotted: vi.fn(), onLostSight: vi.fn() };
  world.mode = mode;
  const [spotted, lost] = [world.record('spotted'), world.record('lostSight')];
  for (const volume of [{ factor: 0.5 }, { factor: 0.2 }, { factor: 0, y0: 3 }]) {
    stealth.addVolume({ x: 10, z: 0, radius: 2, ...volume });
  }
  expect(stealth.score(observer, target)).toBe(0.2);
  for (let n = 0; n < 2; n++) stealth.reveal(observer, target);
  world.time += 4;
  expect([stealth.score(observer, target), stealth.spottedBy(target).length]).toEqual([1, 1]);
  world.time += 0.1;
  expect([stealth.isSpotted(observer, target), stealth.exposure(observer, target)]).toEqual([false, 0]);
  const calls = [spotted, lost, mode.onSpotted.mock.calls, mode.onLostSight.mock.calls];
  expect(calls.map(({ length }) => length)).toEqual([1, 1, 1, 1]);
});

test("a mode's settings merge into the stock ones", () => {
  const { world, stealth } = scene(10);
  world.modeClass = { stealth: { heat: { threshold: 12 } } };
  expect(stealth.settings).toMatchObject({ reactTime: 0.3, heat: { threshold: 12, cell: 32 } });
});

test('the mode services check their input, and their state ends with the round', () => {
  const round = new ServiceRound();
  const { stealth } = round.game;
  const volume = { x: 0, z: 0, radius: 2, factor: 0.5 };
  const place = new V();
  for (const [change, message] of [
    [{ x: Number.NaN }, 'Invalid concealment centre'],
    [{ radius: -1 }, 'Expected a nonnegative duration'],
    [{ factor: 1.5 }, 'Concealment factor must be 0–1'],
    [{ radius: 0 }, 'Concealment volume needs x, z, radius > 0 and factor 0..1'],
  ] as const) {
    expect(() => stealth.addConcealment({ ...volume, ...change })).toThrow(message);
  }
  expect(() => stealth.noise(place, 'cell')).toThrow('Unknown noise kind');
  expect([stealth.addConcealment(volume), stealth.noise(place), stealth.addHeat(place, 0)]).toEqual([
    1, 1, 1,
  ]);
  const next = round.again().stealth;
  expect([next.heat(place), next.concealmentAt(place), next.addConcealment(volume)]).toEqual([0, 1, 2]);
  expect(() => stealth.settings).toThrow('inactive round');
});
