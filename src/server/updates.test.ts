import { EventEmitter } from 'node:events';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, it, vi } from 'vitest';
import type { WebSocket } from 'ws';
import type { WireMessage } from '#session/protocol/messages.ts';
import { PROTOCOL_VERSION } from '#session/protocol/protocol.ts';
import { SnapshotStore } from '#session/replication/snapshotStore.ts';
import { expandPacket } from '#session/replication/wirePackets.ts';
import { createTestServer, type TestServer } from '#testing/network/testServer.ts';
import { acceptConnection } from './connections.ts';

/** A player whose socket delivers messages at once. */
function join(server: TestServer, address: string) {
  const inbox: WireMessage[] = [];
  const socket = Object.assign(new EventEmitter(), {
    bufferedAmount: 0,
    send: (data: Buffer) => inbox.push(JSON.parse(String(data))),
    ping: () => socket.emit('pong', ''),
    close() {},
    terminate() {},
  });
  acceptConnection(server.state, socket as unknown as WebSocket, address);
  const say = (message: object) => socket.emit('message', JSON.stringify(message), false);
  say({ t: 'hello', protocol: PROTOCOL_VERSION, content: server.state.content });
  say({ t: 'ready' });
  const of = (type: string) => inbox.filter(({ t }) => t === type);
  return { inbox, of, say };
}

it('serves many players in groups, before the world changes', async () => {
  const server = await createTestServer({ maxPlayers: 64 });
  const players = Array.from({ length: 40 }, (_, n) => join(server, `10.0.0.${n}`));
  const served = () => players.filter(({ of }) => of('snapshot').length === 1).length;
  const effect = () => server.world.events.emit('effect', { kind: 'burst', args: [1] });
  effect();
  server.tick(3);
  // Those who are still waiting must not get this one with the first.
  effect();
  await nextTurn();
  expect(served()).toBe(16);
  await nextTurn();
  expect(served()).toBe(32);
  server.tick();
  expect(served()).toBe(40);
  server.tick(5);
  for (let group = 0; group < 3; group++) await nextTurn();
  const { entities } = server.world.replication.snapshot();
  for (const { of } of players) {
    expect(of('snapshot').map(({ ev }) => (ev as []).length)).toEqual([1, 1, 0]);
    const store = new SnapshotStore();
    for (const { p } of of('snapshot')) store.apply(expandPacket(p as never, store.entities));
    expect([...store.entities.keys()]).toEqual(entities.map(({ id }) => id));
  }
});

it('answers a command with a status at the next snapshot', async () => {
  const server = await createTestServer({ statusRate: 1, snapshotRate: 20 });
  const { of, say } = join(server, '10.0.0.1');
  const statusesAfter = async (ticks: number) => {
    server.tick(ticks);
    await nextTurn();
    return of('status').length;
  };
  const before = await statusesAfter(60);
  say({ t: 'command', name: 'hud.dismiss' });
  expect([await statusesAfter(3), await statusesAfter(3)]).toEqual([before + 1, before + 1]);
});

it('sends what a skipped snapshot would have brought with the next one', async () => {
  const server = await createTestServer({ statusRate: 10, snapshotRate: 20 });
  const { of } = join(server, '10.0.0.1');
  const [player] = server.state.players.values();
  server.tick(12);
  await nextTurn();
  const isCongested = vi.spyOn(player!.client, 'isCongested', 'get').mockReturnValue(true);
  const before = [of('snapshot').length, of('status').length];
  for (let skipped = 0; skipped < 2; skipped++) {
    server.world.events.emit('effect', { kind: 'burst', args: [skipped] });
    server.tick(3);
  }
  isCongested.mockReturnValue(false);
  server.tick(3);
  await nextTurn();
  expect([of('snapshot').length, of('status').length]).toEqual(before.map((count) => count + 1));
  expect(of('snapshot').at(-1)?.ev).toMatchObject([{ a: [0] }, { a: [1] }]);
});
