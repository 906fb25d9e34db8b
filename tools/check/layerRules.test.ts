import { expect, it } from 'vitest';
import { findViolations } from './layerRules.ts';

/** Each file with the specifiers that it imports. */
function check(files: Record<string, string[]>): string[] {
  const text = (imports: string[]) =>
    imports.map((specifier) => `import type { A } from '${specifier}';`).join('\n');
  return findViolations(new Map(Object.entries(files).map(([name, imports]) => [name, text(imports)])));
}

it('accepts imports from lower layers, and tests that reach anywhere but into tools', () => {
  expect(
    check({
      'core/a.ts': ['three'],
      'core/a.test.ts': ['#client/ui/b.tsx', 'node:fs', '#testing/bench/city.ts'],
      'client/ui/b.tsx': ['#core/a.ts'],
    }),
  ).toEqual([]);
});

it.each<[string, Record<string, string[]>]>([
  ['from a higher layer', { 'client/a.tsx': ['#studio/b.tsx'], 'studio/b.tsx': [] }],
  ['on the same level', { 'scene/a.ts': ['#session/b.ts'], 'session/b.ts': [] }],
  ['also runs in a browser', { 'game/a.ts': ['node:fs'] }],
  ['also runs in a browser', { 'game/a.ts': ['./b.node.ts'], 'game/b.node.ts': ['node:fs'] }],
  ['belongs in testing/', { 'game/a.test.ts': ['../../tools/build.mjs'] }],
  ['which is test code', { 'game/a.ts': ['./testing/b.ts'], 'game/testing/b.ts': [] }],
  ['import cycle: game/a.ts → game/b.ts → game/a.ts', { 'game/a.ts': ['./b.ts'], 'game/b.ts': ['./a.ts'] }],
  [
    'folder cycle: game/x → game/y → game/x',
    {
      'game/x/a.ts': ['../y/b.ts'],
      'game/x/c.ts': [],
      'game/y/b.ts': [],
      'game/y/deep/d.ts': ['../../x/c.ts'],
    },
  ],
])('reports "%s"', (sentence, files) => {
  expect(check(files)).toEqual([expect.stringContaining(sentence)]);
});
