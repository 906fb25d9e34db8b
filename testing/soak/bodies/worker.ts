// Runs every `step`th of the seeds from `first` to `end`, and sends what it finds to the process that started it.
import { type ArenaId, buildArena } from './arena.ts';
import { runSeed } from './run.ts';

const [arenaId, ...numbers] = process.argv.slice(2);
const [first = 0, end = 0, step = 1] = numbers.map(Number);
const arena = await buildArena(arenaId as ArenaId);
for (let seed = first; seed < end; seed += step) {
  const { findings } = runSeed(arena, seed);
  if (findings.length > 0) process.send?.(findings.map((finding) => ({ ...finding, seed })));
}
if (arena.problems.length > 0) throw new Error(arena.problems.join('\n'));
process.exit();
