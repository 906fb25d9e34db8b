// Unattended rounds of the bundled war: whether both sides can win, and whether every place is fought over. Further rounds
// tell how long a player on foot waits for a fight.
// `node --import tsx testing/bench/warRounds.bench.ts 3` plays only seed 3, and draws it into look/war-plan.svg.
import { fork } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { cssColor } from '#core/cssColor.ts';
import type { World } from '#game/world/world.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { joinOnFoot } from './footPlayer.ts';
import { report } from './measure.ts';
import { REPRODUCIBLE_PATHS, startWar } from './warRound.ts';

/**
 * A fixed step of simulated time, so a slow machine plays the same round, only for longer.
 */
const STEP_SECONDS = 1 / 30;
const SEEDS = Array.from({ length: 20 }, (_, index) => index + 1);
const PLAYER_SEEDS = SEEDS.slice(0, 8);

/**
 * The part of a place's status that is read here. `owner` is missing or empty while no side holds
 * the place.
 */
interface Place {
  readonly id: string;
  readonly owner?: string;
}

interface Round {
  readonly seed: number;
  readonly seconds: number;
  /** The points of each side, by its label. */
  readonly score: Readonly<Record<string, number>>;
  /** How often each place came under another side's control than before. */
  readonly changes: Readonly<Record<string, number>>;
  /** The fraction of the round for which the first side held each place, and for which the second did. */
  readonly held: Readonly<Record<string, readonly number[]>>;
  /** Seconds from the start of each life to its first shot, for those that fired. */
  readonly firstShots: readonly number[];
  /**
   * Seconds from first sight to death. Characters that are alive when the round ends add nothing.
   */
  readonly lifetimes: readonly number[];
  readonly problems: readonly string[];
}

/** Plays a round with a player on foot. Returns how long it waited for each fight, in seconds. */
async function waitForFights(seed: number): Promise<readonly number[]> {
  const { world } = await startWar(seed, {}, REPRODUCIBLE_PATHS);
  const player = joinOnFoot(world);
  // `result` stays null until the round is decided, and that alone ends the loop. The player moves
  // after the world in each step, so it reacts to what has just happened.
  while (world.result === null) {
    world.simulate(STEP_SECONDS);
    player.update(STEP_SECONDS);
  }
  world.dispose();
  return player.waits;
}

/**
 * Each point is already written as `x,z` in the form that an SVG polyline takes, such as
 * `12.5,-3.0`.
 */
type Trails = ReadonlyMap<Character, readonly string[]>;

/**
 * The listeners collect shots and deaths while `simulate` runs, and the loop samples places and
 * positions between steps. The caller must dispose of the returned world, which is still needed
 * for drawing the plan.
 */
async function play(seed: number): Promise<{ round: Round; world: World; trails: Trails }> {
  const { world, problems } = await startWar(seed, {}, REPRODUCIBLE_PATHS);
  const trails = new Map<Character, string[]>();
  const starts = new Map<Character, number>();
  const firstShots = new Map<Character, number>();
  const lifetimes: number[] = [];
  // Only the first shot counts. Characters without a recorded start, such as those of neither
  // side, are ignored.
  world.events.on('shot', ({ character }) => {
    const start = starts.get(character);
    if (start !== undefined && !firstShots.has(character)) firstShots.set(character, world.time - start);
  });
  world.events.on('died', ({ character }) => {
    const start = starts.get(character);
    if (start !== undefined) lifetimes.push(world.time - start);
  });
  const owners = new Map<string, string>();
  const changes: Record<string, number> = {};
  const held: Record<string, number[]> = {};
  // The order of this list gives each side its index in `held`.
  const sides = (world.status(undefined).sides as { id: string }[]).map(({ id }) => id);
  let samples = 0;
  while (world.result === null) {
    world.simulate(STEP_SECONDS);
    for (const character of world.characters) {
      // Looks after every step, not only at samples, so a start is recorded at the end of the step
      // in which the character appears.
      if (sides.includes(character.team) && !starts.has(character)) starts.set(character, world.time);
    }
    // Samples twice per simulated second. A place that changes hands and back between two samples
    // leaves no trace.
    if (world.tick % 15 !== 0) continue;
    samples++;
    for (const { id, owner } of world.status(undefined).places as Place[]) {
      // Entered even without an owner, so that a place nobody ever takes is still reported, with 0
      // changes.
      changes[id] ??= 0;
      held[id] ??= [0, 0];
      if (!owner) continue;
      // The last owner is remembered while a place is unheld. A, nobody, A is no change; A,
      // nobody, B is one; the first capture is none.
      if (owners.has(id) && owners.get(id) !== owner) changes[id]++;
      owners.set(id, owner);
      const side = sides.indexOf(owner);
      held[id][side] = (held[id][side] ?? 0) + 1;
    }
    for (const character of world.characters.filter(({ alive }) => alive)) {
      const trail = trails.get(character) ?? [];
      trail.push(`${character.pos.x.toFixed(1)},${character.pos.z.toFixed(1)}`);
      trails.set(character, trail);
    }
  }
  const score = (world.status(undefined).sides as { label: string; points: number }[]).map(
    ({ label, points }) => [label, points] as const,
  );
  // Counts become fractions of the samples: a side seen holding a place in 60 of 240 samples has
  // 0.25. The two fractions can add up to less than 1, as unheld samples count for neither side.
  const round = {
    seed,
    seconds: world.time,
    score: Object.fromEntries(score),
    changes,
    held: Object.fromEntries(
      Object.entries(held).map(([id, counts]) => [id, counts.map((count) => count / samples)]),
    ),
    firstShots: [...firstShots.values()],
    lifetimes,
    problems,
  };
  return { round, world, trails };
}

