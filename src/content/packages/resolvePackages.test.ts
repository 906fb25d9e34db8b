import { describe, expect, test } from 'vitest';
import { APP_VERSION } from '#core/buildVersion.ts';
import { resolvePackages } from './resolvePackages.ts';

const addon = (id: string, fields: object = {}) => ({
  id,
  type: 'addon',
  version: '1.2.0',
  entry: 'index.js',
  requires: [],
  directory: 'addons',
  folder: id,
  sha256: '0'.repeat(64),
  ...fields,
});
const ids = (catalog: unknown) => resolvePackages(catalog).packages.map(({ id }) => id);
const issues = (...catalog: unknown[]) => resolvePackages(catalog).issues;

test('packages come by order and name, each after what it requires', () => {
  const builtIn = [
    addon('ui', { order: 20 }),
    addon('npc', { order: 0 }),
    addon('animals', { order: 20, requires: ['addon:npc@1'] }),
  ];
  expect(ids(builtIn)).toEqual(['npc', 'animals', 'ui']);
  expect(ids([addon('late', { order: 500 }), addon('early', { requires: ['addon:late'] })])).toEqual([
    'late',
    'early',
  ]);
  // Neither case nor an invalid `order` affects the sort by name.
  expect(ids([addon('b'), addon('aZ', { order: 'first' }), addon('ab')])).toEqual(['ab', 'aZ', 'b']);
});

test('a catalogue that is no list is one issue', () => {
  expect(resolvePackages({})).toMatchObject({ packages: [], issues: ['Content catalog must be a list'] });
  expect(resolvePackages([])).toMatchObject({ packages: [], issues: [] });
});

test('a cycle disables only its members and their dependents', () => {
  const cycle = [
    addon('a', { requires: ['addon:b'] }),
    addon('b', { requires: ['addon:a'] }),
    addon('c', { requires: ['addon:missing', 'addon:a'] }),
    addon('d'),
  ];
  expect(resolvePackages(cycle)).toMatchObject({
    packages: [cycle[3]],
    issues: [
      'Package dependency cycle: addon:a -> addon:b -> addon:a',
      'addon:b unavailable: dependency addon:a could not load',
      'addon:a unavailable: dependency addon:b could not load',
      'addon:c unavailable: requires addon:missing',
      'addon:c unavailable: dependency addon:a could not load',
    ],
  });
});

test('each excluded package has its first reason', () => {
  const unavailable = { unavailable: true, directory: 'maps', folder: 'x', reason: 'no', detail: 'never' };
  const { reasons } = resolvePackages([
    addon('a', { requires: ['addon:b', 'addon:c'] }),
    addon('old', { label: 7 }),
    { ...unavailable, issue: 'maps/x: no' },
    addon('fine'),
  ]);
  expect(Object.fromEntries(reasons)).toEqual({
    'addon:a': 'requires addon:b',
    'addon:old': 'label must be text',
    'map:x': 'no (never)',
  });
});

test('a chain of requirements may be as long as the catalogue', () => {
  const chain = Array.from({ length: 20_000 }, (_, n) =>
    addon(`p${n}`, { order: n, requires: n < 19_999 ? [`addon:p${n + 1}`] : [] }),
  );
  expect(ids(chain)).toEqual(chain.map(({ id }) => id).reverse());
});

test('every copy of a duplicate is out, a broken copy counts, a disabled one does not', () => {
  const catalog = [addon('a', { folder: 'one' }), addon('a', { version: 'broken' }), addon('b')];
  expect(resolvePackages(catalog)).toMatchObject({
    packages: [catalog[2]],
    issues: ['Duplicate package: addon:a; all copies unavailable', 'Invalid package catalog entry: addons/a'],
  });
  expect(ids([addon('a', { enabled: false }), addon('a')])).toEqual(['a']);
});

describe('one message for what can not be installed', () => {
  const requiring = (compatibility: unknown) => addon('a', { compatibility });
  test.each([
    ['no record', null, 'Invalid package catalog entry: ?/?'],
    ['an unsafe folder', addon('a', { folder: '../a' }), 'Invalid package catalog entry: addons/../a'],
    [
      'a directory that is none',
      addon('a', { directory: 'constructor' }),
      'Invalid package catalog entry: constructor/a',
    ],
    [
      'a type that its directory does not hold',
      addon('a', { type: 'map' }),
      'Invalid package catalog entry: addons/a',
    ],
    [
      'an unavailable folder',
      { unavailable: true, directory: 'maps', folder: 'x', issue: 'maps/x: no' },
      'maps/x: no',
    ],
    [
      'an unavailable folder without a reason',
      { unavailable: true, directory: 'maps' },
      'maps/?: unavailable package',
    ],
    [
      'a requirement of no known form',
      addon('a', { requires: ['npc'] }),
      `addon:a unavailable: Invalid dependency (write "npc" with its type, such as "addon:beacon")`,
    ],
    [
      'a requirement of another major version',
      addon('a', { requires: ['addon:a@2'] }),
      'addon:a unavailable: requires addon:a@2',
    ],
    ['a label that is no text', addon('a', { label: 7 }), 'addon:a unavailable: label must be text'],
    [
      'a newer program',
      requiring({ engine: { min: '900.0.0' } }),
      `addon:a unavailable: a requires engine 900.0.0 to before no upper limit; installed ${APP_VERSION}.`,
    ],
    [
      'a newer interface',
      requiring({ apis: { logicScripts: 7 } }),
      'addon:a unavailable: a requires logicScripts API 7; this runtime supports 1, 2, 3, 4, 5, 6.',
    ],
    [
      'an interface named like a property of every object',
      requiring({ apis: { toString: 1 } }),
      'addon:a unavailable: a requires toString API 1; this runtime supports none.',
    ],
    [
      'a compatibility that is no record',
      requiring(null),
      'addon:a unavailable: a: Expected a compatibility object',
    ],
    [
      'a mode for another interface',
      addon('a', { type: 'mode', directory: 'gamemodes', apiVersion: '1' }),
      'mode:a unavailable: requires mode API 1, installed 1',
    ],
  ])('%s', (_name, entry, message) => {
    expect(issues(entry)).toEqual([message]);
    expect(ids([entry, addon('other')])).toEqual(['other']);
  });

  test('values that can not even be written as text', () => {
    const hostile = { toString: 1, valueOf: 1 };
    const catalog = [
      addon('a', { about: hostile }),
      addon('b', { type: hostile }),
      addon('c', { type: 'mode', directory: 'gamemodes', apiVersion: hostile }),
      addon('d', { label: hostile, compatibility: { engine: hostile } }),
      addon('ok'),
    ];
    expect(ids(catalog)).toEqual(['ok']);
    expect(issues(...catalog)).toHaveLength(4);
  });
});
