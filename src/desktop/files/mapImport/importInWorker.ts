// Runs a map import on a worker thread, so that the windows stay responsive and a hostile file can't crash the shell.
import { Worker } from 'node:worker_threads';
import type { OpenedFile } from '#content/projects/studioBridge.ts';

export interface ImportJob {
  /** The BSP file. */
  readonly path: string;
  /** Source content folders to search for textures. */
  readonly roots: readonly string[];
  /** The folder of the stock replacement textures. */
  readonly stockFolder: string;
}

/** A worker that needs more is ended, and its import fails. */
const MAX_HEAP_MB = 2048;
/** Far more than the largest map takes. No other file dialog can open meanwhile, so an import must end. */
const MAX_DURATION_MS = 5 * 60_000;

export async function importInWorker(
  script: string,
  job: ImportJob,
  maxDurationMs = MAX_DURATION_MS,
): Promise<OpenedFile> {
  const worker = new Worker(script, {
    workerData: job,
    execArgv: [],
    resourceLimits: { maxOldGenerationSizeMb: MAX_HEAP_MB },
  });
  // The shell can quit during an import.
  worker.unref();
  let timer: NodeJS.Timeout | undefined;
  try {
    return await new Promise((resolve, reject) => {
      worker.once('message', resolve);
      worker.once('error', reject);
      worker.once('exit', () => reject(new Error('The map import stopped unexpectedly')));
      timer = setTimeout(() => reject(new Error('The map import took too long')), maxDurationMs).unref();
    });
  } finally {
    clearTimeout(timer);
    void worker.terminate();
  }
}
