import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { Worker } from 'node:worker_threads';
import type { Maker } from './maker.ts';
import { sourceDigest } from './sources.ts';

export interface AssetJob {
  /** Address of the module that makes the file. */
  readonly maker: string;
  /** Path below the assets folder. */
  readonly file: string;
}

interface Made {
  readonly digest: string;
  readonly files: readonly string[];
}

export interface AssetReport {
  readonly made: number;
  readonly kept: number;
}

/**
 * Brings the folder `assets` up to date with the makers. A maker's files are made again only when its code, or
 * code it imports, has changed; what no maker makes any longer is removed.
 */
export async function makeAssets(root: string, assets: string, stateFile: string): Promise<AssetReport> {
  const before = readState(stateFile);
  const after: Record<string, Made> = {};
  const jobs: AssetJob[] = [];
  let kept = 0;
  const folder = resolve(root, 'tools/assets');
  for (const entry of readdirSync(folder).toSorted()) {
    const path = join(folder, entry, 'maker.ts');
    if (!existsSync(path)) continue;
    const digest = sourceDigest(root, path);
    const known = before.get(entry);
    const fresh = known?.digest === digest;
    // The digest in the address makes a process that already knows an older maker read the new one.
    const maker = `${pathToFileURL(path).href}?${digest.slice(0, 12)}`;
    const files = fresh ? known.files : Object.keys(((await import(maker)) as { default: Maker }).default);
    after[entry] = { digest, files };
    const missing = files.filter((file) => !fresh || !existsSync(join(assets, file)));
    kept += files.length - missing.length;
    for (const file of missing) jobs.push({ maker, file });
  }
  const wanted = new Set(Object.values(after).flatMap(({ files }) => files));
  for (const file of [...before.values()].flatMap(({ files }) => files)) {
    if (!wanted.has(file)) rmSync(join(assets, file), { force: true });
  }
  if (jobs.length > 0) await runJobs(jobs, assets);
  writeWhole(stateFile, Buffer.from(JSON.stringify(after, null, 1)));
  return { made: jobs.length, kept };
}

function readState(file: string): Map<string, Made> {
  try {
    return new Map(Object.entries(JSON.parse(readFileSync(file, 'utf8')) as Record<string, Made>));
  } catch {
    // Missing or cut short: everything is made again.
    return new Map();
  }
}

/** Readers never see a file half written. */
function writeWhole(file: string, bytes: Uint8Array): void {
  mkdirSync(dirname(file), { recursive: true });
  const draft = `${file}.${process.pid}.part`;
  writeFileSync(draft, bytes);
  renameSync(draft, file);
}

async function runJobs(jobs: readonly AssetJob[], assets: string): Promise<void> {
  const waiting = [...jobs];
  const failures: Error[] = [];
  const work = () =>
    new Promise<void>((done) => {
      const worker = new Worker(new URL('./workerStart.mjs', import.meta.url), { execArgv: [] });
      let job: AssetJob | undefined;
      const next = () => {
        job = waiting.shift();
        if (job) worker.postMessage(job);
        else void worker.terminate();
      };
      worker.on('message', (answer: Uint8Array | Error) => {
        if (answer instanceof Error)
          failures.push(new Error(`${job?.file}: ${answer.message}`, { cause: answer }));
        else if (job) writeWhole(join(assets, job.file), answer);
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
