// A lock file that serializes builds in a checkout: a concurrent start waits and then finds the build up to date.
// Installations take one too.
import { mkdirSync, readFileSync, statSync, utimes, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { removeFile, removeFileAtOnce } from './removeFile.mjs';
import { mayBeInUse } from './retryWhileInUse.mjs';

const POLL_MS = 50;
/** So many tries in a row may fail because another program, such as a virus scanner, holds the file. */
const MAX_FAILURES = 100;
const REFRESH_MS = 2000;
/** A lock that wasn't refreshed for this long is void: another process may have its pid by now. */
const MAX_AGE_MS = 30_000;

export async function withBuildLock(path, work) {
  try {
    await acquire(path);
  } catch (error) {
    if (!['EACCES', 'EPERM', 'EROFS'].includes(error.code)) throw error;
    console.error(
      'Zembrick has to be built first, and you may not write into its folder: let its owner start it once.',
    );
    process.exit(1);
  }
  return workAndRelease(path, work);
}

/** Unlike a build, a game can start though its installation can't be locked. */
export async function withInstallationLock(path, work) {
  await acquire(path);
  return workAndRelease(path, work);
}

async function workAndRelease(path, work) {
  const refresh = setInterval(() => utimes(path, new Date(), new Date(), () => {}), REFRESH_MS);
  try {
    return await work();
  } finally {
    clearInterval(refresh);
    release(path);
  }
}

/** If another program holds the file for long, the lock stays, and is void when this process has ended. */
function release(path) {
  try {
    removeFile(path);
  } catch (error) {
    console.warn(`Could not remove ${path}: ${error.message}`);
  }
}

async function acquire(path) {
  mkdirSync(dirname(path), { recursive: true });
  for (let polls = 0, failures = 0; ; polls++) {
    try {
      if (tryAcquire(path)) return;
      failures = 0;
    } catch (error) {
      if (!mayBeInUse(error) || ++failures === MAX_FAILURES) throw error;
    }
    if (polls === 20) console.log('Waiting for another build or installation in this folder…');
    await sleep(POLL_MS);
  }
}

function tryAcquire(path) {
  try {
    writeFileSync(path, String(process.pid), { flag: 'wx' });
    return true;
  } catch (error) {
    // A full disk leaves the file without its text.
    if (error.code === 'ENOSPC') removeFile(path);
    if (error.code !== 'EEXIST') throw error;
    // Without waiting: by the next try, the lock may be another process's.
    if (!isHeld(path)) removeFileAtOnce(path);
    return false;
  }
}

function isHeld(path) {
  try {
    if (Date.now() - statSync(path).mtimeMs > MAX_AGE_MS) return false;
    const holder = Number(readFileSync(path, 'utf8'));
    // Without a pid, the file has only just been created.
    if (holder > 0) process.kill(holder, 0);
    return true;
  } catch (error) {
    // If the file is gone, another process may have created its own by now.
    return error.code !== 'ESRCH';
  }
}
