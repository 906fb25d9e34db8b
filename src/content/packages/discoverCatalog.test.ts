import { execFileSync } from 'node:child_process';
import * as fs from 'node:fs';
import {
  mkdirSync,
  mkdtempSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { contentRoots } from './contentRoots.node.ts';
import { discoverCatalog, discoverModes } from './discoverCatalog.node.ts';
import { digestFolder } from './folderDigest.node.ts';
import { resolvePackages } from './resolvePackages.ts';
import { writeCatalog, writeModeCatalog } from './writeCatalog.node.ts';

vi.mock('node:fs', { spy: true });

let root: string;
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'packages-'));
});
afterEach(() => rmSync(root, { recursive: true, force: true }));

function write(path: string, content: string | Uint8Array = ''): void {
  mkdirSync(dirname(join(root, path)), { recursive: true });
  writeFileSync(join(root, path), content);
}
/** Writes a package folder, with a default entry unless the manifest names another. */
function writePackage(folder: string, manifest: unknown = {}, files: Record<string, string> = {}): void {
  const id = folder.split('/')[1]?.replace(/[^A-Za-z0-9.-]/g, '');
  const complete = { id, version: '1.0.0', entry: 'index.js', ...(manifest as object) };
  write(`${folder}/manifest.json`, typeof manifest === 'string' ? manifest : JSON.stringify(complete));
  write(`${folder}/index.js`, 'export default {};\n');
  for (const [name, text] of Object.entries(files)) write(`${folder}/${name}`, text);
}

test('a record holds the manifest and what the scan found out', async () => {
  writePackage(
    'addons/npc',
    { extra: [1], label: 'People', descriptionFile: 'docs/about.md', requires: ['addon:ui'] },
    { 'docs/about.md': '# People\r\nThey walk' },
  );
  write('addons/notes.txt', 'Plain files and folders without a manifest are no packages');
  write('addons/empty/readme.md');
  expect(await discoverCatalog(root)).toEqual([
    {
      id: 'npc',
      version: '1.0.0',
      entry: 'index.js',
      extra: [1],
      label: 'People',
      descriptionFile: 'docs/about.md',
      descriptionContent: '# People\nThey walk',
      requires: ['addon:ui'],
      type: 'addon',
      directory: 'addons',
      folder: 'npc',
      sha256: await digestFolder(join(root, 'addons/npc')),
    },
  ]);
});

test('roots keep their order, folders sort by name, and a root path can be overridden', async () => {
  for (const folder of ['packages/z', 'addons/b', 'addons/C', 'assetpacks/a', 'elsewhere/modes/m'])
    writePackage(folder);
  renameSync(join(root, 'elsewhere/modes/m/manifest.json'), join(root, 'elsewhere/modes/m/mode.json'));
  writePackage('maps/m');
  renameSync(join(root, 'maps/m/manifest.json'), join(root, 'maps/m/mode.json'));
  const paths = { gamemodes: join(root, 'elsewhere/modes') };
  const catalog = await discoverCatalog(root, { paths });
  expect(catalog.map(({ directory, folder }) => `${directory}/${folder}`)).toEqual([
    'gamemodes/m',
    'addons/C',
    'addons/b',
    'assetpacks/a',
    'packages/z',
  ]);
  expect(await discoverModes(paths.gamemodes)).toEqual([{ ...catalog[0], directory: 'modes' }]);
});

