import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished, test, vi } from 'vitest';
import { WebSocket, WebSocketServer } from 'ws';
import { CLOSE } from '#session/protocol/protocol.ts';
import { Connection } from './connection.ts';

const HELLO = { name: 'Ann', password: '', prefs: {}, content: 'content' };
const COULD_NOT_CONNECT = "Couldn't connect to that server.";

/** A connection to a server that answers the hello with `answer`. */
async function connectTo(answer: (socket: WebSocket) => void) {
  const server = new WebSocketServer({ host: '127.0.0.1', port: 0 });
  vi.stubGlobal('WebSocket', WebSocket);
  onTestFinished(() => {
    server.close();
    vi.unstubAllGlobals();
  });
  await once(server, 'listening');
  const closed = new Promise<[number, string]>((resolve) =>
    server.on('connection', (socket) => {
      socket.once('message', () => answer(socket));
      socket.on('close', (code, reason) => resolve([code, String(reason)]));
    }),
  );
  return { connection: new Connection(`ws://127.0.0.1:${(server.address() as AddressInfo).port}`), closed };
}

const reject = (reason: unknown, packages?: unknown) => (socket: WebSocket) => {
  socket.send(JSON.stringify({ t: 'reject', reason, packages }));
  socket.close(CLOSE.rejected, 'Too late');
};

test.each<[string, (socket: WebSocket) => void, string]>([
  ['a refusal', reject('Full'), 'Full'],
  [
    'other content',
    reject('Content differs.', { 'addon:guns': 'a' }),
    'Content differs. Changes count after F5, and on the server after its restart. Missing: addon:guns.',
  ],
  ['the same packages', reject('Content differs.', {}), 'Content differs.'],
  ['an empty refusal', reject(''), 'The server refused the connection'],
  ['a refusal that is no text', reject({ toString: 1 }), 'The server refused the connection'],
  ['an endless refusal', reject('x'.repeat(100_000)), 'x'.repeat(500)],
  ['a close with a reason', (socket) => socket.close(CLOSE.rejected, 'Banned'), 'Banned'],
  ['a close without one', (socket) => socket.close(CLOSE.rejected), COULD_NOT_CONNECT],
  ['another close', (socket) => socket.close(CLOSE.shutdown, 'Bye'), COULD_NOT_CONNECT],
  ['a cut line', (socket) => socket.terminate(), COULD_NOT_CONNECT],
])('%s fails the join with its sentence', async (_name, answer, sentence) => {
  const { connection } = await connectTo(answer);
  await expect(connection.join(HELLO)).rejects.toMatchObject({ message: sentence });
  expect(connection.send({ t: 'ready' })).toBe(false);
});

test('a silent server times out and is hung up on, and a bad address fails at once', async () => {
  const { connection, closed } = await connectTo(() => vi.advanceTimersByTime(10_000));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await expect(connection.join(HELLO)).rejects.toThrow("The server didn't answer.");
  await closed;
  await expect(new Connection('ftp://host').join(HELLO)).rejects.toThrow("can't be reached from here");
});

test('drops garbage and what comes before the welcome, and reports its own close as expected', async () => {
  const [early, welcome, notice] = ['{"t":"pong"}', '{"t":"welcome"}', '{"t":"notice"}'];
  const { connection, closed } = await connectTo((socket) => {
    for (const text of ['[', early, welcome, '{"t":7}', notice]) socket.send(text);
  });
  const onMessage = vi.fn();
  const onClose = vi.fn();
  Object.assign(connection, { onMessage, onClose });
  expect(await connection.join(HELLO)).toEqual({ t: 'welcome' });
  await vi.waitFor(() => expect(onMessage.mock.calls).toEqual([[{ t: 'notice' }]]));
  expect(connection.received).toBe((early + welcome + notice).length);
  connection.close('Done');
  expect(await closed).toEqual([CLOSE.left, 'Done']);
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledWith(expect.objectContaining({ expected: true })));
});
