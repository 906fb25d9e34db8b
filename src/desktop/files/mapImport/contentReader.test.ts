/*
 * Tests `contentReader` together with the ZIP, VPK and path code behind it, on small archives and
 * temporary folders. All but the path test go through `textReader`, which wraps a pakfile in a
 * BSP, opens the sources and returns a lookup that decodes to text. Awaiting `textReader` shows
 * the errors of opening, and awaiting the lookup shows those of reading a single file.
 */
import { symlinkSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { bspFile } from '#testing/source/bspFile.ts';
import { fuzz } from '#testing/source/fuzz.ts';
import { vpkFiles } from '#testing/source/vpkFiles.ts';
import { zipFile } from '#testing/source/zipFile.ts';
import { temporaryFolder } from '#testing/temporaryFolder.ts';
import { contentReader } from './contentReader.ts';
import { materialPath, safeName } from './materialFiles.ts';

const A = 'materials/a.vmt';

async function textReader(pakfile?: Uint8Array, ...roots: string[]) {
  const lookup = await contentReader(bspFile({ world: [], pakfile }), roots);
  return async (path: string) => {
    const bytes = await lookup(path);
    // A missing file stays undefined, while an empty one gives an empty string, because an empty
    // byte array is still truthy.
    return bytes && Buffer.from(bytes).toString();
  };
}

test('paths are normalised, and never leave the materials folder', () => {
  // The three spellings meet in one path: case is folded, separators are unified, a leading
  // `materials` is not doubled, and an existing extension gives way to the requested one.
  for (const name of ['Brick/Wall 01', 'MATERIALS\\brick\\\\wall 01.VTF', '/brick//wall 01.vmt']) {
    expect(materialPath(name, 'vtf')).toBe('materials/brick/wall 01.vtf');
  }
  for (const name of ['../a', 'a/./b', 'a\\..\\..\\b', 'c:/a', 'a\0', 'a(1)', '', 'a'.repeat(1024)]) {
    expect(() => materialPath(name, 'vmt')).toThrow('Unsafe Source material path');
  }
  // `safeName` is stricter than `materialPath`: it adds no folder and refuses doubled separators
  // instead of collapsing them.
  for (const path of ['a.vmt', 'materials//a.vmt', 'materials/a.exe']) expect(() => safeName(path)).toThrow();
});

test.each([0, 8])('reads a pakfile with compression method %i', async (method) => {
  // The sound has a name that a material may not have. It must be skipped, not make the whole
  // archive fail.
  const files = { 'Materials/Brick//Wall01.VMT': 'wall', 'sound/(odd).wav': '', [A]: 'a' };
  // The longest comment that a ZIP can hold moves the end record as far forward as possible, so
  // the backward search must cover its full range.
  const read = await textReader(zipFile(files, { method, comment: 'x'.repeat(65_535) }));
  const paths = ['materials\\brick\\wall01.vmt', A, 'materials/b.vmt'];
  expect(await Promise.all(paths.map(read))).toEqual(['wall', 'a', undefined]);
});

test('a file that is packed again with doubled separators is no duplicate', async () => {
  // Odd spellings stand both before and after the plain one, so neither the first nor the last
  // entry may win by position.
  const read = await textReader(
    zipFile({ 'materials//a.vmt': 'odd', [A]: 'plain', 'materials///a.vmt': 'odd' }),
  );
  expect(await read(A)).toBe('plain');
});

// 21 bytes are one too few for an end record, while 22 are enough but lack its signature. In the
// last case the two names differ only in case, so they are duplicates once folded.
test.each([
  ['Invalid BSP embedded archive', new Uint8Array(21)],
  ['Invalid embedded ZIP directory', new Uint8Array(22)],
  ['Unsafe Source material path: materials/../../a.vmt', zipFile({ 'materials/../../a.vmt': '' })],
  ['Unsupported/oversized embedded material', zipFile({ [A]: '' }, { method: 14 })],
  ['Unsupported/oversized embedded material', zipFile({ [A]: '', [A.toUpperCase()]: '' })],
])('refuses a pakfile with "%s"', async (message, pakfile) => {
  // Nothing is looked up here: these archives must already fail while being opened.
  await expect(textReader(pakfile)).rejects.toThrow(message);
});

test('a corrupt entry or a ZIP bomb fails only when it is read', async () => {
  const corrupt = zipFile({ [A]: 'intact' });
  // Both words have six letters, so the size still matches and only the checksum can tell.
  corrupt.write('broken', corrupt.indexOf('intact'));
  await expect((await textReader(corrupt))(A)).rejects.toThrow('ZIP material CRC/size mismatch');

  const bomb = zipFile({ [A]: new Uint8Array(2 ** 25 + 1) }, { method: 8 });
  // Offset 24 of a directory entry holds the uncompressed size. Declaring 10 bytes gets the entry
  // past the size check on opening, so the limit on inflating has to stop it, one byte above 32
  // MiB.
  bomb.writeUInt32LE(10, bomb.indexOf('PK\x01\x02') + 24);
  await expect((await textReader(bomb))(A)).rejects.toMatchObject({ code: 'ERR_BUFFER_TOO_LARGE' });
});

const VPK_ENTRIES = [
  { path: 'materials/a.vmt', text: 'inside' },
  { path: 'Materials/Brick/b.VTF', text: 'split in two', archive: 7, preload: 5 },
  { path: 'materials/brick/c.vmt', text: 'second', archive: 7 },
  { path: 'materials/d.vmt', text: 'preload', archive: 3, preload: 7 },
  { path: 'materials_src/(odd).vmt', text: 'ignored' },
  { path: 'readme', text: 'ignored' },
];

test.each([1, 2])('reads a VPK of version %i', async (version) => {
  const folder = temporaryFolder(vpkFiles(VPK_ENTRIES, version));
  const read = await textReader(undefined, folder);
  for (const { path, text } of VPK_ENTRIES.slice(0, 4)) expect(await read(path)).toBe(text);
  // The 12 characters of `split in two` minus 5 preloaded ones leave 7 in this archive, as many as
  // `changed` has. So the first file is read in full but fails its checksum, and the second,
  // stored behind it, lies past the end.
  writeFileSync(join(folder, 'pak01_007.vpk'), 'changed');
  await expect(read('materials/brick/b.vtf')).rejects.toThrow('VPK material CRC mismatch');
  await expect(read('materials/brick/c.vmt')).rejects.toThrow('Truncated content archive');
});

test('the pakfile comes first, then each folder with its loose files before its VPKs', async () => {
  const paths = ['a', 'b', 'c', 'd'].map((name) => `materials/${name}.vmt`);
  // Takes the first `count` paths. The sources below hold 1, 2, 3 and 4 of them, so each path is
  // first found in a different source.
  const having = (count: number, text: string) => paths.slice(0, count).map((path) => ({ path, text }));
  const loose = (count: number, text: string) =>
    Object.fromEntries(having(count, text).map(({ path }) => [path, text]));
  const first = temporaryFolder({ ...loose(2, 'loose'), ...vpkFiles(having(3, 'vpk')) });
  const read = await textReader(zipFile(loose(1, 'pak')), first, temporaryFolder(loose(4, 'second')));
  expect(await Promise.all(paths.map(read))).toEqual(['pak', 'loose', 'vpk', 'second']);
  // `a.vmt` is a file here, not a folder. Such a path counts as not found instead of failing the
  // lookup.
  expect(await read('materials/a.vmt/b.vmt')).toBeUndefined();
});

test('bad folders, escaping links and huge loose files are refused', async () => {
  // `game2` begins with `game`, so a prefix comparison without the trailing separator would accept
  // the link to `secret`.
  const folder = temporaryFolder({ [`game/${A}`]: '', 'game2/secret': '' });
  const game = join(folder, 'game');
  // Windows lets only administrators create links.
  const canLink = process.platform !== 'win32';
  if (canLink) symlinkSync(join(folder, 'game2/secret'), join(game, 'materials/b.vmt'));
  // Extends the empty file to one byte above the limit.
  truncateSync(join(game, A), 2 ** 25 + 1);
  const read = await textReader(undefined, game);
  if (canLink)
    await expect(read('materials/b.vmt')).rejects.toThrow('Source material escapes selected folder');
  await expect(read(A)).rejects.toThrow('Source material exceeds 32 MiB');
  await expect(textReader(undefined, join(game, A))).rejects.toThrow('location must be a folder');
  await expect(textReader(undefined, temporaryFolder(vpkFiles([], 3)))).rejects.toThrow('Unsupported VPK');
});

test('damaged archives are read or refused with a sentence', async () => {
  const zip = zipFile({ [A]: 'aaaaaaaaaaaaaaaa', 'materials/b.vtf': 'b' }, { method: 8 });
  expect(await fuzz(zip, 2000, async (copy) => (await textReader(copy))(A))).toBeGreaterThan(500);

  const files = vpkFiles(VPK_ENTRIES);
  const folder = temporaryFolder(files);
  const refused = await fuzz(files['pak01_dir.vpk'], 300, async (copy) => {
    // Only the directory file is damaged; the numbered archives stay intact. The file read next
    // needs both, as its text is split between them.
    writeFileSync(join(folder, 'pak01_dir.vpk'), copy);
    await (await textReader(undefined, folder))('materials/brick/b.vtf');
  });
  // The lower bound keeps the test from passing if damage were hardly ever noticed.
  expect(refused).toBeGreaterThan(75);
});
