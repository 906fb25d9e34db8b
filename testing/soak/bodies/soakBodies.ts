// Scripted players in thousands of short runs, from random places, in search of what a player would notice.
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { resolve } from 'node:path';
import { type ArenaId, buildArena } from './arena.ts';
import { report, type SeedFinding } from './report.ts';
import { runSeed } from './run.ts';
import { printFrames } from './trace.ts';

export interface SearchOptions {
  /** Processes. */
  readonly workers: number;
  /** Prints the steps of the first run, and makes no others. */
  readonly trace: boolean;
}

/** Rejects with a report if it finds anything. */
export async function soakBodies(
  name: string,
  id: ArenaId,
  count: number,
  seed: number,
  { workers, trace }: SearchOptions,
): Promise<void> {
  if (trace) {
    printFrames(runSeed(await buildArena(id), seed));
    return;
  }
  const findings: SeedFinding[] = [];
  const processes = Math.min(workers, count);
  await Promise.all(
    Array.from({ length: processes }, async (_, n) => {
      const worker = fork(
        resolve(import.meta.dirname, 'worker.ts'),
        [id, seed + n, seed + count, processes].map(String),
      );
      worker.on('message', (found) => findings.push(...(found as SeedFinding[])));
      const [status] = await once(worker, 'exit');
      if (status !== 0) throw new Error(`A worker ended with ${status}`);
    }),
  );
  if (findings.length > 0) throw new Error(report(name, findings, count));
}
