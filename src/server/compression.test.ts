import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { request } from 'node:http';
import type { Socket } from 'node:net';
import { constants, createDeflateRaw, deflateRawSync, inflateRawSync, type ZlibOptions } from 'node:zlib';
import { expect, it, vi } from 'vitest';
import * as ws from 'ws';
import { mulberry32 } from '#core/random.ts';
import { V } from '#core/vector.ts';
import { decode } from '#session/protocol/codec.ts';
import type { WireMessage } from '#session/protocol/messages.ts';
import { PROTOCOL_VERSION } from '#session/protocol/protocol.ts';
import type { WirePacket } from '#session/replication/packets.ts';
import { SnapshotStore } from '#session/replication/snapshotStore.ts';
import { expandPacket } from '#session/replication/wirePackets.ts';
import { createTestServer } from '#testing/network/testServer.ts';
import { play } from '#testing/network/wireClient.ts';
import { Inflater } from './inflater.ts';

const { PerMessageDeflate } = ws as unknown as { PerMessageDeflate: { prototype: { decompress(): void } } };
const FLUSH = { finishFlush: constants.Z_SYNC_FLUSH };
const TAIL = Buffer.from([0, 0, 0xff, 0xff]);
const WINDOW = 32 * 1024;
/** The first byte of a WebSocket frame. */
const FRAME = { compressedText: 0xc1, ping: 0x89, pong: 0x8a };

/**
 * A WebSocket client that compresses each message with those before it, as browsers do. It shares no code with the server's
 * library.
 */
async function connect(port: number) {
  const headers = {
    connection: 'Upgrade',
    upgrade: 'websocket',
    'sec-websocket-version': '13',
    'sec-websocket-key': randomBytes(16).toString('base64'),
    'sec-websocket-extensions': 'permessage-deflate; client_max_window_bits',
  };
  const [response, socket]: [{ headers: Record<string, string> }, Socket] = (await once(
    request({ port, host: '127.0.0.1', headers }).end(),
    'upgrade',
  )) as never;
  expect(response.headers['sec-websocket-extensions']).toBe('permessage-deflate');
  const received: { readonly message: WireMessage; readonly size: number }[] = [];
  const earlier = { received: Buffer.alloc(0), sent: Buffer.alloc(0) };
  let buffer = Buffer.alloc(0);
  socket.on('data', (data) => {
    buffer = Buffer.concat([buffer, data]);
    for (;;) {
      const short = (buffer[1] ?? 0) & 127;
      const start = short < 126 ? 2 : short === 126 ? 4 : 10;
      if (buffer.length < start) return;
      const size = short < 126 ? short : short === 126 ? buffer.readUInt16BE(2) : buffer.readUInt32BE(6);
      if (buffer.length < start + size) return;
      const payload = buffer.subarray(start, start + size);
      const first = buffer[0];
      buffer = buffer.subarray(start + size);
      if (first === FRAME.ping) socket.write(Buffer.from([FRAME.pong, 0x80, 0, 0, 0, 0]));
      if (first !== FRAME.compressedText) continue;
      const text = inflateRawSync(Buffer.concat([payload, TAIL]), { ...FLUSH, dictionary: earlier.received });
      earlier.received = Buffer.concat([earlier.received, text]).subarray(-WINDOW);
      received.push({ message: decode(text), size });
    }
  });
  const sendFrame = (payload: Buffer): void => {
    const header = Buffer.from([FRAME.compressedText, 0x80 | 126, payload.length >> 8, payload.length & 255]);
    // Masked with zeros.
    socket.write(Buffer.concat([header, Buffer.alloc(4), payload]));
  };
  return {
    socket,
    received,
    sendFrame,
    of: (type: string) => received.filter(({ message }) => message.t === type),
    send(message: object) {
      const text = Buffer.from(JSON.stringify(message));
      sendFrame(deflateRawSync(text, { ...FLUSH, dictionary: earlier.sent }).subarray(0, -TAIL.length));
      earlier.sent = Buffer.concat([earlier.sent, text]).subarray(-WINDOW);
    },
  };
}

