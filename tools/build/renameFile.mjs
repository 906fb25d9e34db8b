import { renameSync } from 'node:fs';
import { retryWhileInUse } from './retryWhileInUse.mjs';

/** Like `renameSync`, also for folders, but waits on Windows, where a virus scanner may hold new files for a moment. */
export const renameFile = (from, to) => retryWhileInUse(() => renameSync(from, to));
