import { expect, test } from 'vitest';
import { provocation } from './provocation.ts';

const player = { name: 'You' };
const guard = { name: 'Guard' };
const other = { name: 'Ada' };
const victimOf = (...attackers: object[]) => ({ name: 'Baker', provokedBy: new Set(attackers) });
const world = { player, modeClass: undefined };

test.each([
  ['the player hits', provocation(world, victimOf(guard, player), player), ['Baker is fighting back', 3500]],
  ['somebody else begins', provocation(world, victimOf(other), other), ['Ada hit Baker', 2500]],
  ['somebody joins in', provocation(world, victimOf(player, other), other), undefined],
  ['nobody has a name', provocation(world, { provokedBy: new Set([{}]) }, {}), ['NPC hit NPC', 2500]],
  [
    'the mode is quiet about it',
    provocation({ player, modeClass: { provocationAnnouncements: false } }, victimOf(player), player),
    undefined,
  ],
])('when %s', (_, announcement, expected) => {
  expect(announcement).toEqual(expected);
});