/**
 * Takes the upper of the two middle values when their number is even: 1, 2, 3, 4 gives 3. An empty
 * list gives 0. The input keeps its order, as `toSorted` copies it.
 */
const median = (values: readonly number[]): number =>
  values.toSorted((a, b) => a - b)[values.length >> 1] ?? 0;

function print({ seed, seconds, score, changes, held, firstShots, lifetimes, problems }: Round): void {
  const points = Object.entries(score).map(([label, value]) => `${label} ${value}`);
  const places = Object.entries(changes).map(
    ([id, count]) => `${id} ${count} (${held[id]?.map((part) => (100 * part).toFixed(0)).join(':')} %)`,
  );
  console.log(
    `  seed ${seed}: ${points.join(' : ')} after ${seconds.toFixed(0)} s; changed hands: ${places.join(', ')}; ` +
      `${lifetimes.length} deaths, first shot after ${median(firstShots).toFixed(1)} s`,
  );
  // Shows five at most, while the summary counts them all.
  for (const problem of problems.slice(0, 5)) console.log(`    ${problem}`);
}

function summarize(rounds: readonly Round[]): void {
  const wins = new Map<string, number>();
  for (const { score } of rounds) {
    // The side with the most points wins. The sort is stable, so a tie goes to the side that is
    // listed first.
    const [[winner = ''] = []] = Object.entries(score).toSorted(([, a], [, b]) => b - a);
    wins.set(winner, (wins.get(winner) ?? 0) + 1);
  }
  const half = rounds.length / 2;
  // Reports the wins of the more successful side. With 20 rounds, the limit is 12.
  report(
    `wins of ${[...wins].map(([label, count]) => `${label} ${count}`).join(', ')}`,
    Math.max(...wins.values()),
    '',
    0.6 * rounds.length,
  );
  // The rounds share one map, so the first one names the places for all.
  for (const id of Object.keys(rounds[0]?.changes ?? {})) {
    const still = rounds.filter(({ changes }) => !changes[id]).length;
    // Averages the rounds' fractions, so a short round weighs as much as a long one.
    const [first = 0, second = 0] = [0, 1].map(
      (side) => rounds.reduce((sum, { held }) => sum + (held[id]?.[side] ?? 0), 0) / rounds.length,
    );
    report(
      `rounds in which ${id} never changed hands (held ${(100 * first).toFixed(0)} : ${(100 * second).toFixed(0)} %)`,
      still,
      '',
      half,
    );
  }
  // Pools the characters of all rounds before taking the median, so a round with more shooters has
  // more influence.
  report(
    'from a spawn to the first shot, median',
    median(rounds.flatMap(({ firstShots }) => firstShots)),
    's',
    14,
  );
  report('a life, median', median(rounds.flatMap(({ lifetimes }) => lifetimes)), 's');
  report(
    'problems',
    rounds.reduce((sum, { problems }) => sum + problems.length, 0),
    '',
    0,
  );
}

