/*
 * Runs `serverBanner` against a real HTTP server on loopback that records the requested paths, so
 * the test checks both the results and which requests were sent at all.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';
import { serverBanner } from './serverBanner.ts';

test('downloads only small raster images, and plain http only from the listed host', async () => {
  const asked: (string | undefined)[] = [];
  const server = createServer(({ url }, response) => {
    asked.push(url);
    if (url === '/moved') response.writeHead(302, { location: '/target' });
    else response.writeHead(200, { 'content-type': url === '/svg' ? 'image/svg+xml' : 'image/png; x=1' });
    response.end(url === '/huge' ? Buffer.alloc(2 * 1024 * 1024) : 'abc');
  });
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready));
  onTestFinished(() => void server.close().closeAllConnections());
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  // Only host names are compared, so this port need not be the one the test server got.
  const own = '127.0.0.1:27500';

  expect(await serverBanner(`${origin}/ok`, own)).toBe('data:image/png;base64,YWJj');
  const refused = [
    [`${origin}/other`, '203.0.113.5:27500'],
    [`${origin}/other`, ''],
    [`${origin}/moved`, own],
    [`${origin}/svg`, own],
    [`${origin}/huge`, own],
    ['file:///etc/hostname', own],
    [null, own],
  ];
  for (const [banner, address] of refused) expect(await serverBanner(banner, address), `${banner}`).toBe('');
  // `/other` is missing because it is refused before any request, and `/target` because the
  // redirect is not followed.
  expect(asked).toEqual(['/ok', '/moved', '/svg', '/huge']);
});
