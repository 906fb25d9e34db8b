// Installs the dependencies if `node_modules` doesn't hold what the lock file lists.
import { spawn } from 'node:child_process';
import { copyFileSync, existsSync, mkdirSync, readFileSync, symlinkSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { withBuildLock } from '../build/buildLock.mjs';
import { renameFile } from '../build/renameFile.mjs';
import { mayBeInUse } from '../build/retryWhileInUse.mjs';
import { nodeVersionProblem } from './platforms.mjs';

// Checked on import: every command imports this module, and would fail on an old Node before it could call anything.
const problem = nodeVersionProblem(process.versions.node);
if (problem) {
  console.error(problem);
  process.exit(1);
}

export async function ensureInstalled(root) {
  if (isInstalled(root)) return;
  await withBuildLock(join(root, '.cache/build.lock'), async () => {
    if (!isInstalled(root)) await install(root);
  });
}

/** Compares contents: a copied folder or another branch gives the same lock file a new time. */
export function isInstalled(root, platform = process.platform, arch = process.arch) {
  const packagesOf = (path) => JSON.parse(readFileSync(join(root, path), 'utf8')).packages;
  let found;
  try {
    found = packagesOf('node_modules/.package-lock.json');
  } catch {
    // It is missing, or a power cut has emptied it.
    return false;
  }
  const fits = ({ os = [platform], cpu = [arch], libc }) =>
    os.includes(platform) && cpu.includes(arch) && libc === undefined;
  return Object.entries(packagesOf('package-lock.json')).every(
    ([path, entry]) =>
      path === '' ||
      (found[path] ? found[path].version === entry.version : entry.optional === true && !fits(entry)),
  );
}

/** Installs into a folder of its own first, so that a failure leaves the present packages as they are. */
async function install(root) {
  console.log('Installing packages…');
  const draft = join(root, '.cache/install');
  await rm(draft, { recursive: true, force: true });
  mkdirSync(draft, { recursive: true });
  for (const file of ['package.json', 'package-lock.json']) copyFileSync(join(root, file), join(draft, file));
  const options = ['--no-audit', '--no-fund', '--loglevel=error'];
  if (process.platform !== 'win32' && !canLink(draft)) options.push('--no-bin-links');
  const code = await new Promise((done) => {
    const npm = spawn('npm', ['ci', ...options], {
      cwd: draft,
      stdio: 'inherit',
      shell: process.platform === 'win32',
    });
    npm.once('error', ({ message }) => done(console.error(message)));
    npm.once('exit', done);
  });
  if (code !== 0) {
    console.error('The packages could not be installed; `npm ci` says why above.');
    process.exit(1);
  }
  const packages = join(root, 'node_modules');
  const replaced = join(draft, 'replaced');
  if (existsSync(packages)) renameFile(packages, replaced);
  try {
    await moveNewFolder(join(draft, 'node_modules'), packages);
  } catch (error) {
    if (existsSync(replaced)) renameFile(replaced, packages);
    throw error;
  }
  // If another program still reads what was replaced, the next installation removes it.
  await rm(draft, { recursive: true, force: true }).catch(() => {});
}

/** USB drives with exFAT and many network drives hold no links. Those of npm are only for typing a package's commands. */
function canLink(folder) {
  try {
    symlinkSync('package.json', join(folder, 'link'));
    return true;
  } catch {
    return false;
  }
}

/** Like npm itself, it gives virus scanners a minute: until they have read the new files, Windows can't move the folder. */
async function moveNewFolder(from, to) {
  for (let tries = 1; ; tries++) {
    try {
      return renameFile(from, to);
    } catch (error) {
      if (!mayBeInUse(error) || tries === 12) throw error;
      // Refreshes the build lock.
      await nextTurn();
    }
  }
}
