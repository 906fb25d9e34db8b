// A short part of the search that `npm run soak -- bodies meshes` makes.
import { expect, test } from 'vitest';
import { createTestWorld } from '../../testWorld.ts';
import { arenaContent, arenaIn } from './arena.ts';
import { BODY_CHECKS } from './bodyChecks.ts';
import { runSeed } from './run.ts';

/** Makes the runs of the first seeds. Returns what is wrong, with the seed that repeats it. */
async function search(map: 'city' | 'meshes', count: number): Promise<{ kind: string; found: string }[]> {
  const arena = arenaIn(await createTestWorld(arenaContent(map)));
  return Array.from({ length: count }, (_, seed) =>
    runSeed(arena, seed).findings.map((finding) => ({ ...finding, seed })),
  )
    .flat()
    .map(({ kind, size, unit, seed }) => ({
      kind,
      found: `--seed ${seed}: ${kind}, ${size.toFixed(2)} ${unit}`,
    }));
}

test('players in Port Ember stay out of solid things, and are never thrown', async () => {
  const kinds = BODY_CHECKS.map(({ kind }) => kind);
  expect((await search('city', 25)).filter(({ kind }) => kinds.includes(kind))).toEqual([]);
});

test('players among houses and meshes hold still, and see no wall from inside', async () => {
  expect(await search('meshes', 40)).toEqual([]);
});
