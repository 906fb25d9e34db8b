import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { request } from 'node:http';
import type { Socket } from 'node:net';
import { constants, deflateRawSync, inflateRawSync } from 'node:zlib';
import { expect, it, vi } from 'vitest';
import * as ws from 'ws';
import { V } from '#core/vector.ts';
import { decode } from '#session/protocol/codec.ts';
import type { WireMessage } from '#session/protocol/messages.ts';
import { PROTOCOL_VERSION } from '#session/protocol/protocol.ts';
import type { WirePacket } from '#session/replication/packets.ts';
import { SnapshotStore } from '#session/replication/snapshotStore.ts';
import { expandPacket } from '#session/replication/wirePackets.ts';
import { createTestServer } from '#testing/network/testServer.ts';

const { PerMessageDeflate } = ws as unknown as { PerMessageDeflate: { prototype: { decompress(): void } } };
const FLUSH = { finishFlush: constants.Z_SYNC_FLUSH };
const TAIL = Buffer.from([0, 0, 0xff, 0xff]);

/** A WebSocket client that compresses every message, as browsers do. It shares no code with the server's library. */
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
  expect(response.headers['sec-websocket-extensions']).toContain('client_no_context_takeover');
  const received: { readonly message: WireMessage; readonly isCompressed: boolean }[] = [];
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
      // A final text frame, with the compression bit or without.
      if (first === 0xc1) {
        const text = inflateRawSync(Buffer.concat([payload, TAIL]), FLUSH);
        received.push({ message: decode(text), isCompressed: true });
      } else if (first === 0x81) received.push({ message: decode(payload), isCompressed: false });
    }
  });
  return {
    socket,
    received,
    of: (type: string) => received.filter(({ message }) => message.t === type),
    send(message: object) {
      const payload = deflateRawSync(JSON.stringify(message), FLUSH).subarray(0, -TAIL.length);
      const header = Buffer.from([0xc1, 0x80 | 126, payload.length >> 8, payload.length & 255]);
      // Masked with zeros.
      socket.write(Buffer.concat([header, Buffer.alloc(4), payload]));
    },
  };
}

it('compresses snapshots once for several players, and reads compressed messages', async () => {
  const server = await createTestServer({ compression: true });
  const read = vi.spyOn(PerMessageDeflate.prototype, 'decompress');
  const players = await Promise.all([0, 1, 2].map(() => connect(server.port)));
  for (const player of players) {
    player.send({ t: 'hello', protocol: PROTOCOL_VERSION, content: server.state.content, name: 'Žofie' });
    await vi.waitFor(() => expect(player.of('welcome')).toHaveLength(1));
    player.send({ t: 'ready' });
  }
  await vi.waitFor(() => {
    for (const { client } of server.state.players.values()) expect(client.phase).toBe('playing');
  });
  // They fall in everyone's sight.
  for (let n = 0; n < 40; n++) server.world.physics?.addProp('crate', new V(n, 5 + n, -5), 0);
  for (let n = 0; n < 30; n++) server.tick(3);
  // Otherwise the library has begun to read messages in another way, which may take ten times as long.
  expect(read).toHaveBeenCalled();
  for (const player of players) {
    await vi.waitFor(() => expect(player.of('snapshot')).toHaveLength(30));
    expect(player.of('snapshot').every(({ isCompressed }) => isCompressed)).toBe(true);
    expect(player.of('status').length).toBeGreaterThan(2);
    const store = new SnapshotStore();
    for (const { message } of player.of('snapshot'))
      store.apply(expandPacket(message.p as WirePacket, store.entities));
    const names = [...store.entities.values()].map(
      ({ fields }) => (fields.identity as { name?: string })?.name,
    );
    expect(names.filter((name) => name?.startsWith('Žofie'))).toHaveLength(3);
  }
  // A small message that would take much memory.
  const [bomb, other] = players;
  bomb?.send({ t: 'chat', text: 'x'.repeat(1e6) });
  await once(bomb!.socket, 'close');
  expect(server.world.participants).toHaveLength(2);
  server.tick(3);
  await vi.waitFor(() => expect(other?.of('snapshot')).toHaveLength(31));
});
