/*
 * Checks the import from a BSP on disk to a document that the game can load. Two of the tests go
 * through the built worker in `dist`, so a build must come first and source changes show only
 * after the next one; the test of ids calls `importMap` directly, but still reads the stock
 * textures from `dist`. Maps are generated into temporary folders, and results are read back with
 * `parseDocument`, so the serialized text is tested too.
 */
import { truncateSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { parseDocument } from '#content/documents/documentText.ts';
import type { ImportedMap } from '#content/source/maps/importReport.ts';
import { V } from '#core/vector.ts';
import { walkTo } from '#testing/routeWalker.ts';
import { bspFile, floorFace, PLAYER_START } from '#testing/source/bspFile.ts';
import { courtyardMap } from '#testing/source/courtyardMap.ts';
import { temporaryFolder } from '#testing/temporaryFolder.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import { importInWorker } from './importInWorker.ts';
import { importMap } from './importMap.ts';

const dist = resolve(import.meta.dirname, '../../../../dist');
const stockFolder = join(dist, 'assets/textures/creator');
/**
 * The space and brackets aren't allowed in an id, but must survive in the label and the suggested
 * file name.
 */
const NAME = 'Court [b2].bsp';

/** Runs the built worker, as the shell does. */
const importFrom = (folder: string, maxDurationMs?: number) =>
  importInWorker(
    join(dist, 'js/desktop/importWorker.js'),
    { path: join(folder, NAME), roots: [], stockFolder },
    maxDurationMs,
  );

test('an imported map has its textures and doors, and is walked through them, up stairs and up a ramp', async () => {
  const { text, name } = await importFrom(temporaryFolder({ [NAME]: courtyardMap() }));
  const { id, label, data } = parseDocument(text) as ImportedMap;
  expect([name, id, label]).toEqual(['Court [b2].zbm', 'Court--b2-', 'Court [b2]']);
  const { textureImport, doorConversion, warnings } = data.importReport;
  // Seven images are the map's own one and the six stock textures, which the seven generic
  // materials share.
  expect(textureImport).toMatchObject({ original: 1, generic: 7, errors: [], images: 7 });
  expect(doorConversion).toEqual({
    count: 1,
    skipped: [],
    genericReplacements: 1,
    fit: { oneWay: 0, needsFit: [] },
  });
  // Only the first two words of each warning count, so the rest can be reworded. The order
  // matters: the texture warning is put first and the door warning last.
  expect(warnings.map((sentence) => sentence.split(' ', 2).join(' '))).toEqual([
    'Diffuse textures',
    'Collision follows',
    '1 displacement',
    'Supported upright',
  ]);

  const game = await createTestWorld({ mapData: data });
  game.step(0.5);
  expect(game.player.pos.distanceTo(new V(-4.064, 0, 0))).toBeLessThan(0.1);
  game.world.controllers = [];
  // Two goals at height 2.44 on opposite sides, then one back at floor level. `walkTo` returns
  // undefined when it has nothing to report.
  for (const goal of [new V(13, 2.44, 4), new V(13, 2.44, -4), new V(-4, 0, -4)]) {
    expect(walkTo(game, goal)).toBeUndefined();
  }
});

// Unsupported characters become hyphens, and leading ones are then stripped. Of the first name
// nothing is left, so the importer's default id applies; the second loses only its first letter.
test.each([
  ['карта', 'imported-source-map'],
  ['Überlingen', 'berlingen'],
  ['_.2fort_b', '2fort_b'],
])('a map named "%s" gets the id "%s"', async (name, id) => {
  const world = [floorFace([-128, -128, 0], 256, 'a')];
  const folder = temporaryFolder({ [`${name}.bsp`]: bspFile({ world, entities: [PLAYER_START] }) });
  const { text } = await importMap({ path: join(folder, `${name}.bsp`), roots: [], stockFolder });
  expect(parseDocument(text)).toMatchObject({ id, label: name });
});

test("a refused file's sentence comes back from the worker", async () => {
  const folder = temporaryFolder({ [NAME]: new Uint8Array(2000) });
  await expect(importFrom(folder)).rejects.toThrow(/^Not a Source VBSP file$/);
  // With no time allowed, the timer fires before the worker can answer.
  await expect(importFrom(folder, 0)).rejects.toThrow('The map import took too long');
  // Lengthens the file to one byte over 128 MiB without writing that much data.
  truncateSync(join(folder, NAME), 2 ** 27 + 1);
  await expect(importFrom(folder)).rejects.toThrow('BSP exceeds the 128 MiB import limit');
});
