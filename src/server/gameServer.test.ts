// The server over real sockets, and what a hostile client can do to it.
import { subscribe, unsubscribe } from 'node:diagnostics_channel';
import { once } from 'node:events';
import { createConnection } from 'node:net';
import { expect, onTestFinished, test, vi } from 'vitest';
import { CLOSE } from '#session/protocol/protocol.ts';
import { createTestServer } from '#testing/network/testServer.ts';
import { connect, play } from '#testing/network/wireClient.ts';
import { modePackage } from '#testing/testContent.ts';
import { FIRST_FRAME_MS } from './client.ts';
import type { Player } from './serverState.ts';

test('refuses other versions and content, wrong passwords and too many players, and tells no secret', async () => {
  const server = await createTestServer({
    password: 'open-sesame',
    adminPassword: 'root-secret',
    maxPlayers: 1,
  });
  const password = 'open-sesame';
  const first = await connect(server);
  const welcome = await first.hello({ password: ` ${password} `, name: ' <Ann> ' });
  expect(welcome).toMatchObject({
    name: 'Ann',
    session: { map: 'flat', mode: 'arena' },
    rates: { snapshot: 20 },
  });
  const refusals = [
    [{ password, protocol: 2 }, /another version/],
    [{ password, content: 'x' }, /another version/],
    [{ password, content: `${server.state.content}x` }, /content differs/],
    [{}, /needs a password/],
    [{ content: `${server.state.content}x` }, /needs a password/],
    [{ password }, /full/],
    ...Array.from({ length: 5 }, () => [{ password: 'guess' }, /Wrong password/] as const),
    [{ password }, /Too many attempts/],
  ] as const;
  for (const [fields, reason] of refusals) {
    const client = await connect(server);
    const refusal = await client.hello(fields);
    expect(refusal.reason).toMatch(reason);
    // For the player to compare. Nobody else learns them.
    const hasPackages = Object.keys(refusal.packages ?? {}).includes('map:flat');
    expect(hasPackages).toBe(/content differs/.test(String(refusal.reason)));
    expect(await client.closed).toEqual([CLOSE.rejected, expect.stringMatching(reason)]);
  }
  const info = await (await fetch(`http://127.0.0.1:${server.port}/info`)).json();
  expect(info).toMatchObject({ players: 1, password: true, modeLabel: 'Arena' });
  expect((await fetch(`http://127.0.0.1:${server.port}/server.json`)).status).toBe(404);
  expect(
    server.log.filter((line) => /^Refused "Guest" from 127.0.0.1: Wrong password/.test(line)),
  ).toHaveLength(5);
  expect(JSON.stringify([welcome, info, server.log])).not.toMatch(/sesame|secret/);
});

test('says that the port is in use', async () => {
  const { port } = await createTestServer();
  await expect(createTestServer({ port })).rejects.toThrow(
    `Port ${port} is in use, perhaps by another server`,
  );
});

const nestedLists = `${'['.repeat(8000)}${']'.repeat(8000)}`;
const inventedControls = Object.fromEntries(Array.from({ length: 900 }, (_, n) => [`control${n}`, true]));

test.each([
  ['garbage', ['{"t":'], CLOSE.protocol],
  ['binary data', [Buffer.from('{"t":"ping"}')], CLOSE.protocol],
  ['an oversized message', [JSON.stringify({ t: 'ping', padding: 'x'.repeat(17_000) })], 1009],
  ['a flood', Array(3000).fill('{"t":"unknown"}'), CLOSE.protocol],
  ['nested JSON', Array(100).fill(`{"t":"unknown","value":${nestedLists}}`), CLOSE.protocol],
  [
    'a player with hundreds of invented controls',
    Array.from({ length: 100 }, (_, seq) =>
      JSON.stringify({ t: 'input', seq, intent: { controlActions: inventedControls } }),
    ),
    CLOSE.protocol,
  ],
])('%s costs only that connection', async (_name, messages, code) => {
  const server = await createTestServer();
  const [honest, hostile] = [await play(server), await play(server)];
  for (const message of messages) hostile.socket.send(message);
  expect((await hostile.closed)[0]).toBe(code);
  server.tick(6);
  await honest.settle();
  expect(honest.inbox.filter(({ t }) => t === 'snapshot')).toHaveLength(2);
  expect(server.world.participants).toHaveLength(1);
});

