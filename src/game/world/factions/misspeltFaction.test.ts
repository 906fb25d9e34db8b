import { expect, test } from 'vitest';
import { misspeltFaction } from './misspeltFaction.ts';

test.each([
  ['playrs', 'There is no faction "playrs"; did you mean "players"?'],
  ['players', undefined],
  // The default team of a player, which modes pass on: `npc.spawn({ team: character.team })`.
  ['player-1', undefined],
  ['wave3', undefined],
  ['squadB', undefined],
])('the faction "%s"', (id, problem) => {
  expect(
    misspeltFaction(
      id,
      new Map([
        ['players', {}],
        ['wave2', {}],
        ['squadA', {}],
      ]),
    ),
  ).toBe(problem);
});
