import { expect, test } from 'vitest';
import { packageDifferences } from './packageDifferences.ts';

test('names the packages that keep a player off a server', () => {
  const server = { 'map:yard': 'a', 'addon:guns': 'b', 'addon:cars': 'c', 'addon:npc': 'd' };
  expect(packageDifferences(server, { 'addon:guns': 'old', 'addon:npc': 'd', 'addon:pets': 'e' })).toBe(
    'Changes count after F5, and on the server after its restart. ' +
      'Missing: map:yard, addon:cars. Different: addon:guns. Not on the server: addon:pets.',
  );
  expect(packageDifferences(server, server)).toBe('');
  const many = Object.fromEntries(Array.from({ length: 150 }, (_, index) => [`map:${index}`, 'a']));
  expect(packageDifferences(many, { 'addon:pets': 'e' })).toMatch(
    / Missing: map:0, .*map:5 and 144 more\. Not on the server: addon:pets\.$/,
  );
});
