// A player runs along a street through a TCP proxy that adds 150 ± 30 ms to the round trip, in real time.
import { once } from 'node:events';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import { WebSocket } from 'ws';
import { InputState } from '#client/input/inputState.ts';
import { Connection } from '#client/network/connection.ts';
import { RemoteSession } from '#client/network/remoteSession.ts';
import { createWorld } from '#game/createWorld.ts';
import type { PackageManager } from '#game/packages/packageManager.ts';
import { openServer } from '#server/gameServer.ts';
import { SERVER_DEFAULTS } from '#server/serverConfig.ts';
import { tick } from '#server/tick.ts';
import { startTicker } from '#server/ticker.ts';
import { report, summary } from './measure.ts';
import { startWar } from './warRound.ts';

/** Each way. */
const DELAY_MS = 75;
const JITTER_MS = 15;

function forwardLate(from: Socket, to: Socket): void {
  let sent = Promise.resolve();
  from.setNoDelay().on('data', (data) => {
    const due = wait(DELAY_MS + JITTER_MS * (2 * Math.random() - 1));
    sent = Promise.all([sent, due]).then(() => void to.write(data));
  });
}

const config = { ...SERVER_DEFAULTS, host: '127.0.0.1', port: 0, settings: { soldiers: 0, civilians: 0 } };
const { state, port } = await openServer((await startWar(1)).world, config, () => {});
const proxy = createServer((client) => {
  const server = connect(port, config.host);
  forwardLate(client, server);
  forwardLate(server, client);
}).listen(0, config.host);
await once(proxy, 'listening');

Object.assign(globalThis, { WebSocket });
const created = await createWorld('city');
const world = Object.assign(created, { packages: created.packages as PackageManager });
const input = new InputState();
const connection = new Connection(`ws://${config.host}:${(proxy.address() as AddressInfo).port}`);
const welcome = await connection.join({ name: 'Runner', password: '', prefs: {}, content: state.content });
const session = new RemoteSession(world, connection, welcome, { input });
session.begin();

const errors: number[] = [];
startTicker(config.tickRate, () => tick(state));
startTicker(60, () => {
  session.frame(1 / 60);
  input.endFrame();
  errors.push(session.prediction.lastError);
});
await wait(2000);
const start = world.player?.pos.clone();
errors.length = 0;
input.down.add('KeyW');
for (const key of ['ShiftLeft', 'KeyA', 'KeyD', 'Space', 'KeyD', 'KeyA', 'KeyC', 'Space']) {
  input.down.add(key);
  input.pressed.add(key);
  await wait(key === 'ShiftLeft' ? 3000 : 1000);
  input.down.delete(key);
}
report('round-trip time', session.rtt, 'ms');
report('distance run', start?.distanceTo(world.player?.pos ?? start) ?? 0, 'm');
report('correction by the server, median', summary(errors).median, 'm');
report('  largest', summary(errors).max, 'm');
report('  snaps', session.prediction.snaps, '', 0);
process.exit();