test('empty fragments and pipelined requests are cut off, however many one packet holds', async () => {
  const server = await createTestServer();
  const [honest, hostile] = [await play(server), await play(server)];
  for (let count = 0; count < 100; count++) hostile.socket.send('', { fin: false });
  expect((await hostile.closed)[0]).toBe(1008);

  let requests = 0;
  const count = () => requests++;
  subscribe('http.server.request.start', count);
  onTestFinished(() => void unsubscribe('http.server.request.start', count));
  const request = 'GET /info HTTP/1.1\r\nHost: server\r\n\r\n';
  for (const packets of [
    [request.repeat(1000)],
    [request.slice(0, 9), request.slice(9) + request.repeat(1000)],
  ]) {
    const connection = createConnection(server.port, '127.0.0.1').on('error', () => {});
    for (const packet of packets) {
      connection.write(packet);
      await honest.settle();
    }
    if (!connection.closed) await once(connection.resume(), 'close');
  }
  expect(requests).toBe(0);
  server.tick(6);
  await honest.settle();
  expect(honest.inbox.filter(({ t }) => t === 'snapshot')).toHaveLength(2);
});

test('a flood of ping frames is cut off, and so are idle connections beyond the limit of an address', async () => {
  const server = await createTestServer({ maxConnectionsPerAddress: 1 });
  const hostile = await play(server);
  const idle = Array.from({ length: 30 }, () =>
    createConnection(server.port, '127.0.0.1')
      .on('error', () => {})
      .resume(),
  );
  await vi.waitFor(() => expect(idle.filter(({ closed }) => !closed)).toHaveLength(17), { timeout: 60_000 });
  for (let count = 0; count < 3000; count++) hostile.socket.ping();
  await hostile.closed;
  expect(server.log.at(-1)).toMatch(/^"Guest" .* left: Too many messages$/);
});

test('absurd fields change nothing, and every request is answered', async () => {
  const server = await createTestServer();
  const poison = JSON.parse('{"__proto__":{"polluted":1},"constructor":{"prototype":{"polluted":1}}}');
  const client = await play(server, { name: poison, prefs: poison });
  const values = [null, poison, '∞Inf', -1e308, [[[]]], '__proto__', true];
  const fields = ['name', 'args', 'line', 'channel', 'text', 'request', 'target', 'deathId', 'rtt'];
  for (const [id, value] of values.entries()) {
    const filled = Object.fromEntries(fields.map((field) => [field, value]));
    for (const t of ['command', 'console', 'chat', 'deathContinue', 'hello', '__proto__'])
      client.send({ ...filled, t, id });
    for (const action of ['inspect', 'execute']) client.send({ ...filled, t: 'inventory', id, action });
    const intent = {
      moveX: value,
      yaw: value,
      aim: [value, value, value],
      actions: [value],
      slot: value,
      controlActions: value,
    };
    client.send({ t: 'input', seq: id + 1, intent });
  }
  await client.settle();
  server.tick(30);
  const count = (type: string) => client.inbox.filter(({ t }) => t === type).length;
  expect([count('serviceResult'), count('consoleResult')]).toEqual([4 * values.length, values.length]);
  expect(server.world.characters[0]?.pos.length()).toBeLessThan(5);
  expect([{}, server.world.participants[0]?.prefs]).not.toContainEqual(
    expect.objectContaining({ polluted: 1 }),
  );
});

test('silent clients time out, held keys are released, and sockets per address are limited', async () => {
  const server = await createTestServer({ maxConnectionsPerAddress: 3, tickRate: 20 });
  const [player, loading, mute] = [await play(server), await connect(server), await connect(server)];
  expect((await (await connect(server)).closed)[0]).toBe(CLOSE.rejected);
  await loading.hello();
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now());
  onTestFinished(() => clock.mockRestore());
  player.send({ t: 'input', seq: 1, intent: { moveY: 1 } });
  await player.settle();
  // After 2 s, the server cuts clients that are still reading minutes of snapshots.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const isMoving = () => {
    server.tick();
    return server.world.characters[0]?.moving;
  };
  const wasMoving = isMoving();
  // As if the server had hung for hours, which is nobody's silence.
  clock.mockReturnValue(performance.now() + 1e7);
  expect([wasMoving, isMoving(), server.state.clients.size]).toEqual([true, false, 3]);
  let ticked = 0;
  for (const [seconds, client, left] of [
    [11, mute, 2],
    [61, player, 1],
    [181, loading, 0],
  ] as const) {
    server.tick((seconds - ticked) * 20);
    ticked = seconds;
    expect([(await client.closed)[0], server.state.clients.size]).toEqual([CLOSE.timeout, left]);
  }
});

test('an address whose clients only load gives up all places but one to newcomers from elsewhere', async () => {
  const server = await createTestServer({ maxPlayers: 4 });
  const { players } = server.state;
  const ann = await play(server, { name: 'Ann' });
  const loading = [];
  for (let count = 0; count < 3; count++) {
    const client = await connect(server);
    await client.hello();
    loading.push(client);
  }
  expect((await (await connect(server)).hello()).reason).toMatch(/full/);
  for (const { client } of players.values()) Object.assign(client, { address: '192.0.2.1' });
  const joining = [];
  for (let count = 0; count < 3; count++) joining.push((await (await connect(server)).hello()).t);
  expect(joining).toEqual(['welcome', 'welcome', 'reject']);
  for (const client of loading.slice(0, 2))
    expect(await client.closed).toEqual([CLOSE.rejected, expect.stringMatching(/full/)]);
  await ann.settle();
  expect(players.size).toBe(4);
});

