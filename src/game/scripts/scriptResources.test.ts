import { beforeEach, expect, test, vi } from 'vitest';
import type { GameMode } from '#game/modes/gameMode.ts';
import type { ModeServices } from '#game/services/modeServices.ts';
import { ServiceRound } from '#game/services/testing/serviceRound.ts';
import { makeItem } from '#simulation/inventory/item.ts';

const CRATE = { label: 'Crate', size: [1, 1, 1], color: 0, physics: { mode: 'none' } };

let round: ServiceRound;
let game: ModeServices;
const world = () => round.world;
const crate = () => world().objects.create(CRATE, { position: [3, 0, 3] });

beforeEach(() => {
  round = new ServiceRound();
  game = round.game;
  world().state = 'play';
});

test('ending a round removes everything that its scripts created', () => {
  const { scene, events } = world();
  const before = scene.children.length;
  const heard = vi.fn();
  const late = vi.fn();
  const group = game.resources.create('battle');
  const [character, tank, boat] = [world().character(), world().tank(5, 5), world().rowboat(0, 0)];
  for (const thing of [character, tank, boat, crate()]) expect(group.track(thing)).toBe(thing);
  group.listen('simulationStep', heard);
  group.every('tick', 0.1, late);
  world().pass(0.05);
  expect(heard).toHaveBeenCalledTimes(3);
  game.defer(late);
  const next = round.again();
  expect([world().characters, world().vehicles, world().boats, world().objects.all()]).toEqual([
    [],
    [],
    [],
    [],
  ]);
  expect([tank.removed, boat.removed, scene.children.length]).toEqual([true, true, before]);
  world().pass(0.5);
  expect([heard.mock.calls.length, late.mock.calls.length]).toEqual([3, 0]);
  expect(() => group.after('more', 1, late)).toThrow('Script runtime is inactive');
  expect(() => game.defer(late)).toThrow('Script runtime is inactive');
  group.dispose();
  expect(next.resources.create().remaining('tick')).toBeUndefined();
  expect(events).toBe(world().events);
  expect(world().problems).toEqual([]);
});

test('a group disposed mid-round removes only its own entities', () => {
  const [mine, other] = [crate(), crate()];
  const [one, two] = [game.resources.create('one'), game.resources.create('two')];
  one.track(mine);
  one.track(mine);
  expect(() => two.track(mine)).toThrow('Resource already belongs to another group');
  two.track(other);
  one.dispose();
  expect(world().objects.all()).toEqual([other]);
  expect(() => one.own(() => {})).toThrow('Resource group has been disposed');
});

test('occupants are ejected before a vehicle is removed', () => {
  const ann = world().join({ name: 'Ann' }).character!;
  const tank = world().tank(5, 5, ann.team);
  expect(tank.enter(ann)).toBe(true);
  const group = game.resources.create();
  group.track(tank);
  group.dispose();
  expect([ann.vehicle, ann.alive, tank.crew.length, world().vehicles]).toEqual([undefined, true, 0, []]);
  expect(ann.pos.x).toBeGreaterThan(7);
});

test('players outlive the groups that they are in', () => {
  const ann = world().join({ name: 'Ann' });
  const group = game.resources.create();
  group.track(ann);
  group.dispose();
  expect(world().participants).toEqual([ann]);
  expect(game.resources.create().track(ann)).toBe(ann);
});

test('what a character leaves behind belongs to its group', () => {
  const [ann, bob] = [world().character(), world().character(3)];
  const group = game.resources.create();
  group.track(ann);
  for (const character of [ann, bob]) {
    world().pickups.drop(character, [makeItem('rifle')]);
  }
  expect(world().pickups.list.length).toBe(2);
  group.dispose();
  expect(world().pickups.list.length).toBe(1);
});

test('a full group leaves entities unowned, and reports it once', () => {
  const group = game.resources.create('crowd');
  const ann = world().character();
  group.track(ann);
  for (let n = 1; n < 4096; n++) group.own(() => n);
  expect(() => group.own(() => {})).toThrow('Invalid resource cleanup');
  const removed = vi.fn();
  const scripts = (world().mode as GameMode)._runtime;
  for (let n = 0; n < 3; n++) scripts.inherit([{}, ann], {}, removed);
  expect(world().problems).toEqual([
    'The resource group "crowd" is full: what its entities spawn or drop is not removed with it',
  ]);
  group.dispose();
  expect(removed).not.toHaveBeenCalled();
});

