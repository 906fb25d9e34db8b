/*
 * Tests the scan for servers from end to end, with real HTTP servers, UDP sockets and record files
 * on this machine. `serve` supplies an `/info` endpoint, `writeRecord` or advertiseServer points
 * to it, and `scan` shows what discoverServers makes of them. `privateNetwork` gives a test its
 * own query port, and `directory` is a fresh records folder for each test. Sockets and files may
 * become ready only after a call has returned, so expectations that depend on them are polled.
 * Whatever must be released is registered in `cleanUps`, which afterEach empties.
 */
import { randomUUID } from 'node:crypto';
import { createSocket, Socket } from 'node:dgram';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  rmSync,
  statSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { runAll } from '#core/disposal.ts';
import { advertiseServer } from '#session/servers/advertiseServer.node.ts';
import { GROUP } from '#session/servers/discoveryProtocol.ts';
import { type DiscoveryNetwork, MACHINE_NETWORK } from '#session/servers/network.node.ts';
import type { ServerInfo } from '#session/servers/serverSummary.ts';
import { discoverServers } from './discoverServers.ts';
import { inspectServer } from './inspectServer.ts';
import { ServerDiscovery } from './serverDiscovery.ts';

const info: ServerInfo = {
  name: 'Harbour',
  motd: 'Welcome',
  owner: 'Dockers',
  banner: '',
  description: '',
  official: false,
  players: 3,
  maxPlayers: 16,
  password: false,
  map: 'city',
  mapLabel: 'City',
  mode: 'war',
  modeLabel: 'War',
  version: '0.1.8',
};

const cleanUps: (() => void)[] = [];
let directory: string;
beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zembrick-records-'));
  cleanUps.push(() => rmSync(directory, { recursive: true, force: true }));
});
// Last registered, first released: the records folder, registered in beforeEach, goes after the
// servers that write to it. `splice(0)` empties the list for the next test.
afterEach(() => runAll(cleanUps.splice(0).reverse()));

/** Serves `/info` on an ephemeral port. */
async function serve(
  body: unknown,
  { status = 200, headers = {}, isProcessing = false, delay = 0, host = '0.0.0.0' } = {},
): Promise<number> {
  const server = createServer(async (_request, response) => {
    // Sends an interim 102 response ahead of the real one.
    if (isProcessing) response.writeProcessing();
    await pause(delay);
    response.writeHead(status, headers).end(typeof body === 'string' ? body : JSON.stringify(body));
  });
  await new Promise<void>((ready) => server.listen(0, host, ready));
  cleanUps.push(() => {
    // `close` alone waits for open connections to end, such as one still held by a delayed
    // response.
    server.closeAllConnections();
    server.close();
  });
  return (server.address() as AddressInfo).port;
}

/**
 * A string is written as it stands, which allows malformed records. `age` moves the file's
 * modification time into the past, in ms, independently of the `at` inside the record.
 */
function writeRecord(record: unknown, { name = `${randomUUID()}.json`, age = 0 } = {}): string {
  const path = join(directory, name);
  writeFileSync(path, typeof record === 'string' ? record : JSON.stringify(record));
  const written = new Date(Date.now() - age);
  utimesSync(path, written, written);
  return path;
}

/** Uses a free query port, isolating the test from other servers on this machine. */
async function privateNetwork(changes: Partial<DiscoveryNetwork> = {}): Promise<DiscoveryNetwork> {
  // Binding to port 0 makes the system pick a free port; the socket is closed again so that the
  // test's server can bind to it.
  const socket = createSocket('udp4');
  await new Promise<void>((ready) => socket.bind(0, ready));
  const queryPort = socket.address().port;
  socket.close();
  // Accepts any string, so replies count whichever of the machine's addresses they come from.
  // `changes` is spread last and can restore a stricter check.
  const anyAddress = (address: unknown): address is string => typeof address === 'string';
  return { ...MACHINE_NETWORK, localAddress: anyAddress, queryPort, ...changes };
}

const recordWritten = () =>
  expect.poll(() => readdirSync(directory).some((name) => name.endsWith('.json'))).toBe(true);

/**
 * Scan results, excluding any real server running on this machine. On a busy machine, a server may answer too late for one
 * scan, so tests that expect servers repeat it.
 */
async function scan(network: DiscoveryNetwork, wait = 150) {
  const { servers, warnings } = await discoverServers({ directory, wait, network });
  // discoverServers probes the default loopback port in each scan, whatever the records say, so a
  // game running on the developer's machine would otherwise appear here.
  return { servers: servers.filter(({ address }) => !address.endsWith(':27500')), warnings };
}

