// A full server in the city: 64 players over real sockets who run and shoot around one square, and 24 civilians.
import { once } from 'node:events';
import { setTimeout as wait } from 'node:timers/promises';
import { constants, createDeflateRaw } from 'node:zlib';
import { WebSocket } from 'ws';
import { mulberry32 } from '#core/random.ts';
import { openServer } from '#server/gameServer.ts';
import { keepCollectionsOutOfTicks } from '#server/garbageCollection.ts';
import { startRound } from '#server/rounds.ts';
import { SERVER_DEFAULTS } from '#server/serverConfig.ts';
import { tick } from '#server/tick.ts';
import { PROTOCOL_VERSION } from '#session/protocol/protocol.ts';
import { report, summary } from './measure.ts';
import { startWar } from './warRound.ts';

const PLAYERS = 64;
const TICK_RATE = SERVER_DEFAULTS.tickRate;
const WARM_UP_SECONDS = 5;
const SECONDS = 10;
/** Metres. */
const SQUARE_RADIUS = 40;

keepCollectionsOutOfTicks();
const { world, problems } = await startWar(1);
// So many players leave no places for NPC soldiers.
const settings = { civilians: 24, points: 1000 };
const limits = { maxPlayers: PLAYERS, maxConnectionsPerAddress: PLAYERS };
const config = { ...SERVER_DEFAULTS, ...limits, host: '127.0.0.1', port: 0, settings };
const { state, port, close } = await openServer(world, config, () => {});
const random = mulberry32(1);
let bytes = 0;
let deaths = 0;
world.events.on('died', () => deaths++);

interface Bot {
  readonly socket: WebSocket;
  seq: number;
  yaw: number;
}

async function connect(): Promise<Bot> {
  const socket = new WebSocket(`ws://127.0.0.1:${port}`);
  await once(socket, 'open');
  socket.send(JSON.stringify({ t: 'hello', protocol: PROTOCOL_VERSION, content: state.content }));
  await once(socket, 'message');
  socket.send('{"t":"ready"}');
  socket.on('message', (data: Buffer) => (bytes += data.length));
  // Not everyone reloads in the same tick.
  return { socket, seq: Math.floor(random() * 300), yaw: random() * 7 };
}

function sendInput(bot: Bot): void {
  const seq = ++bot.seq;
  bot.yaw += (random() - 0.45) * 0.1;
  const intent = {
    moveY: 1,
    yaw: bot.yaw,
    pitch: 0,
    fire: (seq + bot.yaw * 50) % 60 < 20,
    actions: seq % 300 === 0 ? ['reload'] : [],
  };
  bot.socket.send(JSON.stringify({ t: 'input', seq, intent }));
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

/** Ticks in real time, and returns each tick's milliseconds in ascending order. */
async function play(bots: readonly Bot[], seconds: number): Promise<number[]> {
  const times: number[] = [];
  for (let count = 0; count < seconds * TICK_RATE; count++) {
    const due = wait(1000 / TICK_RATE);
    for (const bot of bots) sendInput(bot);
    gatherPlayers();
    await due;
    const start = performance.now();
    tick(state);
    times.push(performance.now() - start);
  }
  return times.sort((a, b) => a - b);
}

/** Compresses one player's messages as permessage-deflate would, at its fastest level. */
async function compress(messages: readonly Buffer[]): Promise<{ size: number; cpuMs: number }> {
  const deflate = createDeflateRaw({ level: 1 });
  let size = 0;
  deflate.on('data', (data: Buffer) => (size += data.length));
  const before = process.cpuUsage();
  for (const message of messages) {
    deflate.write(message);
    await new Promise<void>((resolve) => deflate.flush(constants.Z_SYNC_FLUSH, resolve));
  }
  const { user, system } = process.cpuUsage(before);
  return { size, cpuMs: (user + system) / 1000 };
}

const bots: Bot[] = [];
while (bots.length < PLAYERS) bots.push(await connect());
await play(bots, WARM_UP_SECONDS);
const recorded: Buffer[] = [];
bots[0]?.socket.on('message', (data: Buffer) => recorded.push(data));
[bytes, deaths] = [0, 0];
const times = await play(bots, SECONDS);
const npcs = world.characters.filter(({ isPlayer, alive }) => alive && !isPlayer).length;
report(`a tick with ${state.players.size} players and ${npcs} NPCs, median`, summary(times).median, 'ms');
report('  99th percentile', times[Math.floor(0.99 * times.length)] ?? 0, 'ms', 8);
report('  mean', times.reduce((sum, time) => sum + time) / times.length, 'ms');
report('  deaths', deaths, '');
report('sent to each player', bytes / PLAYERS / SECONDS / 1024, 'KiB/s');
const { size, cpuMs } = await compress(recorded);
report('  with WebSocket compression', size / SECONDS / 1024, 'KiB/s');
report('  its processor time for all players, per tick', (cpuMs * PLAYERS) / (SECONDS * TICK_RATE), 'ms');
for (const { socket } of bots.splice(0)) socket.close();
recorded.length = 0;

/** Plays short rounds, each with eight new players. Returns the heap's megabytes afterwards. */
async function heapAfter(rounds: number): Promise<number> {
  for (let round = 0; round < rounds; round++) {
    while (state.clients.size > 0) await wait(10);
    startRound(state);
    const visitors = await Promise.all(Array.from({ length: 8 }, connect));
    await play(visitors, 0.5);
    for (const { socket } of visitors) socket.close();
  }
  await wait(100);
  globalThis.gc?.();
  return process.memoryUsage().heapUsed / 2 ** 20;
}
const settled = await heapAfter(3);
report('heap after 10 more rounds, relative to before', (await heapAfter(10)) / settled, '×', 1.1);
await close();
if (problems.length > 0) throw new Error(problems.join('\n'));
