const RETRY_MS = 100;
const MAX_TRIES = 50;

/** A folder isn't empty as long as another program holds a file that was deleted from it. */
const CODES = ['EPERM', 'EACCES', 'EBUSY', 'ENOTEMPTY'];

/** Whether a file operation may have failed only because another program, such as a virus scanner, uses the file. */
export const mayBeInUse = (error) => process.platform === 'win32' && CODES.includes(error.code);

/** Runs a file operation. On Windows it waits up to five seconds for other programs to close the file. */
export function retryWhileInUse(operation) {
  for (let tries = 1; ; tries++) {
    try {
      return operation();
    } catch (error) {
      if (!mayBeInUse(error) || tries === MAX_TRIES) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, RETRY_MS);
    }
  }
}
