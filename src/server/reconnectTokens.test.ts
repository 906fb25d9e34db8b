import { expect, test } from 'vitest';
import { CLOSE } from '#session/protocol/protocol.ts';
import { createTestServer, type TestServer } from '#testing/network/testServer.ts';
import { connect, type WireClient } from '#testing/network/wireClient.ts';
import { modePackage } from '#testing/testContent.ts';
import { startRound } from './rounds.ts';

/** A mode that keeps what it knows about players who are gone, except guests. */
const KEEPING = {
  mode: 'keeping',
  files: modePackage(
    'keeping',
    `import { GameMode } from '../../js/sdk/modes.js';
    export default class extends GameMode {
      static label = 'Keeping';
      static multiplayer = true;
      left = [];
      leavers = [];
      admit({ data }) { data.visits = (data.visits ?? 0) + 1; }
      onConnectionLost({ name }, hasLeft) {
        if (hasLeft) this.leavers.push(name);
        return name !== 'Guest';
      }
      leave({ name }) { this.left.push(name); }
    }`,
  ),
};

async function startKeeping(settings: Parameters<typeof createTestServer>[0] = {}) {
  const server = await createTestServer({ tickRate: 20, ...settings }, KEEPING);
  const { state, world } = server;
  const join = async (name: string, reconnectToken?: unknown) => {
    const client = await connect(server);
    const welcome = await client.hello({ name, reconnectToken });
    return { ...client, welcome, reconnectToken: welcome.reconnectToken };
  };
  return {
    server,
    join,
    async play(name: string, reconnectToken?: unknown) {
      const client = await join(name, reconnectToken);
      client.send({ t: 'ready' });
      await client.settle();
      return client;
    },
    present: () => world.participants.map(({ name, data }) => `${name} ${data.visits}`),
    left: () => Reflect.get(world.mode ?? {}, 'left') as string[],
    /** Waits until the server has noticed that all but some connections have ended. */
    remaining: (count: number) => expect.poll(() => state.clients.size).toBe(count),
  };
}

type Ending = (client: WireClient, server: TestServer) => void;

test.each<[how: string, isKept: boolean, Ending]>([
  ['is cut', true, ({ socket }) => socket.terminate()],
  ['is given up by the window', true, ({ socket }) => socket.close()],
  ['is silent', true, (_client, server) => server.tick(61 * 20)],
  ['ends with "leave"', true, ({ send }) => send({ t: 'leave' })],
  ['ends with the window', true, ({ socket }) => socket.close(1001)],
  ['ends for a flood', false, ({ send }) => Array.from({ length: 3000 }, () => send({ t: 'x' }))],
  ['ends with a kick', false, (_client, { state }) => [...state.clients][0]?.close(CLOSE.kicked, '')],
])('when a connection %s, the player can come back: %s', async (how, isKept, end) => {
  const { server, play, present, left, remaining } = await startKeeping();
  const ann = await play('Ann');
  end(ann, server);
  await remaining(0);
  expect([present(), left()]).toEqual([[], isKept ? [] : ['Ann']]);
  expect(server.world.mode).toMatchObject({ leavers: how === 'ends with "leave"' ? ['Ann'] : [] });
  const back = await play('Anna', ann.reconnectToken);
  expect(back.welcome.id === ann.welcome.id).toBe(isKept);
  expect(present()).toEqual([isKept ? 'Anna 2' : 'Anna 1']);
  expect(JSON.stringify([server.log, back.inbox])).not.toContain(back.reconnectToken);
});

test('what is kept waits for a day, for this round, and for the token that the player received last', async () => {
  const { server, join, play, present, left, remaining } = await startKeeping();
  let ann = await play('Ann');
  const firstKey = ann.reconnectToken;
  const lose = async () => {
    ann.socket.terminate();
    await remaining(0);
  };
  /** Lets whole hours pass, of which the world plays only the last second. */
  const wait = (hours: number) => {
    expect(server.state.reconnectTokens.advance(hours * 3_600_000 - 1000)).toEqual([]);
    server.tick(20);
  };
  await lose();
  wait(23);
  // A window that has to load the map, and whose line breaks again before it has read the welcome.
  const loading = await join('Ann', firstKey);
  server.tick(20 * 20);
  loading.send({ t: 'leave' });
  await remaining(0);
  wait(23);
  ann = await play('Ann', firstKey);
  expect([present(), left()]).toEqual([['Ann 2'], []]);

  await lose();
  const stranger = await play('Ann', firstKey);
  expect([stranger.welcome.name, present()]).toEqual(['Ann', ['Ann 1']]);
  stranger.send({ t: 'leave' });
  await remaining(0);
  wait(24);
  server.tick();
  expect(left()).toEqual(['Ann', 'Ann']);
  ann = await play('Ann', ann.reconnectToken);
  expect(present()).toEqual(['Ann 1']);

  await lose();
  startRound(server.state);
  ann = await play('Ann', ann.reconnectToken);
  expect([present(), left()]).toEqual([['Ann 1'], []]);
});

