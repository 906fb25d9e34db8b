// The real window against a server that answers what it likes. Any page error fails a test.
import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';
import { type WebSocket, WebSocketServer } from 'ws';
import { CLOSE } from '#session/protocol/protocol.ts';
import { type Game, openGame } from '../browser/openGame.ts';
import { ARENA } from './arenaMode.ts';

const welcome = (fields: object = {}) => ({
  t: 'welcome',
  session: { map: 'flat', mode: 'arena' },
  server: { name: '<img src=x>', players: 0, maxPlayers: 1 },
  ...fields,
});

const HEAD = { version: 1, round: 1, sequence: 1, base: null, full: true, tick: 0, time: 0 };
const PLAYER = { id: 100, type: 'character', all: 1, f: {} };
/** The menu waits for a snapshot that follows a status. */
const ROUND = [
  { t: 'status', mode: { kills: 0 } },
  { t: 'snapshot', p: { ...HEAD, upserts: [PLAYER], removed: [] }, you: PLAYER.id, ev: [] },
];

/** `answer` returns the reply to each hello, if there is one. `next` follows it. */
async function fakeServer(answer: () => object | undefined, next: readonly object[] = ROUND) {
  const server = new WebSocketServer({ host: '127.0.0.1', port: 0 });
  onTestFinished(() => server.close());
  await once(server, 'listening');
  const sockets: WebSocket[] = [];
  const closeReasons: string[] = [];
  server.on('connection', (socket) => {
    socket.on('close', (_code, reason) => closeReasons.push(String(reason)));
    socket.once('message', () => {
      sockets.push(socket);
      const reply = answer();
      for (const message of reply ? [reply, ...next] : []) socket.send(JSON.stringify(message));
    });
  });
  return { address: `127.0.0.1:${(server.address() as AddressInfo).port}`, sockets, closeReasons };
}

const join = ({ page }: Game, address: string) =>
  page.evaluate((address) => __qv.joinServer({ address }).then(() => 'Joined', String), address);

