// Players for `server.bench.ts`, in a process of their own: `serverBots.ts PORT CONTENT`. They walk, turn, fire and reload.
// The parent sends how many should be connected. Once they are, the answer is how many bytes all have received so far.
import { once } from 'node:events';
import type { Socket } from 'node:net';
import { WebSocket } from 'ws';
import { mulberry32 } from '#core/random.ts';
import { startTicker } from '#server/ticker.ts';
import { INPUT_RATE, PROTOCOL_VERSION } from '#session/protocol/protocol.ts';

interface Bot {
  readonly socket: WebSocket;
  seq: number;
  yaw: number;
}

const [port, content] = process.argv.slice(2);
const random = mulberry32(1);
const bots: Bot[] = [];
const streams: Socket[] = [];

async function connect(): Promise<Bot> {
  // Like a browser, which compresses every message if the server can read that.
  const socket = new WebSocket(`ws://127.0.0.1:${port}`, { perMessageDeflate: { threshold: 0 } });
  socket.on('upgrade', (response) => streams.push(response.socket));
  await once(socket, 'open');
  socket.send(JSON.stringify({ t: 'hello', protocol: PROTOCOL_VERSION, content }));
  await once(socket, 'message');
  socket.send('{"t":"ready"}');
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

startTicker(INPUT_RATE, () => {
  for (const bot of bots) sendInput(bot);
});
process.on('message', async (count: number) => {
  for (const { socket } of bots.splice(count)) socket.close();
  while (bots.length < count) bots.push(await connect());
  process.send?.(streams.reduce((sum, { bytesRead }) => sum + bytesRead, 0));
});