test('a client that must load other packages first gives the password only once', async () => {
  const { server, join } = await startKeeping({ password: 'open-sesame' });
  const other = `${server.state.content}x`;
  const refusal = async (fields: object) => (await connect(server)).hello({ content: other, ...fields });
  const { reconnectToken } = await refusal({ password: 'open-sesame' });
  expect((await refusal({ reconnectToken })).reconnectToken).toBeUndefined();
  expect((await join('Ann', reconnectToken)).welcome).toMatchObject({ t: 'welcome', name: 'Ann' });
  expect((await refusal({})).reconnectToken).toBeUndefined();
});

test('the token replaces a connection that hangs, on a full server too, and nothing else does', async () => {
  const { server, join, play, present } = await startKeeping({ maxPlayers: 2, maxConnectionsPerAddress: 3 });
  const ann = await play('Ann');
  await play('Bob');
  for (const token of [undefined, '', 'guess', [ann.reconnectToken], `${ann.reconnectToken}x`])
    expect((await join('Ann', token)).welcome.reason).toMatch(/full/);
  const back = await play('Ann', ann.reconnectToken);
  expect(back.welcome).toMatchObject({ id: ann.welcome.id, name: 'Ann' });
  expect(await ann.closed).toEqual([CLOSE.rejected, 'You have joined from another window']);
  expect(present()).toEqual(['Bob 1', 'Ann 2']);
  server.state.bans.add({ address: '127.0.0.1', name: 'Ann', reason: '' });
  expect((await join('Ann', back.reconnectToken)).welcome.reason).toMatch(/banned/);
  expect(present()).toEqual(['Bob 1', 'Ann 2']);
});

test('an address whose connections all hang can still connect, and keeps no more absent players than it may have', async () => {
  const { server, play, present, left, remaining } = await startKeeping({ maxConnectionsPerAddress: 1 });
  const ann = await play('Ann');
  server.tick(11 * 20);
  await play('Ann', ann.reconnectToken);
  expect(present()).toEqual(['Ann 2']);
  server.tick(11 * 20);
  const bob = await play('Bob');
  server.tick();
  bob.socket.terminate();
  await remaining(0);
  server.tick();
  expect([server.world.absent.size, left()]).toEqual([1, ['Ann']]);
});

test('the token also replaces a hanging connection where the mode keeps nothing, and the mode is told at once', async () => {
  const { play, present, left } = await startKeeping();
  const guest = await play('Guest');
  const back = await play('Guest', guest.reconnectToken);
  expect([back.welcome.name, present(), left()]).toEqual(['Guest', ['Guest 1'], ['Guest']]);
});

test('a ban also removes what is kept for absent players of that address', async () => {
  const { server, play, left, remaining } = await startKeeping({ adminPassword: 'root-secret' });
  const admin = await play('Admin');
  for (const { client } of server.state.players.values()) Object.assign(client, { address: '192.0.2.1' });
  const ann = await play('Ann');
  ann.socket.terminate();
  await remaining(1);
  const bob = await play('Bob');
  await admin.console('auth root-secret');
  expect(await admin.console(`ban ${bob.welcome.id}`)).toMatchObject({ ok: true });
  server.tick();
  expect(left()).toEqual(['Bob', 'Ann']);
});

test.each(['kick', 'ban'])(
  'administrators see absent players and can %s them, which removes their things',
  async (command) => {
    const { server, play, left, remaining } = await startKeeping({ adminPassword: 'root-secret' });
    const ann = await play('Ann');
    const admin = await play('Admin');
    for (const { client } of server.state.players.values()) Object.assign(client, { address: '192.0.2.1' });
    ann.socket.terminate();
    await remaining(1);
    await admin.console('auth root-secret');
    const { id } = ann.welcome;
    expect(await admin.console('players')).toMatchObject({
      lines: expect.arrayContaining([`${id} Ann (gone)`]),
    });
    expect(await admin.console(`${command} ${id}`)).toMatchObject({ ok: true });
    server.tick();
    expect([left(), server.world.absent.size]).toEqual([['Ann'], 0]);
    expect(await admin.console(`${command} ${id}`)).toMatchObject({ ok: false });
  },
);

test('the password is needed once for a window that leaves to load the map, and again for all others', async () => {
  const server = await createTestServer({ password: 'open-sesame' });
  const join = async (hello: object) => {
    const client = await connect(server);
    return { ...client, welcome: await client.hello(hello) };
  };
  const leave = async (client: WireClient) => {
    client.send({ t: 'leave' });
    await client.closed;
  };
  const first = await join({ password: 'open-sesame' });
  await leave(first);
  const { reconnectToken } = first.welcome;
  expect((await join({ reconnectToken: `${reconnectToken}x` })).welcome.t).toBe('reject');
  const back = await join({ reconnectToken });
  expect(back.welcome.t).toBe('welcome');
  back.send({ t: 'ready' });
  await back.settle();
  await leave(back);
  expect((await join({ reconnectToken: back.welcome.reconnectToken })).welcome.t).toBe('reject');
});
