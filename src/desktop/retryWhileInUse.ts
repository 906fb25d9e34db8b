import { setTimeout as sleep } from 'node:timers/promises';
import { reasonOf } from '#core/reasonOf.ts';

const RETRY_MS = 100;
const MAX_TRIES = 50;

/**
 * Runs a file operation. On Windows it waits up to five seconds for other programs, such as a virus scanner or a cloud
 * drive, to close the file: until then, it can't be moved, replaced or removed, nor can its folder.
 */
export async function retryWhileInUse(operation: () => Promise<void>): Promise<void> {
  for (let tries = 1; ; tries++) {
    try {
      return await operation();
    } catch (error) {
      const { code = '' } = error as NodeJS.ErrnoException;
      const mayBeInUse = process.platform === 'win32' && ['EPERM', 'EACCES', 'EBUSY'].includes(code);
      if (!mayBeInUse) throw error;
      if (tries === MAX_TRIES)
        throw new Error(`Another program may be using this file or folder. ${reasonOf(error)}`, {
          cause: error,
        });
      await sleep(RETRY_MS);
    }
  }
}