test('a running server is found through its record and the network, and listed once', async () => {
  const network = await privateNetwork();
  const port = await serve(info);
  const server = advertiseServer({ port, info: () => info, directory, network });
  cleanUps.push(() => server.close());
  // Without its record, the multicast query finds it at one of this machine's addresses.
  const elsewhere = mkdtempSync(join(directory, 'none-'));
  const answers = async () => {
    const { servers } = await discoverServers({ directory: elsewhere, wait: 150, network });
    return servers.filter(({ address }) => address.endsWith(`:${port}`));
  };
  await expect.poll(answers).toHaveLength(1);

  await recordWritten();
  // The listed summary carries every field of `info` except `motd`.
  const { motd: _, ...summary } = info;
  await expect
    .poll(() => scan(network))
    .toEqual({
      servers: [{ ...summary, address: `127.0.0.1:${port}`, local: true, ping: expect.any(Number) }],
      warnings: [],
    });

  server.close();
  // Closing twice must be harmless; the clean-up closes it once more.
  server.close();
  // `includes` rather than `endsWith`, so that a leftover `.json.tmp` would fail the test too.
  expect(readdirSync(directory).filter((name) => name.includes('.json'))).toEqual([]);
  expect((await scan(network)).servers).toEqual([]);
});

test('a server that started before the network is found once there is one', async () => {
  // Only intervals are faked. The scan's own setTimeout must keep running, or `discoverServers`
  // would never finish waiting for replies.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  cleanUps.push(() => vi.useRealTimers());
  // Joining the multicast group throws, as it does on a machine without a network.
  const joinGroup = vi.spyOn(Socket.prototype, 'addMembership').mockImplementation(() => {
    throw new Error('No such device');
  });
  const network = await privateNetwork();
  const port = await serve(info);
  const server = advertiseServer({ port, info: () => info, directory, network });
  cleanUps.push(() => server.close());
  // The first attempt must have failed before the real method returns; otherwise the server could
  // join at once and the later attempt would go untested.
  await expect.poll(() => joinGroup.mock.calls.length).toBeGreaterThan(0);
  joinGroup.mockRestore();
  // Moves the faked intervals on by ten seconds, which must be enough for the server to try again.
  vi.advanceTimersByTime(10_000);
  const elsewhere = mkdtempSync(join(directory, 'none-'));
  const found = async () => (await discoverServers({ directory: elsewhere, wait: 150, network })).servers;
  await expect
    .poll(found)
    .toContainEqual(expect.objectContaining({ address: expect.stringMatching(`:${port}$`) }));
});

test.skipIf(process.platform === 'win32')('the servers of all users share the records folder', async () => {
  const shared = join(directory, 'shared');
  const server = advertiseServer({ port: 1, host: '127.0.0.1', info: () => info, directory: shared });
  cleanUps.push(() => server.close());
  // 0o1777 lets every user create records, while the sticky bit keeps users from deleting each
  // other's. The mask 0o7777 strips the file type from the mode.
  await expect.poll(() => existsSync(shared) && statSync(shared).mode & 0o7777).toBe(0o1777);
});

test('a loopback-only server ignores queries', async () => {
  const network = await privateNetwork();
  const port = await serve(info, { host: '127.0.0.1' });
  const server = advertiseServer({ port, host: '127.0.0.1', info: () => info, directory, network });
  cleanUps.push(() => server.close());
  await recordWritten();
  // Being listed through its record shows that the server is up, so its absence from the scan
  // without records below can't come from a slow start.
  await expect.poll(async () => (await scan(network)).servers).toHaveLength(1);
  const elsewhere = mkdtempSync(join(directory, 'none-'));
  const { servers } = await discoverServers({ directory: elsewhere, wait: 150, network });
  expect(servers.filter(({ address }) => address.endsWith(`:${port}`))).toEqual([]);
});