describe('a broken folder is reported with one message', () => {
  const manifest = (folder: string) => join(root, folder, 'manifest.json');
  const sentences: [name: string, make: (folder: string) => void, message: string | RegExp][] = [
    ['no JSON', (folder) => writePackage(folder, '{"id": "x",\n}'), /Invalid JSON \(manifest.json:2\)/],
    ['a list', (folder) => writePackage(folder, '[]'), 'Invalid package manifest: MANIFEST'],
    ['null', (folder) => writePackage(folder, 'null'), 'Invalid package manifest: MANIFEST'],
    [
      'an id with a slash',
      (folder) => writePackage(folder, { id: 'a/b' }),
      'Invalid package manifest: MANIFEST',
    ],
    [
      'a version of two numbers',
      (folder) => writePackage(folder, { version: '1.0' }),
      'Invalid package manifest: MANIFEST',
    ],
    ['another type', (folder) => writePackage(folder, { type: 'map' }), 'Invalid package manifest: MANIFEST'],
    [
      'requirements that are no list',
      (folder) => writePackage(folder, { requires: 'npc' }),
      'Invalid package manifest: MANIFEST',
    ],
    [
      'an entry that climbs out',
      (folder) => writePackage(folder, { entry: '../good/index.js' }),
      'Invalid package manifest: MANIFEST',
    ],
    [
      'an entry that is no script',
      (folder) => writePackage(folder, { entry: 'index.JS' }),
      'Invalid package manifest: MANIFEST',
    ],
    [
      'an entry that is missing',
      (folder) => writePackage(folder, { entry: 'main.js' }),
      'Missing or unsafe package entry: MANIFEST',
    ],
    [
      'an entry that is a folder',
      (folder) => writePackage(folder, { entry: 'main.js' }, { 'main.js/index.js': '' }),
      'Missing or unsafe package entry: MANIFEST',
    ],
    [
      'a manifest of 10 MB',
      (folder) => writePackage(folder, { extra: 'x'.repeat(10 << 20) }),
      'manifest.json exceeds 2 MiB',
    ],
    [
      'bottomless data',
      (folder) =>
        writePackage(
          folder,
          `{"id":"x","version":"1.0.0","entry":"index.js","deep":${'['.repeat(5000)}${']'.repeat(5000)}}`,
        ),
      'Content nesting is too deep',
    ],
    [
      'a key that reaches into objects',
      (folder) => writePackage(folder, '{"id":"x","version":"1.0.0","entry":"index.js","__proto__":{}}'),
      'Unsafe content key',
    ],
    ['a label that is no text', (folder) => writePackage(folder, { label: 7 }), 'label must be text'],
    [
      'a long summary',
      (folder) => writePackage(folder, { summary: 'x'.repeat(201) }),
      'summary must contain at most 200 characters',
    ],
    [
      'two descriptions',
      (folder) => writePackage(folder, { description: '', descriptionFile: 'a.md' }),
      'Use description OR descriptionFile, not both',
    ],
    [
      'a description that climbs out',
      (folder) => writePackage(folder, { descriptionFile: '../a.md' }),
      'descriptionFile must be a relative .md file inside the package',
    ],
    [
      'a missing description',
      (folder) => writePackage(folder, { descriptionFile: 'a.md' }),
      'descriptionFile does not exist: a.md',
    ],
    [
      'a long description file',
      (folder) => writePackage(folder, { descriptionFile: 'a.md' }, { 'a.md': 'x'.repeat(262_145) }),
      'descriptionFile exceeds 256 KiB',
    ],
    [
      'a long description',
      (folder) => writePackage(folder, { description: 'x'.repeat(262_145) }),
      'description exceeds 256 KiB',
    ],
  ];
  /** Windows has no named pipes in folders, and lets only administrators create links. */
  const unixSentences: typeof sentences = [
    [
      'a manifest that is a link',
      (folder) => {
        writePackage(folder);
        rmSync(manifest(folder));
        symlinkSync('/etc/passwd', manifest(folder));
      },
      'Package symlinks are not supported: MANIFEST',
    ],
    [
      'a description behind a link',
      (folder) => {
        writePackage(folder, { descriptionFile: 'docs/a.md' });
        symlinkSync('/etc', join(root, folder, 'docs'));
      },
      'descriptionFile cannot escape the package or be a symbolic link',
    ],
    [
      'a link anywhere else',
      (folder) => {
        writePackage(folder, {}, { 'a/b.txt': '' });
        symlinkSync('b.txt', join(root, folder, 'a/c.txt'));
      },
      /Package symlinks are not supported: .*a\/c\.txt$/,
    ],
    [
      'a manifest that never ends',
      (folder) => {
        writePackage(folder);
        rmSync(manifest(folder));
        execFileSync('mkfifo', [manifest(folder)]);
      },
      'manifest.json is not a file',
    ],
  ];
  test.each(process.platform === 'win32' ? sentences : [...sentences, ...unixSentences])(
    '%s',
    async (_name, make, message) => {
      writePackage('addons/good');
      make('addons/bad');
      const [bad, good] = await discoverCatalog(root);
      expect(good).toMatchObject({ id: 'good' });
      expect(bad).toMatchObject({ unavailable: true, directory: 'addons', folder: 'bad' });
      const text =
        typeof message === 'string' ? message.replace('MANIFEST', manifest('addons/bad')) : message;
      if (typeof text === 'string') expect(bad?.issue).toBe(`addons/bad: ${text}`);
      else expect(bad?.issue).toMatch(text);
      const coversSeveralCauses = /^(Invalid package manifest|Missing)/.test(String(message));
      const issue = coversSeveralCauses ? `${bad?.issue} (${bad?.detail})` : bad?.issue;
      if (coversSeveralCauses) expect(bad?.detail).toMatch(/must be|names/);
      expect(resolvePackages([bad, good])).toMatchObject({ packages: [good], issues: [issue] });
    },
  );

  test.skipIf(process.platform === 'win32')(
    'a folder that is a link, or has a name that not every disk can hold',
    async () => {
      writePackage('addons/good');
      symlinkSync(join(root, 'addons/good'), join(root, 'addons/link'));
      writePackage('addons/...');
      writePackage('addons/a b');
      expect((await discoverCatalog(root)).map(({ folder, issue }) => issue ?? folder)).toEqual([
        `addons/...: Invalid package manifest: ${manifest('addons/...')}`,
        'a b',
        'good',
        'addons/link: Package folder links are not supported',
      ]);
    },
  );

  test('a package that is switched off has none, whatever else is wrong with it', async () => {
    writePackage('addons/off', { enabled: false, id: 7, label: 7 });
    expect(await discoverCatalog(root)).toEqual([]);
  });
});

