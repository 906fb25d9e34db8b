import { resolve } from 'node:path';
import { expect, test } from 'vitest';
import { referenceText } from './referenceText.ts';

test('lists the fields of each definition with type, default and unit, and links only to its own headings', () => {
  const text = referenceText(resolve(import.meta.dirname, '../../..'));
  const section = (heading: string): string => text.split(`\n### ${heading}\n`)[1]?.split('\n#')[0] ?? '';
  expect(section('Guns')).toContain('| `fireInterval` | number | required | Seconds. |');
  expect(section('Guns')).toContain('| `aimSpeed` | number | 12 | Aim-down-sights rate per second. |');
  expect(section('Tanks')).toContain('| `maxSpeed` | number | 11 | m/s. |');
  expect(section('Static fields of a mode')).toContain("| `views` | list of strings | ['first', 'third'] |");
  expect(section('Actions')).toContain("| `{ type: 'explode' }` |");
  expect(section('Command context')).toContain('| `reply(value)` |');
  expect(text).toContain('| `vehicles.enter(actor, vehicle, { seat, reach })` |');
  expect(text).toContain('| `died: { character, how, killer, zone }` |');

  const anchors = Array.from(text.matchAll(/^#+ (.+)$/gm), ([, title = '']) =>
    title.toLowerCase().replaceAll(' ', '-'),
  );
  const links = Array.from(text.matchAll(/\]\(#([^)]+)\)/g), ([, anchor = '']) => anchor);
  expect(links.filter((anchor) => !anchors.includes(anchor))).toEqual([]);
  expect(new Set(anchors).size).toBe(anchors.length);
});
