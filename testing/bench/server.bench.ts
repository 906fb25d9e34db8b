// 64 players fight in one square of the city, in real time, while 24 NPCs walk about, and then 8. The players are another
// process.
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { cpus } from 'node:os';
import { resolve } from 'node:path';
import { performance } from 'node:perf_hooks';
import { setTimeout as wait } from 'node:timers/promises';
import { mulberry32 } from '#core/random.ts';
import { openServer } from '#server/gameServer.ts';
import { keepCollectionsOutOfTicks } from '#server/garbageCollection.ts';
import { startRound } from '#server/rounds.ts';
import { SERVER_DEFAULTS } from '#server/serverConfig.ts';
import { tick } from '#server/tick.ts';
import { startTicker } from '#server/ticker.ts';
import { ARITHMETIC, calculate } from './arithmetic.ts';
import { compare, report, summary } from './measure.ts';
import { startWar } from './warRound.ts';

const PLAYERS = 64;
const TICK_RATE = SERVER_DEFAULTS.tickRate;
/** V8 goes on optimizing for a while. */
const WARM_UP_SECONDS = 45;
const SECONDS = 20;
/** A small server, such as a player hosts at home. */
const FEW_PLAYERS = 8;
/** Metres. */
const SQUARE_RADIUS = 40;
/** Ticks between two runs of the baseline. */
const BASELINE_INTERVAL = 20;

keepCollectionsOutOfTicks();
const { world, problems } = await startWar(1);
// So many players leave no places for NPC soldiers.
const settings = { civilians: 24, points: 1000 };
const limits = { maxPlayers: PLAYERS, maxConnectionsPerAddress: PLAYERS };
const config = { ...SERVER_DEFAULTS, ...limits, host: '127.0.0.1', port: 0, settings };
const { state, port, close } = await openServer(world, config, () => {});
const random = mulberry32(1);
let deaths = 0;
world.events.on('died', () => deaths++);

const bots = fork(resolve(import.meta.dirname, 'serverBots.ts'), [`${port}`, state.content]);

/** Lets so many players join or leave. Returns the bytes that all players have received so far. */
async function connect(players: number): Promise<number> {
  bots.send(players);
  const [bytes] = await once(bots, 'message');
  return bytes;
}

/** The server refuses new players until it has noticed that the old ones are gone. */
async function startEmptyRound(): Promise<void> {
  await connect(0);
  while (state.clients.size > 0) await wait(10);
  startRound(state);
}

/** Lets the dead continue, and brings the living back to the square. */
function gatherPlayers(): void {
  const centre = world.map.objectiveSites[0]?.pos ?? { x: 0, z: 0 };
  for (const participant of world.participants) {
    const { character } = participant;
    const death = world.corpses.deathState(participant);
    if (death) world.corpses.continue(participant, death.id);
    if (
      !character?.alive ||
      Math.hypot(character.pos.x - centre.x, character.pos.z - centre.z) < 2 * SQUARE_RADIUS
    )
      continue;
    const offset = () => (2 * random() - 1) * SQUARE_RADIUS;
    character.placeOnGround(world.openSpot(centre.x + offset(), centre.z + offset()));
  }
}

/**
 * Milliseconds of processor time: this thread, this process, and the machine. Only Linux tells the first; elsewhere, it
 * includes the time in which the thread waits for a core.
 */
function processorTime(): { readonly thread: number; readonly own: number; readonly all: number } {
  const { user, system } = process.cpuUsage();
  const busy = cpus().map(({ times }) => times.user + times.nice + times.sys + times.irq);
  const thread =
    process.platform === 'linux'
      ? Number.parseInt(readFileSync('/proc/thread-self/schedstat', 'latin1'), 10) / 1e6
      : performance.eventLoopUtilization().active;
  return { thread, own: (user + system) / 1000, all: busy.reduce((sum, ms) => sum + ms) };
}

/** Kilobytes that each player receives in a second. */
async function measureTraffic(players: number): Promise<number> {
  const before = await connect(players);
  const start = performance.now();
  await wait(SECONDS * 1000);
  return ((await connect(players)) - before) / players / (performance.now() - start);
}

// Before the first tick, which would fill the free places with NPC soldiers.
await connect(PLAYERS);
const times: number[] = [];
const baseline: number[] = [];
const stopTicker = startTicker(TICK_RATE, () => {
  if (state.ticks % 30 === 0) gatherPlayers();
  const start = performance.now();
  tick(state);
  const end = performance.now();
  times.push(end - start);
  if (state.ticks % BASELINE_INTERVAL > 0) return;
  calculate();
  baseline.push(performance.now() - end);
});
await wait(WARM_UP_SECONDS * 1000);
[deaths, times.length, baseline.length] = [0, 0, 0];
const start = performance.now();
const before = processorTime();
const traffic = await measureTraffic(PLAYERS);
const after = processorTime();
const elapsed = performance.now() - start;
const sorted = times.toSorted((a, b) => a - b);
const npcs = world.characters.filter(({ isPlayer, alive }) => alive && !isPlayer).length;
// A busy machine drops ticks, which must not count as a saving.
const share = (milliseconds: number): number => (milliseconds / times.length) * (TICK_RATE / 10);
const p99 = sorted[Math.floor(0.99 * sorted.length)] ?? 0;
const busy = after.thread - before.thread;
report(`${state.players.size} players and ${npcs} NPCs: the game's thread`, share(busy), '% of a core');
report(`  in each tick, relative to ${ARITHMETIC}`, busy / times.length / summary(baseline).median, '×', 30);
report('  the server process', share(after.own - before.own), '% of a core');
report('  busy cores of this machine', (after.all - before.all) / elapsed, '');
compare('a tick', summary(sorted), ARITHMETIC, summary(baseline), 16);
report('  99th percentile', p99, 'ms');
report('    ratio', p99 / summary(baseline).median, '×', 30);
report('  mean', sorted.reduce((sum, time) => sum + time) / sorted.length, 'ms');
report('  ticks a second', (1000 * sorted.length) / elapsed, '');
const { simulationMs, networkMs } = state.stats.snapshot() as Record<string, { avg: number }>;
report('  simulation, mean of the last 3 s', simulationMs?.avg ?? 0, 'ms');
report('  snapshots and statuses, mean of the last 3 s', networkMs?.avg ?? 0, 'ms');
report('deaths', deaths, '');
report('sent to each player', traffic, 'KB/s', 100);
await startEmptyRound();
await connect(FEW_PLAYERS);
await wait(5000);
report(`sent to each of ${FEW_PLAYERS}`, await measureTraffic(FEW_PLAYERS), 'KB/s', 30);

/** Plays short rounds, each with eight new players. Returns the heap's megabytes afterwards. */
async function heapAfter(rounds: number): Promise<number> {
  for (let round = 0; round < rounds; round++) {
    await startEmptyRound();
    await connect(8);
    await wait(500);
  }
  await connect(0);
  await wait(100);
  globalThis.gc?.();
  return process.memoryUsage().heapUsed / 2 ** 20;
}
const settled = await heapAfter(3);
report('heap after 10 more rounds, relative to before', (await heapAfter(10)) / settled, '×', 1.1);
stopTicker();
bots.disconnect();
bots.kill();
await close();
if (problems.length > 0) throw new Error(problems.join('\n'));