test('packages that were put in the wrong place are reported', async () => {
  writePackage('installed/house', { type: 'map' });
  writePackage('installed/beacon');
  writePackage('installed/addons/zoo-1.0/zoo-main/zoo');
  writePackage('installed/addons/my-boat');
  for (const file of ['installed/car.zip', 'installed/addons/gun.ZIP', 'installed/addons/My_Boat-1.0.zip'])
    write(file);
  write('installed/maps/manifest.json', '{}');
  write('installed/maps/island.zbm');
  write('installed/maps/town/town.zbm');
  write('installed/replaced/addons/npc/manifest.json', '{}');
  // These are in nobody's way.
  for (const file of ['addons/._gun.zip', 'addons/sounds.zip/horn.wav', '.git/manifest.json'])
    write(`installed/${file}`);
  const paths = contentRoots(join(root, 'installed'));
  expect((await discoverCatalog(root, { paths })).map(({ folder, issue }) => issue ?? folder)).toEqual([
    'maps/town: A saved map also needs a manifest and a script: see "Play a map from the Studio" in docs/packages.md',
    'maps/island.zbm: Move this map into a folder of its own in "maps"',
    'maps/manifest.json: Move the files of this package into a folder of their own',
    'my-boat',
    'addons/zoo-1.0: There is no file "manifest.json". Move the files out of "zoo-main/zoo"',
    'addons/gun.ZIP: Unpack this archive',
    'installed/car.zip: Unpack this archive',
    'installed/beacon: Move this folder to "addons"',
    'installed/house: Move this folder to "maps"',
  ]);
});

test('packages in OneDrive, which Node lists as links on Windows, are none', async () => {
  writePackage('addons/npc', {}, { 'models/a.glb': 'A' });
  write('addons/notes.txt');
  const before = await discoverCatalog(root);
  const { readdirSync } = await vi.importActual<typeof fs>('node:fs');
  const listed = { isFile: () => false, isDirectory: () => false, isSymbolicLink: () => true };
  const list = (path: fs.PathLike, options?: object) =>
    options ? readdirSync(path).map((name) => ({ name, ...listed })) : readdirSync(path);
  const spy = vi.mocked(fs.readdirSync).mockImplementation(list as never);
  const after = await discoverCatalog(root);
  spy.mockReset();
  expect(after).toEqual(before);
});

test('every copy of a package is unavailable and says so', async () => {
  writePackage('addons/one', { id: 'npc', label: 'People' });
  writePackage('packages/two', { id: 'npc' });
  writePackage('gamemodes/npc', { id: 'npc' });
  const [mode, one, two] = await discoverCatalog(root);
  expect(mode).toMatchObject({ type: 'mode', id: 'npc' });
  expect(mode?.unavailable).toBeUndefined();
  expect(one).toMatchObject({
    label: 'People',
    packageKey: 'addon:npc',
    issue: 'addons/one: Duplicate package: addon:npc',
  });
  expect(two).toMatchObject({ unavailable: true, issue: 'packages/two: Duplicate package: addon:npc' });
});

