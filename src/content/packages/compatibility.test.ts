import { expect, test } from 'vitest';
import { checkCompatibility } from './compatibility.ts';
import { compareVersions, inVersionRange, versionParts } from './versions.ts';

const sha256 = 'a'.repeat(64);
const environment = {
  engineVersion: '0.1.8',
  apis: { chat: [1] },
  packages: [
    { key: 'addon:npc', version: '1.2.0', sha256 },
    { type: 'map', id: 'city', version: '2.0.0' },
  ],
};
const check = (dependencies: unknown, locked = false) =>
  checkCompatibility({ label: 'Town', dependencies }, environment, { locked }).issues;

test('versions compare as numbers', () => {
  expect(compareVersions('1.10.0', '1.9.0')).toBe(1);
  expect(compareVersions('1.2.3', '1.2.3')).toBe(0);
  expect(compareVersions('0.9.9', '1.0.0')).toBe(-1);
  for (const version of ['01.0.0', '1.0', '1.0.0-beta', ' 1.0.0', '1.0.0\n', 1]) {
    expect(() => versionParts(version)).toThrow('Expected a stable major.minor.patch version');
  }
  expect(() => versionParts('9007199254740992.0.0')).toThrow('Version numbers are too large');
});

test('a range holds its lower bound and not its upper one', () => {
  const range = { min: '1.0.0', maxExclusive: '2.0.0' };
  expect(inVersionRange('1.0.0', range)).toBe(true);
  expect(inVersionRange('2.0.0', range)).toBe(false);
  expect(inVersionRange('0.1.0', { maxExclusive: '2.0.0' })).toBe(true);
  expect(() => inVersionRange('1.0.0', {})).toThrow('Expected version bounds');
  expect(() => inVersionRange('1.0.0', { min: '2.0.0', maxExclusive: '2.0.0' })).toThrow(
    'Empty version range',
  );
  expect(() => inVersionRange('3.0.0', { min: '1.0.0', maxExclusive: 'two' })).toThrow('Expected a stable');
});

test('dependencies fit by version, range and content', () => {
  expect(
    check([
      { key: 'addon:npc', version: '1.2.0', sha256 },
      { key: 'map:city', range: { min: '1.0.0' } },
    ]),
  ).toEqual([]);
  expect(
    check([
      { key: 'addon:npc', version: '1.0.0', sha256: 'b'.repeat(64) },
      { key: 'map:city', range: { maxExclusive: '2.0.0' } },
      { key: 'mode:war', version: '1.0.0' },
    ]),
  ).toEqual([
    {
      code: 'dependency-version',
      message: 'Town requires addon:npc 1.0.0; installed 1.2.0.',
      dependency: 'addon:npc',
    },
    {
      code: 'dependency-hash',
      message:
        'addon:npc content differs from the tested bundle; install its exact content or update and revalidate the setup.',
      dependency: 'addon:npc',
    },
    {
      code: 'dependency-version',
      message: 'Town requires map:city from any to before 2.0.0; installed 2.0.0.',
      dependency: 'map:city',
    },
    {
      code: 'missing-dependency',
      message: 'Town requires mode:war; install it before launching.',
      dependency: 'mode:war',
    },
  ]);
});

test.each([
  [
    'both a version and a range',
    [{ key: 'map:city', version: '1.0.0', range: {} }],
    'Dependency needs an exact version or a range',
  ],
  [
    'one key twice',
    [1, 2].map(() => ({ key: 'addon:npc', version: '1.2.0', sha256 })),
    'Invalid or duplicate dependency',
  ],
  ['a hash of no known form', [{ key: 'map:city', version: '2.0.0', sha256: 'A' }], 'Invalid content hash'],
  ['no list', {}, 'Expected a dependency list'],
  [
    'an unlocked one in a bundle',
    [{ key: 'map:city', version: '2.0.0' }],
    'Bundle dependency map:city needs an exact version and SHA-256 hash',
  ],
])('malformed dependencies end the check: %s', (_name, dependencies, message) => {
  const later = Array.isArray(dependencies)
    ? [...dependencies, { key: 'mode:absent', version: '1.0.0' }]
    : dependencies;
  expect(check(later, true)).toEqual([{ code: 'invalid', message: `Town: ${message}` }]);
});

test('without a subject or an environment there is nothing to compare', () => {
  const message = 'Content and runtime compatibility data are required.';
  expect(checkCompatibility(null, environment)).toEqual({
    ok: false,
    issues: [{ code: 'invalid', message }],
  });
  expect(checkCompatibility({}, undefined).ok).toBe(false);
});
