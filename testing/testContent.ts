// The content that a test plays with: the bundled packages, those of `testing/packages/`, and the test's own.
import {
  cpSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, dirname, join, resolve } from 'node:path';
import type { MapData, MapObject } from '#content/documents/mapDocument.ts';
import { STOCK_LIST } from '#content/packages/assetTable.ts';
import { PACKAGE_ROOTS } from '#content/packages/catalogRecord.ts';
import type { ExportBundle } from '#content/projects/addonFiles.ts';
import { decodeBase64 } from '#core/base64.ts';

/** File contents by path below the content folder, such as `addons/mine/index.js`. */
export type PackageFiles = Readonly<Record<string, string | Uint8Array>>;

/** An object of the flat map: a 1 m cube without rotation, unless it says otherwise. */
type FlatMapObject = Pick<MapObject, 'type' | 'position'> & Partial<MapObject>;

export interface ContentOptions {
  /** Default: "flat". */
  readonly map?: string;
  /** Default: "empty". */
  readonly mode?: string;
  /** The mode's settings, by field id. */
  readonly settings?: Readonly<Record<string, unknown>>;
  /** More packages to install; see `modePackage` and `addonPackage`. */
  readonly files?: PackageFiles;
  /** Overrides for the flat map's document: blocks, doors, water. */
  readonly mapData?: Partial<Omit<MapData, 'objects'>> & { readonly objects?: readonly FlatMapObject[] };
}

export interface TestContent {
  readonly folder: string;
  /** The folder of each package root, by name. */
  readonly roots: Readonly<Record<string, string>>;
  readonly map: string;
  readonly mode: string;
  remove(): void;
}

const SOURCES = ['../bundled', '../dist/assets/bundled', 'packages'].map((path) =>
  resolve(import.meta.dirname, path),
);

/** Installs the content into a temporary folder. */
export function installContent({
  map = 'flat',
  mode = 'empty',
  files,
  mapData,
}: ContentOptions): TestContent {
  const folder = mkdtempSync(join(tmpdir(), 'zembrick-content-'));
  for (const source of SOURCES) {
    cpSync(source, folder, { recursive: true, filter: (path) => !path.endsWith('.test.ts') });
  }
  cpSync(resolve(import.meta.dirname, '../dist', STOCK_LIST), join(folder, STOCK_LIST));
  const overrides = { 'maps/flat/overrides.js': `export default ${JSON.stringify(mapData ?? {})};` };
  for (const [path, contents] of Object.entries({ ...sourceLinks(), ...overrides, ...files })) {
    mkdirSync(dirname(join(folder, path)), { recursive: true });
    writeFileSync(join(folder, path), contents);
  }
  const roots = Object.fromEntries(Object.keys(PACKAGE_ROOTS).map((name) => [name, join(folder, name)]));
  return { folder, roots, map, mode, remove: () => rmSync(folder, { recursive: true, force: true }) };
}

/** Leads the packages' imports of the SDK to its sources, for benchmarks that run those without the test runner. */
function sourceLinks(): PackageFiles {
  const link = (path: string): string => `export * from '${new URL(`../src/${path}.ts`, import.meta.url)}';`;
  const modules = readdirSync(resolve(import.meta.dirname, '../bundled/js/sdk')).map((name) =>
    name.replace('.d.ts', ''),
  );
  return {
    'package.json': '{ "type": "module" }',
    ...Object.fromEntries(modules.map((name) => [`js/sdk/${name}.js`, link(`sdk/${name}`)])),
  };
}

const packageFiles = (root: string, id: string, source: string, manifest: object): PackageFiles => ({
  [`${root}/${id}/manifest.json`]: JSON.stringify({ id, version: '1.0.0', entry: 'index.js', ...manifest }),
  [`${root}/${id}/index.js`]: source,
});

/** The files of a mode whose entry script is `source`. */
export const modePackage = (id: string, source: string, manifest: object = {}): PackageFiles =>
  packageFiles('gamemodes', id, source, manifest);

/** The files of an addon whose entry script is `source`. */
export const addonPackage = (id: string, source: string, manifest: object = {}): PackageFiles =>
  packageFiles('addons', id, source, manifest);

/** The files of a package folder that the Studio exported, as installed under a root such as "addons". */
export function exportedPackage(folder: string, root = 'addons'): PackageFiles {
  const paths = readdirSync(folder, { recursive: true, encoding: 'utf8' });
  return Object.fromEntries(
    paths
      .filter((path) => statSync(join(folder, path)).isFile())
      .map((path) => [join(root, basename(folder), path), readFileSync(join(folder, path))]),
  );
}

/** The same, for an export that was not written to disk. */
export const bundledPackage = ({ id, files }: ExportBundle, root = 'addons'): PackageFiles =>
  Object.fromEntries(
    files.map((file) => [
      `${root}/${id}/${file.path}`,
      'text' in file ? file.text : decodeBase64(file.base64),
    ]),
  );