function summarizeWaits(rounds: readonly (readonly number[])[]): void {
  const waits = rounds.flat();
  report(
    'a player on foot: to the next fight, mean',
    waits.reduce((sum, wait) => sum + wait, 0) / waits.length,
    's',
    30,
  );
  // Here each round gives one value, its worst wait, whereas the mean above pools every wait.
  report('the longest wait of a round, median', median(rounds.map((round) => Math.max(...round))), 's', 60);
}

/** The city's solids, every character's path, and a cross where it died. */
function drawPlan({ map }: World, trails: Trails): void {
  const { minX, minZ, maxX, maxZ } = map.bounds;
  // Draws each solid as a line along its axis, as thick as the solid is wide. With `halfLen` 10
  // and `halfWid` 2, it is 20 long and 4 thick, and its rotation needs no extra step.
  const solids = map.solidIndex
    .within(minX, minZ, maxX, maxZ)
    .map(
      ({ rect: { cx, cz, ux, uz, halfLen, halfWid } }) =>
        `<path d="M${cx - ux * halfLen},${cz - uz * halfLen}L${cx + ux * halfLen},${cz + uz * halfLen}" stroke="#ccc" stroke-width="${2 * halfWid}"/>`,
    );
  const paths = [...trails].map(([{ alive, shirt, team }, points]) => {
    const color = team === 'neutral' ? '#5b8a3c' : cssColor(shirt);
    // The cross sits on the last sampled point, which can be up to half a second older than the
    // death.
    const cross = alive ? '' : `<path d="M${points.at(-1)}m-2,-2l4,4m0,-4l-4,4" stroke="#000"/>`;
    return `<polyline points="${points.join(' ')}" fill="none" stroke="${color}" stroke-width="0.6"/>${cross}`;
  });
  // World units serve as drawing units, with x to the right and z downwards.
  const view = `${minX} ${minZ} ${maxX - minX} ${maxZ - minZ}`;
  mkdirSync('look', { recursive: true });
  writeFileSync(
    'look/war-plan.svg',
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${view}" style="background:#fff">${solids.join('')}${paths.join('')}</svg>`,
  );
}

/** Plays a round in a process of its own. */
const playApart = <Result>(...args: string[]): Promise<Result> =>
  new Promise((resolve, reject) => {
    // Starts this same file with the seed as its argument, which leads to the branches at the end.
    // `fork` passes on Node's own flags, so a loader given by `--import` works in the child too.
    const child = fork(import.meta.filename, args);
    child.once('message', (result) => resolve(result as Result));
    // Every child exits in the end, but after a message the promise is settled and this rejection
    // has no effect. It matters for a child that ends without a result.
    child.once('exit', (code) => reject(new Error(`The round with seed ${args[0]} ended with code ${code}`)));
  });

/** Plays several rounds at once. */
async function playAll<Result>(
  seeds: readonly number[],
  args: readonly string[],
  finished?: (result: Result) => void,
): Promise<Result[]> {
  const results: Result[] = [];
  // One queue for all workers. `shift` runs without a pause in between, so no seed is played
  // twice, and a worker that finishes early takes the next one.
  const left = [...seeds];
  const playRest = async () => {
    for (let next = left.shift(); next !== undefined; next = left.shift()) {
      const result = await playApart<Result>(String(next), ...args);
      finished?.(result);
      // Results stand in the order in which rounds finish, not in that of the seeds.
      results.push(result);
    }
  };
  // Uses half of the processors, rounded up: four workers for 8, one for 1. The first round that
  // fails rejects the whole batch.
  await Promise.all(Array.from({ length: Math.ceil(availableParallelism() / 2) }, playRest));
  return results;
}

const [, , seed, withPlayer] = process.argv;
// With a second argument, whatever it says, the round has a player on foot, and only its waits go
// back to the parent.
if (seed && withPlayer) process.send?.(await waitForFights(Number(seed)));
else if (seed) {
  const { round, world, trails } = await play(Number(seed));
  // `process.send` exists only in a forked child. The message is serialised, so just the plain
  // round is sent, without the world and the trails.
  if (process.send) process.send(round);
  else {
    print(round);
    drawPlan(world, trails);
  }
  world.dispose();
} else {
  summarize(await playAll<Round>(SEEDS, [], print));
  // Starts after the first batch has ended, so that the two don't share the processors.
  summarizeWaits(await playAll<readonly number[]>(PLAYER_SEEDS, ['player']));
}
