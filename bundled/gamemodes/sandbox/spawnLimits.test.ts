import { expect, test } from 'vitest';
import { SpawnLimits } from './spawnLimits.js';

const WORLD = { objects: 512, lights: 16, npcs: 128 };
type Kind = 'spawns' | 'lamps' | 'npcs';

/** Builders with these numbers of things of one kind, who can be given more. */
function createBuilders(kind: Kind, counts: readonly number[], local = false) {
  const builders = counts.map((used) => {
    const builder = { used, count: (other: string) => (other === kind ? builder.used : 0) };
    return builder;
  });
  const limits = new SpawnLimits(WORLD, new Map(builders.map((builder) => [{ local }, builder])));
  const problem = (player: number, things = 1): string =>
    limits.problem({ spawns: 0, lamps: 0, npcs: 0, [kind]: things }, builders[player]);
  /** Places one thing if the limits allow it. */
  const place = (player: number): boolean => {
    const builder = builders[player];
    if (!builder || problem(player)) return false;
    builder.used++;
    return true;
  };
  return { problem, place, counts: () => builders.map(({ used }) => used) };
}

test.each<[string, Kind, number, number]>([
  ['spawns', 'spawns', 200, 200],
  ['lamps', 'lamps', 16, 11],
  ['NPCs', 'npcs', 128, 86],
])('one builder has room for many %s, alone and among 15 who watch', (_, kind, alone, watched) => {
  const local = createBuilders(kind, [0], true);
  while (local.place(0));
  const online = createBuilders(kind, Array(16).fill(0));
  while (online.place(0));
  expect([local.counts()[0], online.counts()[0]]).toEqual([alone, watched]);
});

test.each<[Kind, number[]]>([
  ['spawns', [200, 156, 78, 39, 20, 10, 1, 1, 1, 1, 1, 1, 1, 1, 1]],
  ['lamps', [11, 1, 1, 1, 1, 1]],
  ['npcs', [86, 21, 11, 2, 1, 1, 1, 1, 1, 1, 1, 1]],
])('of the %s, whoever comes later still gets some', (kind, expected) => {
  const { place, counts } = createBuilders(
    kind,
    expected.map(() => 0),
  );
  for (const player of expected.keys()) while (place(player));
  expect(counts()).toEqual(expected);
});

test('builders who are equally quick get equally much', () => {
  for (const [kind, each] of [
    ['spawns', 30],
    ['lamps', 1],
    ['npcs', 7],
  ] as const) {
    const { place, counts } = createBuilders(kind, Array(16).fill(0));
    while (counts().filter((_, player) => place(player)).length > 0);
    expect(Math.min(...counts()), kind).toBeGreaterThanOrEqual(each);
  }
});

test.each<[string, Kind, readonly number[], number, string]>([
  ['with room', 'spawns', [199, 0], 1, ''],
  ['at their own limit', 'spawns', [200, 0], 1, 'You have 200 spawns; undo or clean up first'],
  ['with little room', 'spawns', [195, 0], 9, 'This takes 9 spawns, and you have room for 5'],
  [
    'who has much of what is nearly used up',
    'lamps',
    [11, 1],
    1,
    'You have 11 lamps, and the last ones are for players with fewer; undo or clean up first',
  ],
  [
    'with one of those that are used up',
    'lamps',
    [1, 15],
    1,
    'You have 1 lamp, and all 16 in the world are in use; undo or clean up first',
  ],
  [
    'with none of those that are used up',
    'npcs',
    [0, 86, 42],
    1,
    "The world's 128 NPCs are all in use; other players must clean up first",
  ],
])('a builder %s is told the truth', (_, kind, counts, things, message) => {
  expect(createBuilders(kind, counts).problem(0, things)).toBe(message);
});

test('a local player learns that the world is full', () => {
  expect(createBuilders('lamps', [16], true).problem(0)).toBe(
    'You have 16 lamps, all that the world can hold; undo or clean up first',
  );
});
