/*
 * Exercises `readSourceGma` on archives that `gmaFile` builds in memory. One set of three entries
 * serves the accepting tests and several refusals, while `withPaths` and `withSize` build archives
 * that differ only in their paths or in one declared size. The refusal table pairs each archive
 * with the message it must raise, and the last test feeds damaged copies of a valid archive to the
 * reader.
 */
import { expect, it, test } from 'vitest';
import { patched } from '#testing/source/byteWriter.ts';
import { fuzz } from '#testing/source/fuzz.ts';
import { gmaFile } from '#testing/source/gmaFile.ts';
import { readSourceGma } from './sourceGma.ts';
import { sourcePath } from './sourcePath.ts';

const DATA = Uint8Array.of(1, 2, 3);
const FILES = [
  ['Models\\Player\\Guard.MDL', DATA],
  ['empty.txt', new Uint8Array()],
  ['__proto__', Uint8Array.of(9)],
] as const;
const withPaths = (...paths: string[]) => gmaFile(paths.map((path) => [path, DATA]));
const names = (count: number) => Array.from({ length: count }, (_, i) => `n${i}`);
/** An archive of one file, with the two words of that file's size replaced. */
const withSize = (low: number, high: number) =>
  patched(withPaths('a'), (file) => file.i32(file.length - 23, low, high));

it('lists files as views into the archive', () => {
  // `ä` takes two bytes in UTF-8, so the title comes out wrong if lengths are counted in
  // characters.
  const bytes = gmaFile(FILES, { title: 'Wächter', requiredContent: ['base'] });
  const { files, ...details } = readSourceGma(bytes.buffer);
  expect(details).toEqual({
    title: 'Wächter',
    description: 'About it',
    author: 'Author',
    requiredContent: ['base'],
    models: ['models/player/guard.mdl'],
  });
  expect([...files]).toEqual([['models/player/guard.mdl', DATA], FILES[1], FILES[2]]);
  // A Map keeps `__proto__` as an ordinary key, where assigning it on a plain object would not add
  // an entry.
  expect(files.get('__proto__')?.buffer).toBe(bytes.buffer);
});

// These sit on the edges that must pass: no closing checksum, exactly 64 required entries, exactly
// 65,536 bytes of text.
test.each([{ version: 1 }, { trailing: 0 }, { requiredContent: names(64) }, { title: 'x'.repeat(65_536) }])(
  'accepts variant %#',
  (options) => {
    expect(readSourceGma(gmaFile(FILES, options)).files.size).toBe(3);
  },
);

// Counts and lengths go one past their limits. Size words (3, 1) make 2^32 + 3, and (8, 0) asks
// for 8 bytes where 3 of content and a 4-byte checksum remain.
test.each([
  ['Choose a GMA archive up to 256 MiB', new Uint8Array(29)],
  ['Choose a valid GMA addon archive', new Uint8Array(30)],
  ['Unsupported GMA version 4', gmaFile(FILES, { version: 4 })],
  ['GMA has too many required-content entries', gmaFile(FILES, { requiredContent: names(65) })],
  ['GMA has too many files', withPaths(...names(20_001))],
  ['Invalid GMA text field', gmaFile(FILES, { title: 'x'.repeat(65_537) })],
  ['Invalid GMA text field', withPaths('x'.repeat(1025))],
  ['Source asset path contains an unsafe segment', withPaths('a\\..\\..\\x.lua')],
  ['Source asset path contains an unsafe segment', withPaths('a//b.vmt')],
  ['Source assets must use relative paths', withPaths('/abs.txt')],
  ['Source assets must use relative paths', withPaths('c:/x.vtf')],
  ['GMA contains duplicate file a/b.vtf', withPaths('a/B.vtf', 'a/b.vtf')],
  ['Invalid GMA file size: a', withSize(-1, -1)],
  ['Invalid GMA file size: a', withSize(3, 1)],
  ['GMA archive is truncated', withSize(8, 0)],
  ['Unexpected GMA trailing data', gmaFile(FILES, { trailing: 3 })],
])('refuses an archive: %s', (message, bytes) => {
  expect(() => readSourceGma(bytes)).toThrow(message);
});

it('refuses damaged archives, or returns only safe paths', async () => {
  const refused = await fuzz(gmaFile(FILES), 3000, (copy) => {
    // A normalised path passes through `sourcePath` unchanged, so a difference would mean that an
    // entry had skipped it.
    for (const path of readSourceGma(copy).files.keys()) expect(sourcePath(path)).toBe(path);
  });
  expect(refused).toBeGreaterThan(0);
});
