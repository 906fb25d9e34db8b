import { renameSync } from 'node:fs';

const RETRY_MS = 100;
const MAX_TRIES = 50;

/** Like `renameSync`, also for folders, but waits on Windows, where a virus scanner may hold new files for a moment. */
export function renameFile(from, to) {
  for (let tries = 1; ; tries++) {
    try {
      renameSync(from, to);
      return;
    } catch (error) {
      const mayBeHeld = process.platform === 'win32' && ['EPERM', 'EACCES', 'EBUSY'].includes(error.code);
      if (!mayBeHeld || tries === MAX_TRIES) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, RETRY_MS);
    }
  }
}
