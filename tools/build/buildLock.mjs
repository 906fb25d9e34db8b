// A lock file that serializes builds in a checkout: a concurrent start waits and then finds the build up to date.
import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { uptime } from 'node:os';
import { dirname } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';

export async function withBuildLock(path, work) {
  mkdirSync(dirname(path), { recursive: true });
  while (!tryAcquire(path)) await sleep(50);
  try {
    return await work();
  } finally {
    rmSync(path, { force: true });
  }
}

function tryAcquire(path) {
  try {
    writeFileSync(path, String(process.pid), { flag: 'wx' });
    return true;
  } catch (error) {
    if (error.code !== 'EEXIST') throw error;
    if (!isHolderAlive(path)) rmSync(path, { force: true });
    return false;
  }
}

/** Longer, and the holder ended between creating the file and writing its pid, for example on a full disk. */
const MAX_EMPTY_MS = 5000;

function isHolderAlive(path) {
  try {
    const { mtimeMs } = statSync(path);
    const age = Date.now() - mtimeMs;
    // From before the last restart of the computer: another process may have the pid by now.
    if (age > uptime() * 1000) return false;
    const holder = Number(readFileSync(path, 'utf8'));
    if (!(holder > 0)) return age < MAX_EMPTY_MS;
    process.kill(holder, 0);
    return true;
  } catch (error) {
    return error.code === 'EPERM';
  }
}