test('bad welcomes fail the join, and a late one leaves the session that overtook it alone', async () => {
  const game = await openGame(ARENA);
  for (const [fields, sentence] of [
    [{ server: 7 }, /answer is not valid/],
    [{ session: { map: 'constructor', mode: 'arena' } }, /server's map \(constructor\)/],
    [{ session: { map: 'flat', mode: '__proto__' } }, /server's mode \(__proto__\)/],
  ] as const) {
    const { address, closeReasons } = await fakeServer(() => welcome(fields));
    expect(await join(game, address)).toMatch(sentence);
    await expect.poll(() => closeReasons).toHaveLength(1);
  }

  const [slow, fast] = [await fakeServer(() => undefined), await fakeServer(welcome)];
  const late = join(game, slow.address);
  await expect.poll(() => slow.sockets).toHaveLength(1);
  expect(await join(game, fast.address)).toBe('Joined');
  slow.sockets[0]?.send(JSON.stringify(welcome()));
  expect(await late).toMatch(/Join cancelled: another session started while connecting/);
  await expect.poll(() => slow.closeReasons).toEqual(['Join cancelled']);
  expect(await game.page.evaluate(() => __qv.world.remote?.connection.url)).toContain(fast.address);
});

test('a player who is sent away before the first snapshot reads why', async () => {
  const game = await openGame(ARENA);
  const { address, sockets } = await fakeServer(welcome, []);
  const joined = join(game, address);
  await game.page.waitForFunction(() => __qv.world.remote);
  sockets[0]?.close(CLOSE.kicked, 'Kicked: bot');
  expect(await joined).toMatch(/Disconnected: Kicked: bot/);
});

test('a join that was carried over a reload never reloads again', async () => {
  const { address, sockets } = await fakeServer(() => welcome({ session: { map: 'city', mode: 'arena' } }));
  const { page } = await openGame({ ...ARENA, realTime: true });
  await page.evaluate((address) => {
    sessionStorage.setItem('zembrick.join.v1', JSON.stringify({ address }));
    location.search = '?map=flat&join=1';
  }, address);
  await page.getByText("The server's map could not be loaded").waitFor();
  expect([sockets.length, new URL(page.url()).search]).toEqual([1, '?map=flat']);
});

test('a late welcome leaves the round alone that the player has resumed or started instead', async () => {
  const { address, sockets, closeReasons } = await fakeServer(() => undefined);
  const game = await openGame({ ...ARENA, realTime: true });
  const { page } = game;
  const isInLocalPlay = () => page.evaluate(() => __qv.world.playing && !__qv.world.remote);
  const late = join(game, address);
  await expect.poll(() => sockets).toHaveLength(1);
  await game.play();
  sockets[0]?.send(JSON.stringify(welcome()));
  expect(await late).toMatch(/Join cancelled/);
  expect(await isInLocalPlay()).toBe(true);

  await page.evaluate((address) => {
    sessionStorage.setItem('zembrick.join.v1', JSON.stringify({ address }));
    location.search = '?map=flat&join=1';
  }, address);
  await page.getByText('Connecting…').first().waitFor();
  await expect.poll(() => sockets).toHaveLength(2);
  for (const name of ['Zembrick home', 'Play', 'Start Game']) {
    await page.getByRole('button', { name, exact: true }).click();
  }
  await expect.poll(isInLocalPlay).toBe(true);
  sockets[1]?.send(JSON.stringify(welcome()));
  await expect.poll(() => closeReasons).toHaveLength(2);
  expect(await isInLocalPlay()).toBe(true);
});

test('absurd fields in any message neither stop the frames nor become markup', async () => {
  const game = await openGame(ARENA);
  const { address, sockets } = await fakeServer(() => welcome({ id: {}, name: [], rates: { snapshot: -1 } }));
  expect(await join(game, address)).toBe('Joined');
  await game.page.keyboard.press('F3');
  // Failing replicas and events are logged, which is their whole cost.
  await game.page.evaluate(() => {
    __qv.world.guard.log = () => {};
  });
  const values = [null, 7, 1e300, -1e17, '∞Inf', '<img src=x>', 'constructor', { toString: 1 }, [[]]];
  for (const [index, value] of values.entries()) {
    const all = (names: string) => Object.fromEntries(names.split(' ').map((name) => [name, value]));
    const vector = [value, value, value];
    const character = (state: unknown) => ({
      transform: { ...all('yaw pitch'), position: vector, velocity: vector },
      pose: { ...all('crouch prone lean aimT held attachments'), state },
      vitals: all('health stamina armor'),
      wallet: all('cash points'),
      tag: all('text'),
    });
    const upserts = [character('ground'), character(value)].map((f, n) => ({
      id: 2 * index + n + 1,
      type: 'character',
      all: 1,
      f,
    }));
    const head = { ...HEAD, sequence: index + 2 };
    const ev = ['fx', 'shot', 'vshot', 'boom', 'died', 'cash', 'hit'].map((e) => ({
      e,
      ...all('i v r z amount how'),
      k: 'explosion',
      a: [{ v: vector }, value],
      p: vector,
      c: 2 * index + 1,
    }));
    const death = all('id corpseId ready position');
    const messages = [
      { t: 'snapshot', p: { ...head, upserts, removed: [] }, you: 2 * index + 1, ev },
      {
        t: 'status',
        mode: value,
        players: [all('id name ping')],
        performance: all('rate tickMs npcs'),
        hud: {
          ...all('interaction locked'),
          chat: all('settings channels'),
          voice: all('channel channels'),
          death,
        },
      },
      { t: 'chat', message: all('text name channel sender') },
      ...['chat', 'screen', 'ended'].map((t) => ({ t, ...all('name text screen args title next') })),
      { t: 'notice', text: `Sent ${index}` },
    ];
    for (const message of messages) sockets[0]?.send(JSON.stringify(message));
    await game.page.locator('#banner', { hasText: `Sent ${index}` }).waitFor({ state: 'attached' });
    await game.step(0.3);
    expect(await game.page.locator('img[src=x]').count()).toBe(0);
    expect(await game.page.evaluate(() => __qv.world.player?.pos.length() ?? 0)).toBeLessThan(100);
  }
});
