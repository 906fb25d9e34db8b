import dns, { type LookupOptions } from 'node:dns';
import { once } from 'node:events';
import { createServer, type IncomingMessage, request, type ServerResponse } from 'node:http';
import { type AddressInfo, createConnection } from 'node:net';
import { beforeEach, expect, type Mock, onTestFinished, test, vi } from 'vitest';
import { listPublicly } from '#server/publicListing.ts';
import { REGISTER_INTERVAL_MS, type Registration } from '#session/servers/masterProtocol.ts';
import { publicServer, type ServerSummary } from '#session/servers/serverSummary.ts';
import { networkOf, senderOf } from './addresses.ts';
import { openMasterList } from './masterList.ts';
import { ServerTable } from './serverTable.ts';
import { readListSettings } from './settings.ts';

const info = { name: 'Harbour', mode: 'war', map: 'city', players: 3, maxPlayers: 16, public: true };

/** Moves the clock on. */
let skip: (ms: number) => void;
beforeEach(() => {
  const now = performance.now.bind(performance);
  let skipped = 0;
  skip = (ms) => {
    skipped += ms;
  };
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now() + skipped);
  onTestFinished(() => clock.mockRestore());
});

/** A game server, as far as the list sees it. */
async function startServer(answer: object = info): Promise<{ port: number; stop(): Promise<void> }> {
  const server = createServer((_, response) => response.end(JSON.stringify(answer))).listen(0, '127.0.0.1');
  await once(server, 'listening');
  const stop = async () => void server.close().closeAllConnections();
  onTestFinished(stop);
  return { port: (server.address() as AddressInfo).port, stop };
}

async function startList(settings: object = {}, port = 0) {
  const list = await openMasterList({ ...readListSettings(settings).settings, port });
  onTestFinished(list.close);
  async function ask(method: string, path: string): Promise<string> {
    const options = { host: '127.0.0.1', port: list.port, method, path, agent: false };
    const [response] = (await once(request(options).end(), 'response')) as [IncomingMessage];
    return (await response.toArray()).join('');
  }
  return {
    ...list,
    url: `http://127.0.0.1:${list.port}`,
    async tell(method: 'PUT' | 'DELETE', port: number): Promise<Registration> {
      return JSON.parse(await ask(method, `/servers/${port}`));
    },
    async servers(): Promise<(ServerSummary & { address: string })[]> {
      skip(1001);
      return JSON.parse(await ask('GET', '/servers')).servers;
    },
  };
}

/** Keeps a server on the list as the server program does, and collects what its host reads. */
function register(list: { readonly url: string }, { port }: { readonly port: number }, host = '127.0.0.1') {
  const lines: string[] = [];
  const log = (line: string) => void lines.push(line);
  const leave = listPublicly({ masterServer: list.url, host, port, log });
  return { lines, leave };
}

test('a public server is listed until it stops, and nobody else can remove it', async () => {
  const list = await startList();
  const server = await startServer({ ...info, name: 'Har\u0000bour', official: true });
  const address = `127.0.0.1:${server.port}`;
  const { lines, leave } = register(list, server);
  await expect.poll(() => lines).toEqual([`Listed on the internet as ${address}`]);
  expect(await list.servers()).toMatchObject([{ name: 'Harbour', players: 3, official: false, address }]);

  // Somebody behind the same router says that it has stopped.
  expect(await list.tell('DELETE', server.port)).toEqual({ result: 'listed', address });
  expect(await list.servers()).toHaveLength(1);

  await server.stop();
  await leave();
  expect(await list.servers()).toEqual([]);
});

