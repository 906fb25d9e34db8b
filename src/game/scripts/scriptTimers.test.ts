/*
 * Drives named timers by hand with chosen step lengths and checks which callbacks run, in what
 * order and in which update. Callbacks append a name to a list that is emptied before each test,
 * so its contents show the firing order. Errors thrown by callbacks reach a second list through
 * the guard instead of escaping from the update.
 */
import { beforeEach, expect, test } from 'vitest';
import { Guard } from '#core/guard.ts';
import { ScriptTimers } from './scriptTimers.ts';

let problems: string[];
let timers: ScriptTimers;
let fired: string[];
const fire = (name: string) => () => void fired.push(name);

beforeEach(() => {
  problems = [];
  fired = [];
  timers = new ScriptTimers(new Guard((problem) => problems.push(problem)), 'the test');
});

test('timers fire in the order in which their names were added', () => {
  timers.after('b', 1, fire('b'));
  timers.start('a', 0.5, fire('a'), true);
  // Replacing a timer keeps its place in the map, so "b" still fires before "a".
  timers.after('b', 0.2, fire('b again'));
  timers.after('now', 0, fire('now'));
  timers.update(0);
  expect([fired, timers.remaining('now'), timers.cancel('now')]).toEqual([['now'], undefined, false]);
  // This covers seven intervals of "a", yet it fires once and restarts at the full 0.5; the excess
  // is dropped.
  timers.update(3.5);
  expect([fired, timers.remaining('a')]).toEqual([['now', 'b again', 'a'], 0.5]);
  expect([timers.cancel('a'), timers.remaining('a')]).toEqual([true, undefined]);
});

test('tolerates floating-point error in sums of steps', () => {
  timers.after('second', 1, fire('second'));
  for (let step = 0; step < 9; step++) timers.update(0.1);
  expect(fired).toEqual([]);
  // Ten subtractions of 0.1 from 1 leave about 1.4e-16, not 0, so this step fires only thanks to
  // the tolerance.
  timers.update(0.1);
  expect(fired).toEqual(['second']);
});

test("timers started in a callback wait, and cancelled ones don't fire", () => {
  timers.after('first', 0, () => {
    fired.push('first');
    // A one-shot timer is deleted before its callback runs, so this entry goes to the end of the
    // map, behind "replaced".
    timers.after('first', 0, fire('first again'));
    timers.after('new', 0, fire('new'));
    timers.after('replaced', 0, fire('replacement'));
    timers.cancel('cancelled');
  });
  timers.after('cancelled', 0, fire('cancelled'));
  timers.after('replaced', 0, fire('replaced'));
  timers.update(1);
  expect(fired).toEqual(['first']);
  timers.update(1);
  expect(fired).toEqual(['first', 'replacement', 'first again', 'new']);
});

test('a failing callback is reported and delays no other', () => {
  const fail = () => {
    throw new Error('no such place');
  };
  timers.start('broken', 1, fail, true);
  timers.after('sound', 1, fire('sound'));
  timers.update(1);
  timers.update(1);
  expect(fired).toEqual(['sound']);
  expect(problems).toEqual(['The timer "broken" of the test failed: no such place']);
});

test.each([
  ['a name that begins with a digit', '1st', 1],
  ['a name that is too long', 'x'.repeat(65), 1],
  ['a negative delay', 'timer', -0.1],
  ['more than a day', 'timer', 86_400.001],
  ['no number', 'timer', Number.NaN],
  ['a repetition without a pause', 'timer', 0, true],
])('refuses %s', (_what, name, delay, repeat = false) => {
  expect(() => timers.start(name, delay, fire(name), repeat)).toThrow('Invalid script timer');
});

test('limits the number of timers', () => {
  for (let n = 0; n < 256; n++) timers.after(`timer.${n}`, 86_400, fire('late'));
  expect(() => timers.after('timer.256', 1, fire('one more'))).toThrow('Invalid script timer');
  // A full map still accepts a name that it already holds.
  timers.after('timer.0', 1, fire('in place'));
  timers.update(1);
  expect(fired).toEqual(['in place']);
});
