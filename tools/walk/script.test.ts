import { expect, it } from 'vitest';
import { readScript } from './script.ts';

it('parses the start position, held keys and durations', () => {
  const { x, z, yaw, lines } = readScript(
    '# a walk\nfrom 3 -4 face south\n2 ahead run\n\nturn 90 # left\n0.5 jump',
  );
  expect({ x, z, yaw }).toEqual({ x: 3, z: -4, yaw: Math.PI });
  expect(lines.map(({ seconds, jump }) => [seconds, jump])).toEqual([
    [2, false],
    [0, false],
    [0.5, true],
  ]);
  expect(lines[0]?.held).toEqual({ moveY: 1, sprint: true });
  expect(lines[1]?.turn).toBeCloseTo(Math.PI / 2);
});

it.each([
  ['2 ahead', 'A script says where it begins'],
  ['from 3 x face south', 'Line 1, "from 3 x face south": a place is two numbers'],
  ['from 3 4 face toString', 'face north, east, south or west'],
  ['\n2 constructor', 'Line 2, "2 constructor": "constructor" is none of stand, ahead'],
  ['ahead 2', 'begin with the seconds that it takes'],
  ['turn around', 'turn by degrees, to the left'],
])('says what is wrong with "%s"', (text, problem) => {
  expect(() => readScript(text)).toThrow(problem);
});
