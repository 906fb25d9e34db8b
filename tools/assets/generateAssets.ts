import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { Worker } from 'node:worker_threads';
import { filesBelow } from '../build/fileTimes.mjs';
import { removeFile } from '../build/removeFile.mjs';
import { renameFile } from '../build/renameFile.mjs';
import type { AssetGenerator } from './generator.ts';
import { sourceDigest } from './sourceDigest.ts';

export interface AssetJob {
  /** URL of the generator module. */
  readonly generator: string;
  /** Path relative to the assets folder. */
  readonly file: string;
}

const DRAFT_SUFFIX = '.part';

interface GeneratorState {
  readonly digest: string;
  readonly files: readonly string[];
}

interface AssetReport {
  readonly generated: number;
  readonly kept: number;
}

/**
 * Incrementally updates the `assets` folder. A generator's files are regenerated only when its source or its imports
 * changed; files that no generator lists any more are removed.
 */
export async function generateAssets(root: string, assets: string, stateFile: string): Promise<AssetReport> {
  const before = readState(stateFile);
  const after: Record<string, GeneratorState> = {};
  const jobs: AssetJob[] = [];
  let kept = 0;
  const folder = resolve(root, 'tools/assets');
  // A new version of a library generates other bytes, too.
  const shared = [resolve(import.meta.dirname, 'worker.ts'), resolve(root, 'package-lock.json')];
  for (const entry of readdirSync(folder).toSorted()) {
    const path = join(folder, entry, 'generator.ts');
    if (!existsSync(path)) continue;
    const digest = sourceDigest(root, path, ...shared);
    const known = before.get(entry);
    const fresh = known?.digest === digest;
    // The digest in the URL bypasses the module cache when a generator changed.
    const generator = `${pathToFileURL(path).href}?${digest.slice(0, 12)}`;
    const files = fresh
      ? known.files
      : Object.keys(((await import(generator)) as { default: AssetGenerator }).default);
    after[entry] = { digest, files };
    const missing = files.filter((file) => !fresh || !existsSync(join(assets, file)));
    kept += files.length - missing.length;
    for (const file of missing) jobs.push({ generator, file });
  }
  const wanted = new Set(Object.values(after).flatMap(({ files }) => files));
  for (const file of [...before.values()].flatMap(({ files }) => files)) {
    if (!wanted.has(file)) removeFile(join(assets, file));
  }
  // An interrupted build or a full disk leaves drafts. Servers refuse players whose content has more files.
  for (const file of filesBelow(assets, '.')) {
    if (file.endsWith(DRAFT_SUFFIX)) removeFile(join(assets, file));
  }
  if (jobs.length > 0) await runJobs(jobs, assets);
  writeAtomically(stateFile, Buffer.from(JSON.stringify(after, null, 1)));
  return { generated: jobs.length, kept };
}

function readState(file: string): Map<string, GeneratorState> {
  try {
    return new Map(Object.entries(JSON.parse(readFileSync(file, 'utf8')) as Record<string, GeneratorState>));
  } catch {
    // Missing or truncated: regenerate everything.
    return new Map();
  }
}

/** Writes to a draft and renames it, so readers never see a partial file. */
export function writeAtomically(file: string, bytes: Uint8Array): void {
  mkdirSync(dirname(file), { recursive: true });
  const draft = `${file}.${process.pid}${DRAFT_SUFFIX}`;
  writeFileSync(draft, bytes);
  renameFile(draft, file);
}

async function runJobs(jobs: readonly AssetJob[], assets: string): Promise<void> {
  const queue = [...jobs];
  const failures: Error[] = [];
  const work = () =>
    new Promise<void>((done) => {
      const worker = new Worker(new URL('./workerStart.mjs', import.meta.url), { execArgv: [] });
      let job: AssetJob | undefined;
      const next = () => {
        job = queue.shift();
        if (job) worker.postMessage(job);
        else void worker.terminate();
      };
      worker.on('message', (result: Uint8Array | Error) => {
        if (result instanceof Error)
          failures.push(new Error(`${job?.file}: ${result.message}`, { cause: result }));
        else if (job) writeAtomically(join(assets, job.file), result);
        next();
      });
      worker.on('error', (error) =>
        failures.push(new Error(`${job?.file}: ${String(error)}`, { cause: error })),
      );
      worker.on('exit', () => done());
      next();
    });
  await Promise.all(Array.from({ length: Math.min(jobs.length, availableParallelism()) }, work));
  if (failures.length === 1) throw failures[0];
  if (failures.length > 1)
    throw new AggregateError(failures, failures.map(({ message }) => message).join('\n'));
}