test('a broken, vanished or foreign record does not affect the others', async () => {
  // The machine's real address check replaces the lenient one, because the record with a foreign
  // host has to be refused by it.
  const network = await privateNetwork({ localAddress: MACHINE_NETWORK.localAddress });
  const at = Date.now();
  // All seven servers would answer a probe, so a port missing from the result was rejected because
  // of its record.
  const ports = await Promise.all(Array.from({ length: 7 }, () => serve(info)));
  const [good, any, future, large, linked, open, unfinished] = ports;
  writeRecord({ port: good, host: '127.0.0.1', at });
  writeRecord({ port: any, host: '::', at });
  // Dated a minute ahead, so it is not accepted as a current record.
  writeRecord({ port: future, host: '0.0.0.0', at: at + 60_000 });
  writeRecord({ port: large, host: '0.0.0.0', at, padding: 'x'.repeat(1024) });
  // The name lacks `.json`, so this record could be reached just through the link below, and links
  // must not be followed.
  const target = writeRecord({ port: linked, host: '0.0.0.0', at }, { name: 'target' });
  // Windows lets only administrators create links.
  if (process.platform !== 'win32') {
    symlinkSync(target, join(directory, `${randomUUID()}.json`));
    symlinkSync(join(directory, 'nowhere'), join(directory, `${randomUUID()}.json`));
  }
  writeRecord({ port: open, host: '93.184.215.14', at });
  writeRecord({ port: unfinished, host: '0.0.0.0', at }, { name: `${randomUUID()}.json.tmp` });
  // Cut off in the middle, as if the writer had been interrupted.
  writeRecord('{"port":');
  writeRecord({ port: 0, host: '0.0.0.0', at });
  writeRecord('null');
  // A folder with a record's name: reading it as a file fails.
  mkdirSync(join(directory, `${randomUUID()}.json`));

  const found = async () => {
    const { servers, warnings } = await scan(network);
    // Warnings are part of the compared list, so a bad record must not cause one either. Both
    // sides are sorted because the ports are random.
    return [...servers.map(({ address }) => address).sort(), ...warnings];
  };
  await expect.poll(found).toEqual([`127.0.0.1:${good}`, `127.0.0.1:${any}`].sort());
});

test('stale records are deleted and never crowd out the running servers', async () => {
  const network = await privateNetwork();
  const port = await serve(info);
  // Every record says it is 16 s old, but only those with odd `n` have a file time to match; the
  // even ones were written 5 s ago by file time. Both kinds must go. At 300 they also far exceed
  // the 64 candidates of a scan, so counting them would leave no place for the running server.
  for (let n = 0; n < 300; n++) {
    writeRecord({ port: 1, host: '0.0.0.0', at: Date.now() - 16_000 }, { age: n % 2 ? 16_000 : 5000 });
  }
  const running = writeRecord({ port, host: '0.0.0.0', at: Date.now() });
  await expect.poll(async () => (await scan(network)).servers).toHaveLength(1);
  await scan(network);
  expect(readdirSync(directory)).toHaveLength(1);
  expect(existsSync(running)).toBe(true);
});

test('a records folder that can not be listed is a warning, a missing one is not', async () => {
  const network = await privateNetwork();
  // A plain file in place of the folder makes listing fail with an error other than a missing
  // path.
  const file = writeRecord('', { name: 'file' });
  const unreadable = await discoverServers({ directory: file, wait: 20, network });
  expect(unreadable.warnings).toEqual(['Some local server records could not be read.']);
  const missing = await discoverServers({ directory: join(directory, 'missing'), wait: 20, network });
  expect(missing.warnings).toEqual([]);
});

test('only replies to this very scan that describe a server become candidates', async () => {
  // Each entry is one change to an otherwise valid reply and has its own server of the same name,
  // so the names in the result tell which replies were accepted. `question` carries the type of a
  // query, and `noPort` has its port as a string. `otherFamily` is expected to pass, since a scan
  // accepts each of the known reply types.
  const replies = {
    good: {},
    otherScan: { nonce: randomUUID() },
    crowded: { info: { ...info, players: 65 } },
    otherFamily: { type: 'quorvane.server.v1' },
    question: { type: 'zembrick.discover.v1' },
    noPort: { port: '27500' },
  };
  const ports = new Map<string, number>();
  for (const name of Object.keys(replies)) ports.set(name, await serve({ ...info, name }));

  const network = await privateNetwork();
  const responder = createSocket({ type: 'udp4', reuseAddr: true });
  cleanUps.push(() => responder.close());
  // A scan sends several queries, one per type and interface, but all with the same nonce. Exactly
  // one distinct value is therefore expected for each scan.
  const nonces = new Set<string>();
  responder.on('message', (datagram, sender) => {
    const { type, nonce } = JSON.parse(String(datagram));
    nonces.add(nonce);
    if (type !== 'zembrick.discover.v1') return;
    // Neither text that isn't JSON nor an oversized datagram may end the scan; the good reply
    // follows them.
    responder.send('no JSON', sender.port, sender.address);
    responder.send(`{"padding":"${'x'.repeat(9000)}"}`, sender.port, sender.address);
    for (const [name, changes] of Object.entries(replies)) {
      const reply = { type: 'zembrick.server.v1', nonce, port: ports.get(name), info, ...changes };
      responder.send(JSON.stringify(reply), sender.port, sender.address);
    }
  });
  await new Promise<void>((ready) => responder.bind(network.queryPort, ready));
  const outside = network.interfaces().filter(({ internal }) => !internal);
  // Mirrors the sender, which queries every outside interface, or the system's default one if
  // there is none.
  if (outside.length === 0) responder.addMembership(GROUP);
  for (const { address } of outside) responder.addMembership(GROUP, address);

  const found = async () => {
    nonces.clear();
    const { servers } = await scan(network);
    return [nonces.size, ...servers.map(({ name }) => name)];
  };
  await expect.poll(found).toEqual([1, 'good', 'otherFamily']);

  // The same replies from a non-local address are ignored.
  const strict = { ...network, localAddress: (address: unknown): address is string => address === 'nobody' };
  // Even the good reply is dropped here, because `add` checks the sender's address before it takes
  // a candidate.
  expect((await scan(strict)).servers).toEqual([]);
});