test('an entity that is already gone is not removed again', () => {
  const group = game.resources.create();
  const character = world().character();
  group.track(character);
  world().removeCharacter(character);
  const dispose = vi.spyOn(character, 'dispose');
  group.dispose();
  expect(dispose).not.toHaveBeenCalled();
});

test('clean-ups all run, newest first, then report the failures', () => {
  const order: string[] = [];
  const fail = (reason: string) => () => {
    order.push(reason);
    throw new Error(reason);
  };
  const group = game.resources.create('broken');
  group.own(() => order.push('oldest'));
  group.own(fail('second'));
  const withdraw = group.own(() => order.push('withdrawn'));
  group.own(fail('newest'));
  withdraw();
  let failure: unknown;
  try {
    group.dispose();
  } catch (thrown) {
    failure = thrown;
  }
  expect(order).toEqual(['newest', 'second', 'oldest']);
  expect(failure).toMatchObject({ message: 'Resource cleanup failed', errors: [{ message: 'newest' }, {}] });
});

test('a clean-up that fails keeps neither the round from ending nor the next from beginning', () => {
  const kept = crate();
  game.resources.create('sound').track(kept);
  game.resources.create('broken').own(() => {
    throw new Error('already gone');
  });
  const last = vi.fn();
  game.resources.create('last').own(last);
  round.again();
  expect(last).toHaveBeenCalledOnce();
  expect(world().objects.has(kept)).toBe(false);
  expect(() => game.time).toThrow('inactive round');
  expect(round.game.playing).toBe(true);
  expect(world().problems).toContain('A clean-up of the resource group "broken" failed: already gone');
});

test('clean-ups can still use the services, and what they were given', () => {
  const group = game.resources.create();
  const thing = crate();
  const values = group.values;
  values.define('thing', { type: 'reference', default: thing });
  const reference = values.get('thing') as typeof thing;
  const seen: unknown[] = [];
  group.own(() => seen.push(game.objects.inspect(reference).id));
  group.own(() => values.get('thing'));
  round.again();
  expect(seen).toEqual([thing.id]);
  expect(() => round.game.objects.inspect(reference)).toThrow('Reference belongs to another script runtime');
  expect(world().problems[0]).toContain('Script runtime is inactive');
});

test('deferred callbacks run after the step, each isolated', () => {
  const order: string[] = [];
  game.defer(() => {
    order.push('first');
    game.defer(() => order.push('later'));
    throw new Error('oops');
  });
  game.defer(() => order.push('second'));
  const stop = game.resources.create().listen('simulationStep', () => order.push('step'));
  world().pass(1 / 60);
  stop();
  world().pass(1 / 60);
  expect(order).toEqual(['first', 'second', 'step', 'later']);
  expect(world().problems).toEqual(['A deferred callback failed: oops']);
});

test("a failing listener doesn't block the others", () => {
  const heard = vi.fn();
  const group = game.resources.create('ears');
  group.listen('simulationStep', () => {
    throw new Error('too loud');
  });
  group.listen('simulationStep', heard);
  world().pass(1 / 60);
  expect(heard).toHaveBeenCalledOnce();
  expect(world().problems).toEqual([
    'A listener of "simulationStep" in the resource group "ears" failed: too loud',
  ]);
  expect(() => group.listen('no event', heard)).toThrow('Invalid script subscription');
});

test('a script may end its round from a timer', () => {
  const group = game.resources.create('end');
  const after = vi.fn();
  group.after('end', 0, () => round.again());
  group.after('tooLate', 0, after);
  game.resources.create('other').after('tooLate', 0, after);
  world().pass(0.1);
  expect(after).not.toHaveBeenCalled();
  expect(world().problems).toEqual([]);
});

test("a timer runs its full time, also if another group's timer starts it", () => {
  const [first, second] = [game.resources.create('first'), game.resources.create('second')];
  const times: number[] = [];
  const startIn = (group: typeof first) => () => {
    const start = world().time;
    group.after('wait', 1, () => times.push(world().time - start));
  };
  first.after('start', 0.5, startIn(second));
  second.after('start', 0.5, startIn(first));
  world().pass(2);
  expect(times).toEqual([expect.closeTo(1), expect.closeTo(1)]);
});

test('groups are limited in number, and need valid names', () => {
  for (const label of ['1st', 'x'.repeat(65), '', 'two words']) {
    expect(() => game.resources.create(label)).toThrow('Invalid group label');
  }
  const groups = Array.from({ length: 256 }, () => game.resources.create());
  expect(() => game.resources.create()).toThrow('Invalid group label');
  groups[0]?.dispose();
  expect(game.resources.create('one.more')).toBeDefined();
});
