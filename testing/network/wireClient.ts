// A client of a test server over a real socket, which sends whatever the test says.
import { once } from 'node:events';
import { expect, onTestFinished, vi } from 'vitest';
import { type ClientOptions, WebSocket } from 'ws';
import type { WireMessage } from '#session/protocol/messages.ts';
import { PROTOCOL_VERSION } from '#session/protocol/protocol.ts';
import type { TestServer } from './testServer.ts';

export type WireClient = Awaited<ReturnType<typeof connect>>;

export async function connect({ port, state }: TestServer, options?: ClientOptions) {
  const socket = new WebSocket(`ws://127.0.0.1:${port}`, options);
  onTestFinished(() => socket.terminate());
  const inbox: WireMessage[] = [];
  socket.on('message', (data) => inbox.push(JSON.parse(String(data))));
  await once(socket, 'open');
  const closed = once(socket, 'close').then(([code, reason]) => [code, String(reason)]);
  const send = (message: object) => socket.send(JSON.stringify(message));
  /** Removes and returns the first message of one of these types. */
  const next = (...types: string[]) =>
    vi.waitUntil(
      () => {
        const index = inbox.findIndex(({ t }) => types.includes(t));
        return index >= 0 && inbox.splice(index, 1)[0];
      },
      { interval: 2, timeout: 60_000 },
    ) as Promise<WireMessage>;
  return {
    socket,
    inbox,
    closed,
    send,
    next,
    /** Returns the welcome or the refusal. */
    hello(fields: object = {}) {
      send({
        t: 'hello',
        protocol: PROTOCOL_VERSION,
        content: state.content,
        name: 'Guest',
        password: '',
        ...fields,
      });
      return next('welcome', 'reject');
    },
    /** Resolves once the server has handled everything sent before, and its earlier messages have arrived. */
    async settle() {
      send({ t: 'ping', n: 1 });
      await next('pong');
    },
    async console(line: string) {
      send({ t: 'console', id: 1, action: 'execute', line });
      return (await next('consoleResult')).result;
    },
  };
}

/** Connects and joins the world. */
export async function play(server: TestServer, fields?: object, options?: ClientOptions) {
  const client = await connect(server, options);
  expect(await client.hello(fields)).toMatchObject({ t: 'welcome' });
  client.send({ t: 'ready' });
  await client.settle();
  return client;
}