it('compresses messages with those before them, both ways', async () => {
  const server = await createTestServer();
  const readByLibrary = vi.spyOn(PerMessageDeflate.prototype, 'decompress');
  const players = await Promise.all([0, 1, 2].map(() => connect(server.port)));
  for (const player of players) {
    player.send({ t: 'hello', protocol: PROTOCOL_VERSION, content: server.state.content, name: 'Žofie' });
    await expect.poll(() => player.of('welcome')).toHaveLength(1);
    player.send({ t: 'ready' });
  }
  const plain = await play(server, {}, { perMessageDeflate: false });
  // They fall in everyone's sight.
  for (let n = 0; n < 40; n++) server.world.physics?.addProp('crate', new V(n, 5 + n, -5), 0);
  for (let n = 1; n <= 30; n++) {
    server.tick(3);
    for (const player of players) await expect.poll(() => player.of('snapshot')).toHaveLength(n);
  }
  // That would take several times as long.
  expect(readByLibrary).not.toHaveBeenCalled();
  await plain.settle();
  const sizes = plain.inbox
    .filter(({ t }) => t === 'snapshot')
    .map((message) => JSON.stringify(message).length);
  expect(sizes).toHaveLength(30);
  for (const player of players) {
    const snapshots = player.of('snapshot');
    const store = new SnapshotStore();
    for (const { message } of snapshots) store.apply(expandPacket(message.p as WirePacket, store.entities));
    const names = [...store.entities.values()].map(
      ({ fields }) => (fields.identity as { name?: string })?.name,
    );
    expect(names.filter((name) => name?.startsWith('Žofie'))).toHaveLength(3);
    expect(snapshots[9]?.size).toBeLessThan((sizes[9] ?? 0) / 4);
  }
  // A small message that would take much memory, and one that is no compressed data.
  const [bomb, broken, other] = players;
  bomb?.send({ t: 'chat', text: 'x'.repeat(1e6) });
  broken?.sendFrame(randomBytes(100).fill(0xff, 0, 1));
  await Promise.all([once(bomb!.socket, 'close'), once(broken!.socket, 'close')]);
  expect(server.world.participants).toHaveLength(2);
  server.tick(3);
  await expect.poll(() => other?.of('snapshot')).toHaveLength(31);
});

it('serves clients that ask for other parameters', async () => {
  const server = await createTestServer();
  const parameters = { threshold: 0, serverMaxWindowBits: 9, clientMaxWindowBits: 9 };
  const players = [
    await play(server, {}, { perMessageDeflate: parameters }),
    await play(server, {}, { perMessageDeflate: { ...parameters, serverNoContextTakeover: true } }),
  ];
  for (let n = 0; n < 5; n++) {
    server.tick(3);
    for (const player of players) await player.settle();
  }
  for (const { inbox } of players) expect(inbox.filter(({ t }) => t === 'snapshot')).toHaveLength(5);
});

it('decompresses nothing more from a client that it has cut off', async () => {
  const server = await createTestServer();
  const inflate = vi.spyOn(Inflater.prototype, 'inflate');
  const client = await connect(server.port);
  client.socket.cork();
  for (let n = 0; n < 100; n++) client.send({ t: 'chat', text: 'x'.repeat(10_000) });
  client.socket.uncork();
  await once(client.socket, 'end');
  expect(inflate).toHaveBeenCalledOnce();
});

it.each<[string, ZlibOptions]>([
  ['the usual codes', {}],
  ['fixed codes', { strategy: constants.Z_FIXED }],
  ['fixed codes and a small window', { strategy: constants.Z_FIXED, windowBits: 9 }],
  ['no repetitions', { strategy: constants.Z_HUFFMAN_ONLY }],
  ['no compression', { level: 0 }],
])('reads what zlib has written with %s', async (_, options) => {
  const random = mulberry32(1);
  const deflate = createDeflateRaw(options);
  const inflater = new Inflater();
  let earlier = Buffer.alloc(0);
  for (let n = 0; n < 300; n++) {
    const part = (): Buffer => {
      const start = Math.floor(random() * earlier.length);
      const length = Math.floor(random() ** 3 * 3000);
      return random() < 0.7
        ? earlier.subarray(start, start + length)
        : Buffer.from(Array.from({ length: length / 20 }, () => 256 * random()));
    };
    const text = Buffer.concat([part(), part(), Buffer.alloc(n, n), part(), Buffer.from(`${n}`)]);
    deflate.write(text);
    await new Promise<void>((done) => deflate.flush(constants.Z_SYNC_FLUSH, done));
    const message = deflate.read().subarray(0, -TAIL.length);
    expect(inflater.inflate(message).equals(text), `message ${n}`).toBe(true);
    earlier = Buffer.concat([earlier, text]).subarray(-WINDOW);
  }
});
