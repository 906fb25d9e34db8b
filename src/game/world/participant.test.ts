import { expect, it, test } from 'vitest';
import { cleanName, Participant } from './participant.ts';

test.each([
  [undefined, 'Player'],
  ['', 'Player'],
  ['\u0007<>\u009f', 'Player'],
  [{ toString: null }, 'Player'],
  [42, '42'],
  ['red\tfox', 'redfox'],
  ['<b>fox</b>', 'bfox/b'],
  ['  a \u00a0\u2003 b\ufeff ', 'a b'],
  ['x'.repeat(30), 'x'.repeat(24)],
  [`${'x'.repeat(23)} y`, `${'x'.repeat(23)} `],
  [`${'x'.repeat(23)}🦊`, 'x'.repeat(23)],
])('the name %j is shown as %j', (name, shown) => {
  expect(cleanName(name)).toBe(shown);
});

it("has its character's team, else the one that the mode recorded", () => {
  const prefs = { team: 'wanted' };
  const participant = new Participant(7, { prefs });
  expect([participant.team, participant.alive, participant.data.constructor]).toEqual([
    undefined,
    false,
    undefined,
  ]);
  participant.data.team = 'red';
  expect(participant.team).toBe('red');
  participant.character = { team: 'blue', alive: true } as Participant['character'];
  expect([participant.team, participant.alive]).toEqual(['blue', true]);
  expect([participant.prefs, participant.prefs === prefs]).toEqual([prefs, false]);
});
