import { expect, it, test } from 'vitest';
import { cleanName, Participant, uniqueName } from './participant.ts';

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
  ['\u202enimdA\u2066\u200b', 'nimdA'],
  ['\u3164\u200d\ufe0f\u2800\ud83e', 'Player'],
  ['می\u200cخواهم ❤\ufe0f\u200d🔥', 'می\u200cخواهم ❤\ufe0f\u200d🔥'],
  [
    '🏴\u{e0067}\u{e0062}\u{e0073}\u{e0063}\u{e0074}\u{e007f}\u{e0061}',
    '🏴\u{e0067}\u{e0062}\u{e0073}\u{e0063}\u{e0074}\u{e007f}',
  ],
])('the name %j is shown as %j', (name, shown) => {
  expect(cleanName(name)).toBe(shown);
});

test.each([
  ['Admin', ['Ann'], 'Admin'],
  ['admin', ['Admin', 'Admin (2)'], 'admin (3)'],
  ['Ａｄｍｉｎ', ['Admin'], 'Ａｄｍｉｎ (2)'],
  ['Ad\u200dmin', ['Admin'], 'Ad\u200dmin (2)'],
  ['x'.repeat(24), ['x'.repeat(24)], `${'x'.repeat(20)} (2)`],
  ['🦊'.repeat(12), ['🦊'.repeat(12)], `${'🦊'.repeat(10)} (2)`],
])('a player who joins as %j after %j is called %j', (name, others, shown) => {
  expect(uniqueName(name, others)).toBe(shown);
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
