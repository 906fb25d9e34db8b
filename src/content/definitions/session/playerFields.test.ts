import { expect, it, test } from 'vitest';
import { joinPlayerPreferences, playerFields, playerValues, preferenceCommands } from './playerFields.ts';

const sides = {
  id: 'side',
  type: 'select',
  options: [{ value: 'red' }, { value: 'blue' }],
  command: 'side.set',
};
const mode = {
  playerFields: [
    sides,
    { id: 'name', type: 'id' },
    { id: 'hard', type: 'boolean', default: true, command: 'hard.set' },
    { id: 'size', type: 'number', min: 0, max: 10, step: 3 },
  ],
};

test('an invalid value falls back to the default', () => {
  expect(playerValues(mode)).toEqual({ side: 'red', hard: true });
  const given = { side: 'green', name: 'a b', hard: 1, size: '3', other: 1 };
  expect(playerValues(mode, undefined, given)).toEqual({ side: 'red', hard: true });
  expect(playerValues(mode, undefined, given, { defaults: false })).toEqual({});
  expect([10, 100, -1, 4].map((size) => playerValues(mode, undefined, { size }).size)).toEqual([9, 10, 0, 3]);
  expect(playerValues(mode, undefined, null)).toEqual({ side: 'red', hard: true });
});

test('what a player chose goes with a join, and to the running mode as commands', () => {
  const given = { side: 'blue', hard: false, size: 3, modelId: 'robot' };
  expect(joinPlayerPreferences(mode, undefined, given)).toEqual(given);
  expect(joinPlayerPreferences(mode, undefined, { modelId: 'a b' })).toEqual({});
  expect(preferenceCommands(mode, undefined, given)).toEqual([
    { id: 'side', command: 'side.set', value: 'blue' },
    { id: 'hard', command: 'hard.set', value: false },
  ]);
});

test('fields may depend on the map, which no mode can change', () => {
  const map = { def: { id: 'city', label: 'City' }, bases: [{ id: 'north' }] };
  const own = {
    playerFields: (info: typeof map.def & typeof map) => {
      const options = info.bases.map(({ id }) => ({ value: `${info.id}.${id}` }));
      info.bases.length = 0;
      return [{ id: 'base', type: 'select', options }];
    },
  };
  expect(playerValues(own, map)).toEqual({ base: 'city.north' });
  expect(map.bases).toHaveLength(1);
  const [field] = playerFields(mode);
  Object.assign(field ?? {}, { id: 'changed' });
  expect(sides.id).toBe('side');
});

it.each([
  [Array(33).fill(sides), 'A mode may declare up to 32 player fields'],
  ['side', 'A mode may declare up to 32 player fields'],
  [[sides, sides], 'Invalid or duplicate player field'],
  [[{ ...sides, id: 'modelId' }], 'Invalid or duplicate player field'],
  [[null], 'Invalid or duplicate player field'],
  [[{ id: 'a', type: 'color' }], 'Unsupported player field type: color'],
  [[{ ...sides, command: 'a b' }], 'Invalid player preference command'],
  [[{ ...sides, options: [] }], 'Player select fields need valid options'],
  [[{ ...sides, options: [{ value: 1 }] }], 'Player select fields need valid options'],
  [[{ id: 'a', type: 'number', min: 1 }], 'Player number fields need finite bounds'],
  [[{ id: 'a', type: 'number', min: 1, max: 2, step: 0 }], 'Player number fields need finite bounds'],
])('%j: %s', (declared, message) => {
  expect(() => playerFields({ playerFields: declared })).toThrow(message);
});
