// Makes the application folder `dist/`: pages, modules, assets and the content that ships with the program.
// Does nothing when nothing changed, so that every start can build first.
import { spawn } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { withBuildLock } from './build/buildLock.mjs';
import { layBundledContent } from './build/bundledContent.mjs';
import { filesBelow, fileTimes } from './build/fileTimes.mjs';
import { ensureInstalled } from './setup/installed.mjs';

const root = resolve(import.meta.dirname, '..');
const target = join(root, 'dist');
/** What the last build was made from and what it wrote; goes with the folder when that is deleted. */
const recordPath = join(target, '.build.json');

const CODE = [
  ...['src', 'tools/headless', 'vite.config.ts', 'package.json', 'package-lock.json'],
  ...['tools/build.mjs', 'tools/build'],
];

export async function build() {
  await withBuildLock(join(root, '.cache/build.lock'), async () => {
    const before = readRecord();
    const code = fileTimes(root, CODE);
    const makers = fileTimes(root, ['tools/assets']);
    const bundled = fileTimes(root, ['bundled']);
    const codeChanged = before.code !== code;
    if (!codeChanged && before.makers === makers && before.bundled === bundled) return;

    const start = performance.now();
    mkdirSync(target, { recursive: true });
    // A build that fails half-way must not pass for the one before it.
    rmSync(recordPath, { force: true });
    // Makers use the program's own modules, so they look again whenever those changed.
    const [modules] = await Promise.all([
      codeChanged ? buildModules() : before.modules,
      codeChanged || before.makers !== makers ? makeAssets() : undefined,
    ]);
    const content = layBundledContent(root, target, before.content);
    await writeIdentity();
    writeFileSync(recordPath, JSON.stringify({ code, makers, bundled, modules, content }));
    console.log(`Built in ${((performance.now() - start) / 1000).toFixed(1)} s`);
  });
}

function readRecord() {
  try {
    return JSON.parse(readFileSync(recordPath, 'utf8'));
  } catch {
    return { modules: [], content: [] };
  }
}

async function buildModules() {
  const { name, productName, version, type } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));
  const settings = { name, productName, version, type, main: 'js/desktop/main.js' };
  writeFileSync(join(target, 'package.json'), `${JSON.stringify(settings, null, 2)}\n`);

  const { build: bundle } = await import('vite');
  const { output } = await bundle({ root, configFile: join(root, 'vite.config.ts') });
  const written = output.map((file) => file.fileName);
  const kept = new Set(written);
  for (const file of filesBelow(target, 'js')) if (!kept.has(file)) rmSync(join(target, file));
  return written;
}

async function makeAssets() {
  if (!existsSync(join(root, 'tools/assets/main.ts'))) return;
  await new Promise((done, fail) => {
    const maker = spawn(process.execPath, ['--import', 'tsx', 'tools/assets/main.ts'], {
      cwd: root,
      stdio: 'inherit',
    });
    maker.on('error', fail);
    maker.on('exit', (code) => (code === 0 ? done() : fail(new Error('The assets could not be made'))));
  });
}

/** The digest over everything laid above, and both catalogues. */
async function writeIdentity() {
  const module = join(target, 'js/desktop/contentManifest.js');
  if (!existsSync(module)) return;
  const { generateManifest } = await import(pathToFileURL(module).href);
  await generateManifest(target);
}

if (import.meta.filename === process.argv[1]) {
  ensureInstalled(root);
  await build();
}