test('a server that has IPv4 and IPv6 is listed by IPv6 only if its IPv4 address fails', async () => {
  const list = await startList();
  const server = await startServer();
  const families: unknown[] = [];
  const lookup = vi.spyOn(dns, 'lookup') as unknown as Mock<
    (name: string, options: LookupOptions, done: (...answer: unknown[]) => void) => void
  >;
  lookup.mockImplementation((_, { family }, done) => {
    families.push(family);
    done(null, '127.0.0.1', 4);
  });
  onTestFinished(() => void lookup.mockRestore());
  const url = list.url.replace('127.0.0.1', 'localhost');
  const { lines } = register({ url }, server, '::');
  await expect.poll(() => lines).toEqual([`Listed on the internet as 127.0.0.1:${server.port}`]);
  expect(families).toEqual([4]);
  const closed = register({ url }, { port: 1 }, '::');
  await expect.poll(() => closed.lines).toHaveLength(1);
  expect(families).toEqual([4, 4, 6]);
});

test('a server that restarts while the list still looks for the old one stays listed', async () => {
  const list = await startList();
  const requests: ServerResponse[] = [];
  const server = createServer((_, response) => {
    // A firewall drops what comes for a closed port.
    if (requests.push(response) > 1) response.end(JSON.stringify(info));
  }).listen(0, '127.0.0.1');
  onTestFinished(() => void server.close());
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  const left = list.tell('DELETE', port);
  await expect.poll(() => requests).toHaveLength(1);
  expect((await list.tell('PUT', port)).result).toBe('listed');
  requests[0]?.destroy();
  expect((await left).result).toBe('listed');
});

test('the host learns what changes, and is back on a list that has restarted', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const server = await startServer();
  const first = await startList();
  const { lines } = register(first, server);
  await expect.poll(() => lines).toHaveLength(1);
  first.close();
  vi.advanceTimersByTime(REGISTER_INTERVAL_MS);
  await expect.poll(() => lines.at(-1)).toMatch(/^The master list http:.* doesn't answer \(.*ECONNREFUSED/);
  vi.advanceTimersByTime(REGISTER_INTERVAL_MS);

  const second = await startList({}, first.port);
  await expect
    .poll(async () => {
      vi.advanceTimersByTime(REGISTER_INTERVAL_MS);
      return second.servers();
    })
    .toHaveLength(1);
  await server.stop();
  skip(180_000);
  vi.advanceTimersByTime(REGISTER_INTERVAL_MS);
  await expect.poll(() => lines).toHaveLength(4);
  expect(lines[3]).toContain(`port ${server.port} can't be reached from outside`);
});

test('a server that was killed is listed for less than three minutes', async () => {
  const list = await startList();
  const server = await startServer();
  await list.tell('PUT', server.port);
  await server.stop();
  skip(120_000);
  // One lost connection doesn't remove it.
  expect((await list.tell('PUT', server.port)).result).toBe('listed');
  expect(await list.servers()).toHaveLength(1);
  skip(40_000);
  expect(await list.servers()).toEqual([]);
});

test.each<[Registration['result'], string, object, object]>([
  ['listed', 'a public server', {}, {}],
  ['unreachable', 'a private server, which somebody else registers', { public: false }, {}],
  ['unreachable', 'too long a description', { description: 'x'.repeat(9000) }, {}],
  ['unreachable', 'no server', { maxPlayers: 0 }, {}],
  ['refused', 'an address that the settings refuse', {}, { refused: ['::ffff:127.0.0.1'] }],
])('%s: %s', async (result, _, changes, settings) => {
  const list = await startList(settings);
  const { port } = await startServer({ ...info, ...changes });
  expect(await list.tell('PUT', port)).toEqual({ result, address: `127.0.0.1:${port}` });
  expect(await list.servers()).toHaveLength(result === 'listed' ? 1 : 0);
});

