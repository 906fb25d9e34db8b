/*
 * Exercises a group's script values through a complete service round, so that entity lookup,
 * handles and change events take part as they do for scripts. Each test declares values in a new
 * group, writes them and compares what comes back, since a write returns the result of a fresh
 * read. The later tests probe which data is refused and where the size limits lie.
 */
import { beforeEach, expect, test } from 'vitest';
import { ServiceRound } from '#game/services/testing/serviceRound.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { ScriptGroup } from './resourceGroup.ts';

let round: ServiceRound;
let group: ScriptGroup;
let values: ScriptGroup['values'];
let ann: Character;

beforeEach(() => {
  round = new ServiceRound();
  group = round.game.resources.create('scores');
  values = group.values;
  ann = round.world.character();
});

test('values are declared, set and added to, with a change event each time', () => {
  const told: unknown[] = [];
  group.listen('script.valueChanged', (event) => told.push(event));
  values.define('goals');
  // Declaring a value sends no event, but setting it to the 2 it already holds does, hence two
  // events in all.
  expect([values.get('goals'), values.add('goals', 2), values.set('goals', 2)]).toEqual([0, 2, 2]);
  expect(told).toEqual([
    { scope: 'scores', name: 'goals' },
    { scope: 'scores', name: 'goals' },
  ]);
  expect(() => values.add('goals', Number.NaN)).toThrow('Expected numbers');
  expect(() => values.get('constructor')).toThrow('Unknown script value: constructor');
  expect(() => values.define('goals')).toThrow('Values need unique names (maximum 256)');
  expect(() => values.get('goals', ann)).toThrow('Value is not attached to an entity');
});

test('every entity in the round can have its own value', () => {
  const bob = round.world.character(2);
  values.define('kills', { default: 1, perEntity: true });
  // The first write for an entity starts from the default: 1 + 4 = 5. Bob has nothing stored and
  // still reads 1.
  values.add('kills', 4, ann);
  expect([values.get('kills', round.game.actors.reference(ann)), values.get('kills', bob)]).toEqual([5, 1]);
  expect(() => values.get('kills')).toThrow('does not belong to this round');
});

test('references live as long as their entity', () => {
  values.define('carrier', { type: 'reference' });
  expect(values.get('carrier')).toBe(null);
  expect(values.set('carrier', ann)).toBe(round.game.actors.reference(ann));
  const object = round.world.objects.create({
    label: 'Flag',
    size: [1, 1, 1],
    color: 0,
    physics: { mode: 'none' },
  });
  const flag = values.set('carrier', object);
  expect([flag, Object.isFrozen(flag)]).toEqual([{ id: object.id }, true]);
  expect(values.set('carrier', flag)).toBe(flag);
  // The value keeps its stored handle, but each read resolves it again, so the removal shows up as
  // an error rather than as null.
  round.world.objects.remove(object);
  expect(() => values.get('carrier')).toThrow('does not belong to this round');
});

test('data goes in and out as copies', () => {
  const data = { list: [1, { deep: true }], text: 'a' };
  values.define('data', { type: 'json', default: data });
  data.text = 'b';
  const copy = values.get('data') as typeof data;
  copy.list.push(2);
  expect(values.get('data')).toEqual({ list: [1, { deep: true }], text: 'a' });
  // JSON.parse makes "__proto__" an ordinary own key, whereas an object literal would set the
  // prototype. The copy must keep it as a key, or "admin" would be inherited.
  const odd = values.set('data', JSON.parse('{ "__proto__": { "admin": true } }')) as { admin?: boolean };
  expect([odd.admin, Object.keys(odd)]).toEqual([undefined, ['__proto__']]);
});

/**
 * Wraps 0 in the given number of arrays: nested(2) is [[0]].
 */
const nested = (levels: number): unknown => (levels === 0 ? 0 : [nested(levels - 1)]);

test.each([
  ['a text for a number', 'number', '5', 'Unexpected script value type'],
  ['what is no finite number', 'number', Infinity, 'Script values must be finite JSON data'],
  ['a text that is too long', 'string', 'x'.repeat(4097), 'Script values must be finite JSON data'],
  ['an operation', 'json', { run() {} }, 'Script values must be finite JSON data'],
  ['something with a class', 'json', new Map(), 'Script values must be finite JSON data'],
  ['too many parts', 'json', Array(4096).fill(0), 'Script value is too large'],
  ['too many levels', 'json', nested(17), 'Script value is too large'],
] as const)('refuses %s', (_what, type, value, message) => {
  values.define('value', { type });
  const before = values.get('value');
  // The check throws before anything is stored and before the change event, so the old value
  // survives.
  expect(() => values.set('value', value)).toThrow(message);
  expect(values.get('value')).toEqual(before);
});

test('accepts data up to the size limits', () => {
  values.define('value', { type: 'json' });
  // One element or one level more is refused above.
  for (const value of [Array(4095).fill(0), nested(16)]) expect(values.set('value', value)).toEqual(value);
  // Types are looked up among own keys only, so an inherited name such as "constructor" doesn't
  // count as one.
  expect(() => values.define('other', { type: 'constructor' as never })).toThrow(
    'Invalid script value declaration',
  );
});
