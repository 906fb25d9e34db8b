// Entry point of the worker thread that runs one map import. An error reaches the shell as the worker's `error` event.
import { parentPort, workerData } from 'node:worker_threads';
import type { ImportJob } from './importInWorker.ts';
import { importMap } from './importMap.ts';

parentPort?.postMessage(await importMap(workerData as ImportJob));