test.each([
  ['203.0.113.5', undefined, '203.0.113.5'],
  ['::ffff:203.0.113.5', '198.51.100.1', '203.0.113.5'],
  ['2001:db8::5', '198.51.100.1', '2001:db8::5'],
  ['127.0.0.1', undefined, '127.0.0.1'],
  ['127.0.0.1', '198.51.100.1, 203.0.113.5', '203.0.113.5'],
  ['::ffff:127.0.0.1', '::FFFF:203.0.113.5', '203.0.113.5'],
  ['::1', '198.51.100.1, 2001:DB8:0::5', '2001:db8::5'],
  ['::1', 'localhost', undefined],
  ['::1', 'fe80::1%eth0', undefined],
])('a request from %s, forwarded for %s, counts as from %s', (remoteAddress, forwarded, sender) => {
  const headers = forwarded === undefined ? {} : { 'x-forwarded-for': forwarded };
  expect(senderOf({ socket: { remoteAddress }, headers } as unknown as IncomingMessage)).toBe(sender);
});

test('one network can neither fill the list nor use up the registrations of a listed neighbour', async () => {
  const list = await startList();
  const { port } = await startServer();
  await list.tell('PUT', port);
  const results = [];
  for (let free = 1; free <= 100; free++) results.push((await list.tell('PUT', free)).result);
  expect(new Set(results)).toEqual(new Set(['unreachable', 'crowded']));
  expect((await list.tell('PUT', port)).result).toBe('listed');
});

test('what follows a request is cut off', async () => {
  const list = await startList();
  const put = 'PUT /servers/1 HTTP/1.1\r\nHost: list\r\nContent-Length: 9\r\n\r\n';
  const connection = createConnection(list.port, '127.0.0.1').on('error', () => {});
  connection.write(`${put}123456789`);
  expect(await connection.toArray().catch(() => [])).toEqual([]);
});

test('500 servers are shown: official ones, those with players, and last the crowd of one network', () => {
  const table = new ServerTable();
  const add = (network: string, port: number, players: number, isOfficial = false) =>
    table.set(`${network}:${port}`, network, summary(players), isOfficial);
  const summary = (players: number) => publicServer({ ...info, players }) as ServerSummary;
  const accepted = Array.from({ length: 100 }, (_, port) => add('crowd', port, 64)).filter(Boolean);
  expect(accepted).toHaveLength(64);
  for (let n = 0; n < 400; n++) add(`quiet${n}`, 1, 0);
  for (let n = 0; n < 470; n++) add(`busy${n}`, 1, 1);
  add('own', 1, 0, true);
  const page = new TextDecoder().decode(table.page());
  const addresses: string[] = JSON.parse(page).servers.map((server: { address: string }) => server.address);
  expect(addresses).toHaveLength(500);
  expect(addresses[0]).toBe('own:1');
  expect(addresses.filter((address) => address.startsWith('busy'))).toHaveLength(470);
  expect(addresses.filter((address) => address.startsWith('crowd'))).toHaveLength(4);
});

test('the list stays within 512 KB, however long the texts are', () => {
  const table = new ServerTable();
  const wide = '城'.repeat(1000);
  const texts = { name: wide, mode: wide, map: wide, owner: wide, version: wide, description: wide };
  const server = publicServer({ ...info, ...texts }) as ServerSummary;
  for (let n = 0; n < 500; n++) table.set(`${n}:1`, `${n}`, server, false);
  expect(table.page().byteLength).toBeLessThanOrEqual(524_288);
  expect(table.page().byteLength).toBeGreaterThan(500_000);
});

test('mistakes in the settings are warnings', () => {
  const input = {
    _note: 1,
    Port: 1,
    port: 0,
    host: 7,
    official: ['203.0.113.5', '[2001:DB8::5]:28000'],
    refused: ['2001:db8::9', 'x', 5],
  };
  expect(readListSettings(input)).toEqual({
    settings: {
      host: '127.0.0.1',
      port: 1,
      official: new Set(['203.0.113.5:27500', '[2001:db8::5]:28000']),
      refused: new Set([networkOf('2001:db8:0:7::1')]),
    },
    warnings: [
      'Unknown setting "Port" ignored',
      '"host" must be text',
      '"port" set to 1 (allowed 1-65535)',
      '"refused" has "x", which is no IP address',
      '"refused" has "5", which is no IP address',
    ],
  });
});
