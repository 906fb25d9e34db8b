import { expect, test } from 'vitest';
import { readInstalledPackages } from './installedPackages.ts';
import { canMatch, packageDifferences } from './packageDifferences.ts';

test('names the packages that keep a player off a server, and what is wrong with the own copies', async () => {
  const server = { 'map:yard': 'a', 'addon:guns': 'b', 'addon:cars': 'c', 'addon:npc': 'd' };
  expect(packageDifferences(server, { 'addon:guns': 'old', 'addon:npc': 'd', 'addon:pets': 'e' })).toBe(
    'Changes count after F5, and on the server after its restart. ' +
      'Missing: map:yard, addon:cars. Different: addon:guns.',
  );
  expect(packageDifferences(server, { ...server, 'addon:pets': 'e' })).toMatch(
    /restart\. Not on the server: addon:pets\.$/,
  );
  expect(packageDifferences(server, server)).toBe('');
  const many = Object.fromEntries(Array.from({ length: 150 }, (_, index) => [`map:${index}`, 'a']));
  expect(packageDifferences(many, { 'addon:pets': 'e' })).toMatch(/ Missing: map:0, .*map:5 and 144 more\.$/);
  const [directory, folder, reason] = ['addons', 'cars', 'Unpack this archive'];
  const archive = { unavailable: true, directory, folder, reason, issue: reason };
  await readInstalledPackages({ catalog: async () => [archive] }, () => {});
  expect(packageDifferences({ 'addon:cars': 'c' }, {})).toMatch(
    / Missing: addon:cars \(yours can't be used: Unpack this archive\)\.$/,
  );
});

test.each([
  ['has the same', {}, true],
  ['lacks some of the own addons', { 'addon:pets': undefined }, true],
  ['has an addon more', { 'addon:cars': 'a' }, false],
  ['has another version of one', { 'addon:guns': 'b' }, false],
  ['denies the base content', { 'addon:npc': undefined }, false],
  ['denies what another package needs', { 'addon:guns': undefined }, false],
  ['claims to have no map', { 'map:yard': undefined }, false],
  ['claims to have no mode', { 'mode:duel': undefined }, false],
])('a server that %s can be joined without the rest: %s', async (_server, changes, expected) => {
  const record = (key: string, fields?: object) => {
    const [type = '', id] = key.split(':');
    const directory = { map: 'maps', mode: 'gamemodes' }[type] ?? 'addons';
    return { type, id, directory, folder: id, version: '1.0.0', entry: 'index.js', sha256: 'a', ...fields };
  };
  const catalog = [
    record('addon:npc', { core: true }),
    record('addon:guns'),
    record('addon:pets'),
    record('map:yard'),
    record('mode:duel', { requires: ['addon:guns'] }),
  ];
  const own = Object.fromEntries(catalog.map(({ type, id }) => [`${type}:${id}`, 'a']));
  const server = Object.fromEntries(
    Object.entries({ ...own, ...changes }).filter(([, digest]) => digest !== undefined),
  );
  expect(await canMatch({ catalog: async () => catalog }, server)).toBe(expected);
});
