import { once } from 'node:events';
import { expect, it, onTestFinished, vi } from 'vitest';
import { WebSocket } from 'ws';
import type { Welcome } from '#session/protocol/messages.ts';
import { PROTOCOL_VERSION } from '#session/protocol/protocol.ts';
import { decodeVoiceFrame, encodeClientFrame, type VoiceFrame } from '#session/protocol/voiceFrames.ts';
import { RADIO_MODE } from '#testing/network/radioMode.ts';
import { createTestServer, type TestServer } from '#testing/network/testServer.ts';

const speech = (radio = false) => encodeClientFrame(radio, new Int16Array(320).fill(8192).buffer);
const eventually = (check: () => void) => vi.waitFor(check, 60_000);

async function connect({ port }: TestServer, path: string) {
  const socket = new WebSocket(`ws://127.0.0.1:${port}${path}`);
  const messages: Record<string, unknown>[] = [];
  const frames: (VoiceFrame | undefined)[] = [];
  socket.on('message', (data: Buffer, isBinary) =>
    isBinary ? frames.push(decodeVoiceFrame(data)) : messages.push(JSON.parse(String(data))),
  );
  const closed = new Promise<number>((resolve) => socket.on('close', resolve));
  onTestFinished(() => socket.terminate());
  await once(socket, 'open');
  /** Resolves once the server has handled all that was sent, and all that it sent before has arrived. */
  async function flush(): Promise<void> {
    socket.ping();
    await once(socket, 'pong');
  }
  async function send(...sent: (Uint8Array | object)[]): Promise<void> {
    for (const data of sent) socket.send(data instanceof Uint8Array ? data : JSON.stringify(data));
    await Promise.race([flush(), closed]);
  }
  return { socket, messages, frames, closed, send, flush };
}

async function join(server: TestServer, name: string) {
  const game = await connect(server, '/');
  await game.send(
    { t: 'hello', protocol: PROTOCOL_VERSION, content: server.state.content, name, password: '' },
    { t: 'ready' },
  );
  const { id, voice: offer } = game.messages[0] as unknown as Welcome;
  const voice = await connect(server, '/voice');
  await voice.send({ token: offer?.token });
  const character = server.world.participants.find((participant) => participant.id === id)?.character;
  return { ...voice, id, offer, game, character: character! };
}

async function gathering() {
  const server = await createTestServer({}, RADIO_MODE);
  return {
    server,
    ann: await join(server, 'Ann'),
    bob: await join(server, 'Bob'),
    cy: await join(server, 'Cy'),
  };
}

it('forwards speech to those in range, and radio to those on the channel', async () => {
  const { ann, bob, cy } = await gathering();
  cy.character.pos.x = 40;
  await bob.send({ t: 'channel', id: 'b' }, { t: 'channel', id: '__proto__' }, { t: 'dance' });
  await ann.send(speech(), speech(), speech(true));
  await Promise.all([bob.flush(), cy.flush()]);
  const nearby = {
    id: ann.id,
    radio: false,
    gain: expect.closeTo((5 / 6) ** 1.25),
    position: [0, expect.any(Number), 0],
  };
  expect(bob.frames).toMatchObject([nearby, nearby]);
  expect(bob.frames[0]?.samples[319]).toBe(0.25);
  expect(cy.frames).toMatchObject([{ radio: true, gain: 1 }]);
  expect(ann.frames).toEqual([]);

  ann.game.socket.close();
  expect(await ann.closed).toBe(4005);
  await eventually(() =>
    expect(bob.messages).toEqual([
      { t: 'ready' },
      { t: 'speaker', id: ann.id, name: 'Ann' },
      { t: 'speakerLeft', id: ann.id },
    ]),
  );
});

it("refuses another's token, and anything that isn't a token", async () => {
  const { server, ann, bob } = await gathering();
  for (const first of [
    { token: bob.offer?.token },
    { token: 'guess' },
    { token: '' },
    { token: {} },
    [],
    speech(),
  ]) {
    const intruder = await connect(server, '/voice');
    await intruder.send(first, speech());
    expect([await intruder.closed, intruder.messages]).toEqual([4000, []]);
  }
  await ann.send(speech());
  await bob.flush();
  expect([ann.frames.length, bob.frames.length]).toEqual([0, 1]);
});

it.each([
  ['a short frame', [speech().subarray(1)], 4003],
  ['a long frame', [new Uint8Array(642)], 4003],
  ['an unknown flag', [speech().with(0, 2)], 4003],
  ['an oversized message', [new Uint8Array(20_000)], 1009],
  ['a long text', [{ t: 'channel', id: 'x'.repeat(1000) }], 4003],
  ['a flood', Array.from({ length: 5000 }, () => ({ t: 'channel', id: 'a' })), 4003],
])('%s costs only that voice socket', async (_name, messages, code) => {
  const { server, ann, bob, cy } = await gathering();
  await ann.send(...messages);
  expect(await ann.closed).toBe(code);
  await cy.send(speech());
  await bob.flush();
  expect([bob.frames.map((frame) => frame?.id), server.state.players.size]).toEqual([[cy.id], 3]);
});

it('drops frames beyond the rate of speech', async () => {
  const { ann, bob } = await gathering();
  const start = performance.now();
  const clock = vi.spyOn(performance, 'now').mockReturnValue(start);
  onTestFinished(() => clock.mockRestore());
  await ann.send(...Array.from({ length: 400 }, () => speech()));
  await bob.flush();
  expect(bob.frames).toHaveLength(30);
  clock.mockReturnValue(start + 100);
  await ann.send(...Array.from({ length: 20 }, () => speech()));
  await bob.flush();
  expect(bob.frames).toHaveLength(36);
  expect(ann.socket.readyState).toBe(WebSocket.OPEN);
});

it('limits voice sockets per address, apart from game sockets', async () => {
  const server = await createTestServer({ maxConnectionsPerAddress: 1 }, RADIO_MODE);
  expect((await join(server, 'Ann')).messages).toEqual([{ t: 'ready' }]);
  expect(await (await connect(server, '/voice')).closed).toBe(4000);
});

it('offers nothing when voice is disabled', async () => {
  const ann = await join(await createTestServer({ voiceEnabled: false }, RADIO_MODE), 'Ann');
  expect([ann.offer, await ann.closed]).toEqual([undefined, 4000]);
});

it('waits for the token of a window that takes long to draw its first frame', async () => {
  const { server } = await gathering();
  const [ann] = server.state.players.keys();
  const offer = server.state.voice.offer(ann!);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const late = await connect(server, '/voice');
  vi.advanceTimersByTime(30_000);
  await late.send({ token: offer?.token });
  expect(late.messages).toEqual([{ t: 'ready' }]);
});

it('keeps the connections alive while nobody talks', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const ann = await join(await createTestServer({}, RADIO_MODE), 'Ann');
  const ping = once(ann.socket, 'ping');
  vi.advanceTimersByTime(30_000);
  await ping;
});