test('a window that loads the map first takes one place, and joins once', async () => {
  const server = await createTestServer({ maxPlayers: 2 });
  const { world, state } = server;
  const seen: string[] = [];
  world.events.on('participantJoined', ({ participant }) => seen.push(`${participant.name} joined`));
  world.events.on('participantLeft', ({ participant }) => seen.push(`${participant.name} left`));
  const ann = await play(server, { name: 'Ann' });
  const first = await connect(server);
  expect(await first.hello({ name: 'Bob' })).toMatchObject({ t: 'welcome', name: 'Bob' });
  expect((await (await connect(server)).hello()).reason).toMatch(/full/);
  first.send({ t: 'command', name: 'car' });
  first.send({ t: 'leave' });
  await first.closed;
  expect([world.participants.length, world.characters.length, state.players.size]).toEqual([1, 1, 1]);

  const bob = await connect(server);
  await bob.hello({ name: 'Bob' });
  server.tick(60);
  expect((await ann.next('status')).players).toMatchObject([{ name: 'Ann' }]);
  bob.send({ t: 'ready' });
  bob.send({ t: 'ready' });
  await bob.settle();
  bob.socket.close(CLOSE.left);
  await expect.poll(() => state.players.size).toBe(1);
  expect(seen).toEqual(['Ann joined', 'Bob joined', 'Bob left']);
});

test('the world stands still while nobody has joined, but a decided round makes way for the next', async () => {
  const server = await createTestServer({ roundRestartDelay: 3 });
  const { world, tick } = server;
  const client = await connect(server);
  await client.hello();
  tick(60);
  expect(world.time).toBe(0);
  world.endMatch('draw');
  tick(10 * 60);
  const { time } = world;
  tick(60);
  expect([world.result, world.time]).toEqual([null, time]);
});

test('an address that keeps joining must wait, and its players stay', async () => {
  const server = await createTestServer({ maxConnectionsPerAddress: 2 });
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now());
  onTestFinished(() => clock.mockRestore());
  const honest = await play(server);
  let welcomes = 1;
  for (; welcomes < 100; welcomes++) {
    const hostile = await connect(server).catch(() => undefined);
    if (!hostile) break;
    await hostile.hello();
    hostile.socket.close(CLOSE.left);
    await hostile.closed;
  }
  expect(welcomes).toBe(40);
  server.tick(6);
  await honest.settle();
  expect(honest.inbox.filter(({ t }) => t === 'snapshot')).toHaveLength(2);
});

test('a client that never reads is skipped, and then dropped', async () => {
  const server = await createTestServer();
  const [stalled, honest] = [await play(server), await play(server)];
  stalled.socket.pause();
  const player = server.state.players.values().next().value as Player;
  server.tick(3);
  // The client answers a snapshot after its first message, and before its second.
  await honest.settle();
  await honest.settle();
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 1000);
  onTestFinished(() => clock.mockRestore());
  // The fourth tick sends what the third has left.
  server.tick(4);
  const send = vi.spyOn(player.client, 'sendParts');
  server.tick(30);
  expect(send).not.toHaveBeenCalled();
  await honest.settle();
  expect(honest.inbox.filter(({ t }) => t === 'snapshot')).toHaveLength(12);
  server.tick(40 * 60);
  expect(player.client.phase, 'while a slow computer prepares the first frame').toBe('playing');
  player.client.send({ t: 'notice', text: 'x'.repeat(8_000_000) });
  server.tick();
  expect([player.client.phase, server.state.players.size]).toEqual(['closed', 1]);
});

test('a player stays through an outage of 25 seconds, but not of 35', async () => {
  const server = await createTestServer();
  const { socket, settle } = await play(server);
  const { client } = server.state.players.values().next().value as Player;
  client.enforceTimeouts(FIRST_FRAME_MS);
  await settle();
  socket.pause();
  client.ping();
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 1000);
  onTestFinished(() => clock.mockRestore());
  client.ping();
  client.enforceTimeouts(25_000);
  expect(client.phase).toBe('playing');
  client.enforceTimeouts(10_000);
  expect(client.phase).toBe('closed');
});

