// Builds the application folder `dist/`: pages, modules and assets, and installs the bundled packages. A no-op when
// nothing changed, so every start can build first.
import { spawn } from 'node:child_process';
import { copyFileSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { withBuildLock } from './build/buildLock.mjs';
import { syncBundledContent } from './build/bundledContent.mjs';
import { filesBelow, fileTimes } from './build/fileTimes.mjs';
import { removeFile } from './build/removeFile.mjs';
import { ensureInstalled } from './setup/installed.mjs';
import './setup/output.mjs';

const root = resolve(import.meta.dirname, '..');
const target = join(root, 'dist');
const installed = join(root, 'installed');
/** Input fingerprints and output files of the last build. Lives in `dist/`, so deleting that forces a rebuild. */
const recordPath = join(target, '.build.json');

const CODE_INPUTS = [
  'src',
  'tools/headless',
  'vite.config.ts',
  'package.json',
  'package-lock.json',
  'tools/build.mjs',
  'tools/build',
];

export async function build() {
  // Without the lock, so that somebody who may not write here can start what is built.
  if (findChanges()) await withBuildLock(join(root, '.cache/build.lock'), buildChanges);
}

/** Returns undefined if the build is up to date. */
function findChanges() {
  const before = readRecord();
  const code = fileTimes(root, CODE_INPUTS);
  const generators = fileTimes(root, ['tools/assets']);
  const bundled = fileTimes(root, ['bundled']);
  const codeChanged = before.code !== code;
  const generatorsChanged = before.generators !== generators;
  const contentChanged = before.bundled !== bundled || before.installed !== installedFiles();
  if (!codeChanged && !generatorsChanged && !contentChanged) return;
  return { before, inputs: { code, generators, bundled }, codeChanged, generatorsChanged };
}

/**
 * Changes if the folder is removed, or replaced by that of another copy of the game, whose modes may be older. Compares
 * contents: each build writes the file anew, and not every drive keeps the exact time.
 */
function installedFiles() {
  const list = join(installed, '.bundled.json');
  return existsSync(list) ? readFileSync(list, 'utf8') : '';
}

async function buildChanges() {
  const changes = findChanges();
  if (!changes) return;
  const { before, inputs, codeChanged, generatorsChanged } = changes;
  console.log('Building…');
  const start = performance.now();
  mkdirSync(target, { recursive: true });
  // A build that fails midway must not look up to date.
  removeFile(recordPath);
  // Asset generators import the program's modules, so they also run when those changed.
  const [modules] = await Promise.all([
    codeChanged ? buildModules() : before.modules,
    codeChanged || generatorsChanged ? generateAssets() : undefined,
    codeChanged || !existsSync(join(installed, 'reference.md')) ? writeReference() : undefined,
    codeChanged ? writeDeclarations() : undefined,
  ]);
  syncBundledContent(root);
  await writeIdentity();
  writeFileSync(recordPath, JSON.stringify({ ...inputs, modules, installed: installedFiles() }));
  console.log(`Built in ${((performance.now() - start) / 1000).toFixed(1)} s`);
}

function readRecord() {
  try {
    return JSON.parse(readFileSync(recordPath, 'utf8'));
  } catch {
    return { modules: [] };
  }
}

async function buildModules() {
  const { name, productName, version, type } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));
  // The SDK's declarations import each other as its sources do.
  const imports = { '#*.ts': './types/*.d.ts' };
  const settings = { name, productName, version, type, main: 'js/desktop/main.js', imports };
  writeFileSync(join(target, 'package.json'), `${JSON.stringify(settings, null, 2)}\n`);

  const { build: bundle } = await import('vite');
  const { output } = await bundle({ root, configFile: join(root, 'vite.config.ts') });
  const written = output.map((file) => file.fileName);
  const kept = new Set(written);
  for (const file of filesBelow(target, 'js')) if (!kept.has(file)) removeFile(join(target, file));
  copyFileSync(join(root, 'src/session/servers/masterServerUrl.ts'), join(target, 'js/deploy.js'));
  return written;
}

async function generateAssets() {
  if (!existsSync(join(root, 'tools/assets/main.ts'))) return;
  if (!(await runNode('--import', 'tsx', 'tools/assets/main.ts')))
    throw new Error('The assets could not be generated');
}

// The game works without these two, and the compiler that reads the types doesn't run everywhere.

async function writeReference() {
  if (!(await runNode('--import', 'tsx', 'tools/build/reference/main.ts')))
    console.warn('installed/reference.md was not written');
}

/** Writes the types with which editors complete and check packages. */
async function writeDeclarations() {
  rmSync(join(target, 'types'), { recursive: true, force: true });
  if (!(await runNode('node_modules/typescript/bin/tsc', '--project', 'tools/build/declarations.json')))
    console.warn('The types for editors are incomplete');
}

/** Runs a script in a process of its own. Returns whether it succeeded. */
const runNode = (...args) =>
  new Promise((done, fail) => {
    const child = spawn(process.execPath, args, { cwd: root, stdio: 'inherit' });
    child.on('error', fail);
    child.on('exit', (code) => done(code === 0));
  });

/** Writes the content digest and both catalogues. */
async function writeIdentity() {
  const module = join(target, 'js/desktop/contentManifest.js');
  if (!existsSync(module)) return;
  const { generateManifest } = await import(pathToFileURL(module).href);
  await generateManifest(target, installed);
}

if (import.meta.filename === process.argv[1]) {
  await ensureInstalled(root);
  await build();
}
