import { expect, test } from 'vitest';
import { modeSettings, modeValues, sessionFields } from './sessionSettings.ts';

const field = (id: string, type: string, path: string, more: object = {}) => ({
  id,
  label: id,
  type,
  path,
  ...more,
});
const mode = {
  baseSessionFields: [
    field('models', 'boolean', 'models', { default: true }),
    field('time', 'number', 'time'),
  ],
  sessionFields: [
    field('bots', 'number', 'teams.bots.count', { min: 0, max: 10, step: 3, default: 4 }),
    field('models', 'boolean', 'look.models', { default: false }),
    field('map', 'select', 'map', { options: [{ value: 2, label: 'two' }], default: 'any' }),
  ],
  settings: { teams: { names: ['a', 'b'] }, map: 2, time: 'noon' },
};

test("a mode's own field overrides an inherited one", () => {
  expect(sessionFields(mode).map(({ id, path }) => `${id}:${path}`)).toEqual([
    'models:look.models',
    'time:time',
    'bots:teams.bots.count',
    'map:map',
  ]);
  expect(sessionFields({})).toEqual([]);
});

test("bad values fall back to the mode's settings, and those to the field's default", () => {
  expect(modeValues(mode)).toEqual({ models: false, time: undefined, bots: 3, map: 2 });
  const given = { models: true, time: 5, bots: '99', map: '2', other: 1 };
  expect(modeValues(mode, given)).toEqual({ models: true, time: 5, bots: 9, map: 2 });
  expect(modeValues(mode, { bots: 'many' }).bots).toBe(3);
});

test('values are written to their paths in a copy of the settings', () => {
  const settings = modeSettings(mode, { bots: 6 });
  expect(settings).toEqual({
    teams: { names: ['a', 'b'], bots: { count: 6 } },
    look: { models: false },
    map: 2,
    time: undefined,
  });
  expect(mode.settings).toEqual({ teams: { names: ['a', 'b'] }, map: 2, time: 'noon' });
  for (const path of ['__proto__.polluted', 'a.constructor', 'map.deeper']) {
    const broken = { ...mode, sessionFields: [field('x', 'boolean', path)] };
    expect(() => modeSettings(broken)).toThrow('Invalid session setting path');
  }
  const { path: _, ...unplaced } = field('laps', 'number', '');
  expect(() => modeSettings({ sessionFields: [unplaced as never] })).toThrow('"laps" needs a path');
  expect(modeSettings({})).toEqual({});
});
