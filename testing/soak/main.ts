// `npm run soak -- NAME...`: the runs below, or all of them. `--seed` repeats one, `--count` sets its length. For the runs
// of bodies, `--workers` sets the number of processes, and `--trace` prints the steps of the run with that seed.
import { parseArgs } from 'node:util';
import { takePageErrors } from '../browser/pageErrors.ts';
import { soakBodies } from './bodies/soakBodies.ts';
import { soakGame } from './game.ts';
import { soakSessions } from './sessions.ts';
import { soakStudio } from './studio.ts';
import { soakWar } from './war.ts';

interface Run {
  /** Events, changes or simulated minutes. */
  readonly count: number;
  /** Rejects with what is wrong. */
  run(count: number, seed: number): Promise<void>;
}

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    seed: { type: 'string' },
    count: { type: 'string' },
    workers: { type: 'string', default: '2' },
    trace: { type: 'boolean', default: false },
  },
});
const search = { workers: Number(values.workers), trace: values.trace };

const RUNS: Readonly<Record<string, Run>> = {
  war: { count: 60, run: soakWar },
  sessions: { count: 100, run: soakSessions },
  bodies: { count: 3000, run: (count, seed) => soakBodies('bodies', 'city', count, seed, search) },
  meshes: { count: 3000, run: (count, seed) => soakBodies('meshes', 'meshes', count, seed, search) },
  game: { count: 3000, run: (count, seed) => soakGame(seed, count, 'war') },
  sandbox: { count: 2000, run: (count, seed) => soakGame(seed, count, 'sandbox') },
  touch: { count: 1000, run: (count, seed) => soakGame(seed, count, 'war', true) },
  studio: { count: 3000, run: (count, seed) => soakStudio(seed, count) },
  ...Object.fromEntries(
    ['map', 'weapons', 'npcs', 'objects', 'vehicles', 'logic'].map((id) => [
      `studio-${id}`,
      { count: 500, run: (count: number, seed: number) => soakStudio(seed, count, id) },
    ]),
  ),
};

const seed = Number(values.seed ?? Date.now() % 1e6);
const names = positionals.length > 0 ? positionals : Object.keys(RUNS).filter((name) => !name.includes('-'));
for (const name of names) {
  const run = RUNS[name];
  if (!run) throw new Error(`There is no run "${name}", only ${Object.keys(RUNS).join(', ')}`);
  const count = Number(values.count ?? run.count);
  console.log(`${name} --seed ${seed} --count ${count}`);
  const problems: unknown[] = [];
  try {
    await run.run(count, seed);
  } catch (failure) {
    problems.push(failure);
  }
  problems.push(...takePageErrors());
  for (const problem of problems) console.error('  PROBLEM:', problem);
  if (problems.length > 0) process.exitCode = 1;
}
// A failed run leaves its browser and server to the end of the process.
process.exit();
