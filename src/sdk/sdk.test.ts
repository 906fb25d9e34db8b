import { join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { expect, it, onTestFinished, test, vi } from 'vitest';
import { CHARACTER } from '#content/stock/character.ts';
import { readAssetsFrom } from '#scene/modelFiles/assetFiles.node.ts';
import { temporaryFolder } from '#testing/temporaryFolder.ts';
import * as controls from './controls.ts';
import * as creator from './creator.ts';
import { readDocument } from './files.ts';
import * as helpers from './index.ts';
import * as modes from './modes.ts';

const { flatDistance, seededRandom, weighted, CHARACTER_STATS } = helpers;

test.each([1.5, 2 ** 53, '7', Number.NaN])('%s is no seed', (seed) => {
  expect(() => seededRandom(seed as number)).toThrow('Random seed must be a safe integer');
});

it('returns the same sequence for the same seed, per generator', () => {
  const [one, other] = [seededRandom(-7), seededRandom(-7)];
  const numbers = [one(), one(), one()];
  expect([other(), other(), other()]).toEqual(numbers);
});

it('picks by weight, even when all weights are zero', () => {
  const [gold, tin] = [{ weight: 1 }, { weight: 3 }];
  expect(weighted([gold, tin], () => 0.25)).toBe(gold);
  expect(weighted([gold, tin], () => 0.26)).toBe(tin);
  expect(weighted({ a: 0, b: 0 })).toBe('a');
  expect([weighted({}), weighted([])]).toEqual([undefined, undefined]);
});

it('measures horizontal distance', () => {
  expect(flatDistance(new helpers.V(0, 5, 0), new helpers.V(3, -2, 4))).toBe(5);
});

it.each([
  ['maps/50% #1.zbm', 'maps/50%25 %231.zbm'],
  [new URL('http://game/a%20b.zbm?v=2'), 'http://game/a%20b.zbm?v=2'],
])('reads the document %s in a window', async (path, address) => {
  const map = creator.newMap({ id: 'a', label: 'A', size: 20 });
  const fetched = vi
    .spyOn(globalThis, 'fetch')
    .mockResolvedValue(new Response(creator.serializeDocument(map)));
  onTestFinished(() => fetched.mockRestore());
  expect((await readDocument(path as string)).id).toBe('a');
  expect(fetched).toHaveBeenCalledWith(address);
});

it('reads a document by its path or URL on a server, but none outside of the content', async () => {
  const document = creator.serializeDocument(creator.newMap({ id: 'a', label: 'A', size: 20 }));
  const files = { 'installed/maps/house (1)/a b.zbm': document, 'secret.zbm': document };
  const url = pathToFileURL(join(temporaryFolder(files), 'installed/maps/house (1)/house.js'));
  onTestFinished(readAssetsFrom('/application', [fileURLToPath(new URL('../..', url))]));
  for (const path of ['maps/house (1)/a b.zbm', new URL('a b.zbm', url)]) {
    expect((await readDocument(path as string)).id).toBe('a');
  }
  await expect(readDocument(new URL('../../../secret.zbm', url) as never)).rejects.toThrow(
    'There is no file',
  );
});

it("exposes the game's constants read-only", () => {
  const { NPC_DEFAULTS, OUTFIT_DEFAULTS, COLORS } = modes;
  for (const table of [CHARACTER_STATS, NPC_DEFAULTS, OUTFIT_DEFAULTS, COLORS, OUTFIT_DEFAULTS.player]) {
    expect(() => Object.assign(table, { more: 1 })).toThrow();
  }
  expect(Object.isFrozen(CHARACTER)).toBe(false);
  expect(CHARACTER_STATS).toEqual(CHARACTER);
});

it('exports the same objects from every module', () => {
  const all = [helpers, controls, creator, modes].map(
    (module) => new Map<string, unknown>(Object.entries(module)),
  );
  for (const [name, value] of all.flatMap((module) => [...module])) {
    for (const module of all) if (module.has(name)) expect(module.get(name), name).toBe(value);
  }
});