test('a server rate-limits replies to two per second per sender and ignores malformed queries', async () => {
  const network = await privateNetwork();
  const server = advertiseServer({ port: 27_555, info: () => info, directory, network });
  cleanUps.push(() => server.close());
  const nonce = randomUUID();
  function createAsker() {
    const socket = createSocket('udp4');
    cleanUps.push(() => socket.close());
    const replies: unknown[] = [];
    socket.on('message', (datagram) => replies.push(JSON.parse(String(datagram))));
    // Resolves when the datagram has been sent, not when it is answered; replies gather in
    // `replies`.
    const ask = (query: object) =>
      new Promise((sent) => socket.send(JSON.stringify(query), network.queryPort, '127.0.0.1', sent));
    return { replies, ask };
  }
  /** Resolves once the server has handled every earlier query. */
  async function isAnswering(): Promise<void> {
    const { replies, ask } = createAsker();
    // Each poll sends another query, so one that is lost before the server has bound its socket
    // does no harm.
    const answers = () => ask({ type: 'zembrick.discover.v1', nonce }).then(() => replies.length);
    await expect.poll(answers).toBeGreaterThan(0);
  }

  await isAnswering();
  // The server runs in this process, so it sees the frozen clock too: no time passes for its rate
  // limit, however slow the machine is.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now());
  cleanUps.push(() => clock.mockRestore());
  const { replies, ask } = createAsker();
  // Three malformed queries: a nonce with a UUID's length but not its form, an array that would
  // turn into the valid nonce if converted to a string, and a type that names an inherited
  // property of every plain object.
  await ask({ type: 'zembrick.discover.v1', nonce: 'A'.repeat(36) });
  await ask({ type: 'zembrick.discover.v1', nonce: [nonce] });
  await ask({ type: 'constructor', nonce });
  await ask({ type: 'quorvane.discover.v1', nonce });
  await ask({ type: 'zembrick.discover.v1', nonce });
  // Asks from a new socket, which must get an answer although the clock stands still.
  await isAnswering();
  // Just the `quorvane` query is answered; the valid one sent after it falls to the limit.
  expect(replies).toMatchObject([{ type: 'quorvane.server.v1', nonce, port: 27_555 }]);
});

// The first two rows and the interim one send a valid body, so only the status or the extra
// response can be the reason for refusal. The late response takes 400 ms against a timeout of 200
// ms.
test.each([
  ['an error', info, { status: 500 }],
  ['a redirect', info, { status: 302 }],
  ['a switch to another protocol', '', { status: 101, headers: { connection: 'upgrade', upgrade: 'x' } }],
  ['an interim response', info, { isProcessing: true }],
  ['too much', JSON.stringify({ ...info, padding: 'x'.repeat(9000) }), {}],
  ['no JSON', '<html>', {}],
  ['no server', { name: 'x' }, {}],
  ['a late response', info, { delay: 400 }],
])('%s from /info is not listed', async (_, body, options) => {
  const port = await serve(body, options);
  expect(await inspectServer('127.0.0.1', port, { timeout: 200 })).toBeUndefined();
});

test('an invalid host is not listed', async () => {
  // A host with a line break and port 0 can't be requested at all; the result must still be
  // undefined, not a rejection.
  expect(await inspectServer('no host\r\n', 80, { timeout: 200 })).toBeUndefined();
  expect(await inspectServer('127.0.0.1', 0, { timeout: 200 })).toBeUndefined();
});

test('windows share the running scan and the one that has just finished', async () => {
  let scans = 0;
  const discovery = new ServerDiscovery(async () => {
    scans++;
    // Keeps the scan running long enough for the second caller to join it.
    await pause(20);
    if (scans === 1) throw new Error('no sockets');
    return { servers: [], warnings: [String(scans)] };
  });
  const failed = await Promise.allSettled([discovery.scan(), discovery.scan()]);
  // Both callers get the failure of the one shared scan. It is not kept: the next call starts scan
  // number 2.
  expect(failed.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  const [first, second] = await Promise.all([discovery.scan(), discovery.scan()]);
  // `toBe` compares identity: both callers, and the one just after the scan, receive the same
  // object, which leaves the count at 2.
  expect(first).toBe(second);
  expect(await discovery.scan()).toBe(first);
  expect(scans).toBe(2);
});
