import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, expect, test, vi } from 'vitest';
import { runAll } from '#core/disposal.ts';
import { internetServers } from './internetServers.ts';

const cleanUps: (() => void)[] = [];
afterEach(() => runAll(cleanUps.splice(0)));

async function listen(handler: RequestListener): Promise<string> {
  const server = createServer(handler);
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready));
  cleanUps.push(() => {
    server.closeAllConnections();
    server.close();
  });
  return `127.0.0.1:${(server.address() as AddressInfo).port}`;
}

const unavailable = (reason: string) => ({
  servers: [],
  warnings: [`Internet server list unavailable (${reason}).`],
});

test('a responding server shows live data, an unresponsive one its list entry', async () => {
  const live = await listen((request, response) => {
    const info = { name: 'Harbour', mode: 'war', map: 'city', players: 7, maxPlayers: 16, official: true };
    response.end(request.url === '/info' ? JSON.stringify(info) : '');
  });
  const silent = await listen((_, response) => response.writeHead(404).end());
  const listed = { name: 'Old name', players: 2, maxPlayers: 16, motd: 'Hi', local: true };
  const asked: (string | undefined)[] = [];
  const master = await listen((request, response) => {
    asked.push(request.url, request.headers.accept);
    const servers = [
      { ...listed, address: live, official: false },
      { ...listed, address: silent, official: true, ping: 4, nested: [[]] },
      { ...listed, address: '127.0.0.1' },
      { ...listed, address: '127.0.0.1:65536' },
      { ...listed, address: 'user@host:80' },
      { ...listed, address: 5 },
      null,
    ];
    response.end(JSON.stringify({ servers }));
  });

  const { servers, warnings } = await internetServers(`http://${master}/some/path?query=1`);
  expect(asked).toEqual(['/servers', 'application/json']);
  expect(warnings).toEqual([]);
  expect(servers.toSorted((a, b) => Number(a.official) - Number(b.official))).toMatchObject([
    { address: live, name: 'Harbour', players: 7, motd: 'Hi', official: false, local: false },
    { address: silent, name: 'Old name', players: 2, official: true, local: false, ping: undefined },
  ]);
  expect(servers.find(({ address }) => address === live)?.ping).toBeGreaterThanOrEqual(0);
  expect(JSON.stringify(servers)).not.toContain('nested');
});

test.each([
  '',
  'no address',
  'http://example.com',
  'https://user@example.com',
  'https://:word@example.com',
  'file:///etc/passwd',
  'http://127.0.0.1.example.com',
])('"%s" is not a valid master list URL', async (url) => {
  const warnings = ['Internet server list URL must be https.'];
  expect(await internetServers(url)).toEqual({ servers: [], warnings });
});

test('a redirect is refused, wherever it leads', async () => {
  let visits = 0;
  const elsewhere = await listen((_, response) => {
    visits++;
    response.end('{"servers":[]}');
  });
  const master = await listen((_, response) =>
    response.writeHead(302, { Location: `http://${elsewhere}/servers` }).end(),
  );
  expect(await internetServers(`http://${master}`)).toEqual(unavailable('HTTP 302'));
  expect(visits).toBe(0);
});

test('an endless list is given up at the size limit', async () => {
  let sent = 0;
  let ended = false;
  const master = await listen((_, response) => {
    const chunk = ' '.repeat(65_536);
    const write = () => {
      if (ended) return;
      sent += chunk.length;
      response.write(chunk, () => setImmediate(write));
    };
    response.on('close', () => {
      ended = true;
    });
    write();
  });
  expect(await internetServers(`http://${master}`)).toEqual(unavailable('list too large'));
  await expect.poll(() => ended).toBe(true);
  expect(sent).toBeLessThan(32 * 2 ** 20);
});

test('a list of the largest size is read whole, and 500 of its entries are used', async () => {
  const entries = Array.from({ length: 600 }, () => ({ address: '127.0.0.1:0' }));
  const text = JSON.stringify({ servers: entries });
  const master = await listen((_, response) => response.end(text.padEnd(512 * 1024)));
  expect((await internetServers(`http://${master}`)).servers).toHaveLength(500);
});

test('slow servers keep the others waiting for a limited time', async () => {
  const start = performance.now();
  const clock = vi.spyOn(performance, 'now').mockReturnValue(start);
  cleanUps.push(() => clock.mockRestore());
  let visits = 0;
  const slow = await listen((_, response) => {
    visits++;
    clock.mockReturnValue(start + 5000);
    response.writeHead(404).end();
  });
  const servers = Array.from({ length: 100 }, () => ({ address: slow }));
  const master = await listen((_, response) => response.end(JSON.stringify({ servers })));
  expect((await internetServers(`http://${master}`)).servers).toHaveLength(100);
  // Those that were asked at once.
  expect(visits).toBeLessThanOrEqual(16);
});

test('a slow, failing or malformed list is one warning', async () => {
  const slow = await listen((_, response) => void response.write('{'));
  expect(await internetServers(`http://${slow}`, { timeout: 100 })).toEqual(unavailable('timed out'));
  const failing = await listen((_, response) => response.writeHead(503).end());
  expect(await internetServers(`http://${failing}`)).toEqual(unavailable('HTTP 503'));
  const malformed = await listen((_, response) => response.end('<html>'));
  expect((await internetServers(`http://${malformed}`)).warnings[0]).toMatch(/^Internet .* \(.*JSON.*\)\.$/);
  const foreign = await listen((_, response) => response.end('null'));
  expect(await internetServers(`http://${foreign}`)).toEqual({ servers: [], warnings: [] });
});