describe('the digest', () => {
  const digest = async (files: Record<string, string | Uint8Array>) => {
    rmSync(join(root, 'x'), { recursive: true, force: true });
    mkdirSync(join(root, 'x'));
    for (const [name, content] of Object.entries(files)) write(`x/${name}`, content);
    return digestFolder(join(root, 'x'));
  };

  test('is the same on every system and changes with every edit', async () => {
    const unix = await digest({ 'a.js': 'one\ntwo\n', 'b/c.png': 'one\ntwo\n' });
    // From `printf` and `sha256sum`.
    expect(unix).toBe('200f784cf3b862075218db46c2e69ee843e78e2904cb6dc92ce06fe3865f7b37');
    expect(await digest({ 'a.js': 'one\r\ntwo\r\n', 'b/c.png': 'one\ntwo\n' })).toBe(unix);
    // Hidden files, such as those that macOS adds on a USB stick.
    for (const path of ['.git/index', '.DS_Store', '._a.js', 'b/._c.png', 'Thumbs.db', 'b/desktop.ini']) {
      expect(await digest({ 'a.js': 'one\ntwo\n', 'b/c.png': 'one\ntwo\n', [path]: '1' })).toBe(unix);
    }
    const clone = (lineEnd: string) => digest({ LICENSE: `one${lineEnd}`, 'map.zbm': `{${lineEnd}}` });
    expect(await clone('\r\n')).toBe(await clone('\n'));
    const png = (lineEnd: string) => digest({ 'c.png': `\x89PNG${lineEnd}\x1a\n\0\0\0\rIHDR` });
    expect(await png('\r\n')).not.toBe(await png('\n'));
    expect(await digest({ 'a.js': 'one\rtwo\r\n', 'b/c.png': 'one\ntwo\n' })).not.toBe(unix);
    expect(await digest({ 'a.js': 'one\ntwo\n', 'c.png': 'one\ntwo\n' })).not.toBe(unix);
  });

  test('joins line ends and characters that lie across two chunks', async () => {
    const padding = 'x'.repeat((1 << 20) - 1);
    expect(await digest({ 'a.txt': `${padding}\r\né\r` })).toBe(await digest({ 'a.txt': `${padding}\né\r` }));
    expect(await digest({ 'a.txt': `${padding}é` })).not.toBe(await digest({ 'a.txt': `${padding}\ufffd` }));
  });
});

test('a second scan reads no unchanged file', async () => {
  writePackage('addons/a', { descriptionFile: 'a.md' }, { 'a.md': 'A', 'b.bin': 'B' });
  writePackage('maps/b');
  // A file that has only just changed is read again.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);
  onTestFinished(() => clock.mockRestore());
  const before = await discoverCatalog(root);
  const reads = () => vi.mocked(fs.readFileSync).mock.calls.length + vi.mocked(fs.openSync).mock.calls.length;
  const start = reads();
  expect(start).toBeGreaterThan(0);
  expect(await discoverCatalog(root)).toEqual(before);
  expect(reads()).toBe(start);

  write('addons/a/b.bin', 'C');
  const after = await discoverCatalog(root);
  expect(reads()).toBe(start + 1);
  expect(after[1]?.sha256).not.toBe(before[1]?.sha256);
  expect(after[0]).toEqual(before[0]);
});

test('catalogue files are written when they change, and only then', async () => {
  writePackage('gamemodes/war');
  await writeCatalog(root);
  await writeModeCatalog(root);
  const files = ['content-catalog.json', 'gamemodes/catalog.json'].map((name) => join(root, name));
  for (const file of files)
    expect(readFileSync(file, 'utf8')).toMatch(/^\[\n {2}\{\n {4}"id": "war",.*\]\n$/s);
  for (const file of files) utimesSync(file, 1, 1);
  await writeCatalog(root);
  await writeModeCatalog(root);
  expect(files.map((file) => statSync(file).mtimeMs)).toEqual([1000, 1000]);
});