test('a careless mode costs only its own messages, and its faults are logged', async () => {
  const files = modePackage(
    'careless',
    `import { GameMode } from '../../js/sdk/modes.js';
    export default class extends GameMode {
      static label = 'Careless';
      static multiplayer = true;
      static commands = { finish: { run: 'finish' }, slip: { run: 'slip' }, refuse: { run: 'refuse' } };
      status(viewer) { return { leader: [viewer.character], place: viewer.character?.pos, alive: viewer.alive }; }
      slip() { this.nothing.there(); }
      refuse() { throw new Error('Not now'); }
      join(participant) { super.join(participant); this.game.screens.open(participant, 'shop', { buyer: participant }); }
      finish() { this.game.match.finish('draw'); }
      resultFor({ name }) { return name === 'Ann' ? { size: 10n } : 'draw'; }
    }`,
  );
  const server = await createTestServer({}, { mode: 'careless', files });
  const [ann, bob] = [await play(server, { name: 'Ann' }), await play(server, { name: 'Bob' })];
  for (const name of ['refuse', 'slip', 'finish']) bob.send({ t: 'command', name });
  await bob.settle();
  server.tick(180);
  const place = { x: expect.any(Number) };
  expect((await bob.next('status')).mode).toMatchObject({ leader: null, place, alive: true });
  expect(await bob.next('ended')).toMatchObject({ result: 'draw' });
  for (const { socket } of [ann, bob]) socket.close();
  await expect.poll(() => server.state.clients.size).toBe(0);
  expect([server.world.participants, server.state.players.size]).toEqual([[], 0]);
  expect(server.problems.splice(0)).toEqual([
    'A listener of "screen" failed: Only plain data can be sent, not a Participant (at gamemodes/careless/index.js:9)',
    expect.stringMatching(/^A mode command failed: .*'there'/),
    'The status key "leader" of the mode careless failed: Only plain data can be sent, not a Character',
    expect.stringMatching(/^The end of a round failed/),
  ]);
});

test('only an administrator announces, restarts, kicks and bans', async () => {
  const server = await createTestServer({ adminPassword: 'root-secret' });
  const [admin, guest] = [await play(server), await play(server)];
  const guestId = server.world.participants[1]?.id;
  for (const line of [`kick ${guestId}`, 'restart', 'auth guess', 'timescale 3']) {
    expect(await admin.console(line), line).toMatchObject({ ok: false });
  }
  for (const line of ['auth root-secret', 'say "Hello"', 'restart', `kick ${guestId} "Be nice"`]) {
    expect(await admin.console(line), line).toMatchObject({ ok: true });
  }
  expect(await guest.closed).toEqual([CLOSE.kicked, 'Kicked: Be nice']);
  expect(guest.inbox.map(({ t }) => t)).toEqual(['notice', 'round']);

  const spammer = await play(server);
  const ban = `ban ${server.world.participants[1]?.id} Spam`;
  expect(await admin.console(ban)).toMatchObject({ lines: [expect.stringMatching(/your own address/)] });
  const [administrator] = server.state.players.values();
  Object.assign(administrator?.client ?? {}, { address: '192.0.2.1' });
  expect(await admin.console(ban)).toMatchObject({ ok: true });
  expect(await spammer.closed).toEqual([CLOSE.kicked, 'Banned: Spam']);
  expect((await (await connect(server)).hello()).reason).toMatch(/banned/);
  const own = /^"Guest" \(player \d+\) (.*)$/;
  expect(server.log.flatMap((line) => own.exec(line)?.[1] ?? [])).toEqual([
    'joined from 127.0.0.1',
    'could not log in as administrator: Wrong password',
    'logged in as administrator',
    'announced "Hello"',
    'restarted the round',
    expect.stringMatching(/^kicked "Guest \(2\)" \(player \d+\)$/),
    expect.stringMatching(/^banned "Guest \(2\)" .* \(ban 1\)$/),
  ]);
  expect(server.log.at(-1)).toBe('Refused "Guest" from 127.0.0.1: You are banned from this server');
});

test('a ban also finds who has left, and removes them if they have come back', async () => {
  const server = await createTestServer({ adminPassword: 'root-secret' });
  const admin = await play(server);
  for (const { client } of server.state.players.values()) Object.assign(client, { address: '192.0.2.1' });
  await admin.console('auth root-secret');
  const ann = await play(server, { name: 'Ann' });
  ann.send({ t: 'leave' });
  await ann.closed;
  const [, id] = /^"Ann" \(player (\d+)\) left/.exec(server.log.at(-1) ?? '') ?? [];
  const back = await play(server, { name: 'Bob' });
  expect(await admin.console(`ban ${id} Spam`)).toMatchObject({ ok: true, lines: ['Banned Ann (ban 1)'] });
  expect(await back.closed).toEqual([CLOSE.kicked, 'Banned: Spam']);
  // A second ban of the address would outlast "unban 1".
  expect(await admin.console(`ban ${id}`)).toMatchObject({ ok: false });
  await admin.console('unban 1');
  expect((await (await connect(server)).hello()).t).toBe('welcome');
});
