import { request } from 'node:http';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type ContentServer, SECRET_COOKIE, serveContent } from './contentServer.ts';
import { PAYLOAD_PATH } from './payloadStore.ts';
import type { ContentRequest } from './platform.ts';
import { fromBrowserUrl, toBrowserUrl } from './privateAddress.ts';

let server: ContentServer;
const asked: ContentRequest[] = [];

beforeEach(async () => {
  asked.length = 0;
  server = await serveContent(['zembrick', 'quorvane'], async (content) => {
    asked.push(content);
    return new Response('page', {
      headers: { 'Content-Type': 'text/html', 'Content-Security-Policy': "default-src 'self'" },
    });
  });
});
afterEach(() => server.close());

interface HttpResult {
  readonly status: number | undefined;
  readonly policy: string | string[] | undefined;
}

const ask = (path: string, host: string, cookie: string, method = 'GET'): Promise<HttpResult> =>
  new Promise((done, failed) => {
    const headers = { host, cookie };
    request({ host: '127.0.0.1', port: server.port, path, method, headers }, (incoming) => {
      incoming.resume();
      done({ status: incoming.statusCode, policy: incoming.headers['content-security-policy'] });
    })
      .on('error', failed)
      .end();
  });

test('serves the private origins only with the secret cookie', async () => {
  const host = 'game.zembrick.localhost';
  const secret = `a=b; ${SECRET_COOKIE}=${server.secret}`;
  const { status, policy } = await ask('/js/%2e%2e/x?y', host, secret, 'POST');
  expect(status).toBe(200);
  expect(asked).toEqual([{ url: 'zembrick://game/js/%2e%2e/x?y', method: 'POST' }]);
  // A second policy, in addition to the content's, blocks popups.
  expect(policy).toMatch(/^default-src 'self', sandbox (?!.*allow-popups)/);

  for (const [path, wrongHost, cookie] of [
    ['/', host, ''],
    ['/', host, `${SECRET_COOKIE}=${'0'.repeat(64)}`],
    ['/', host, `x${SECRET_COOKIE}=${server.secret}`],
    ['/', `127.0.0.1:${server.port}`, secret],
    ['/', 'evil.example', secret],
    ['http://game.zembrick.localhost/', host, secret],
  ] as const) {
    expect((await ask(path, wrongHost, cookie)).status).toBe(404);
  }
  expect(asked).toHaveLength(1);
});

test('a payload is served once, and only with the secret cookie', async () => {
  const [host, secret] = ['game.zembrick.localhost', `${SECRET_COOKIE}=${server.secret}`];
  const address = server.payloads.put(Buffer.from('1'));
  expect((await ask(address, host, '')).status).toBe(404);
  expect((await ask(PAYLOAD_PATH, host, '', 'POST')).status).toBe(404);
  expect((await ask(address, host, secret)).status).toBe(200);
  expect((await ask(address, host, secret)).status).toBe(404);
});

test('only private URLs are mapped to and from browser URLs', () => {
  const schemes = ['zembrick'];
  const url = 'zembrick://game/index.html?a=b#c';
  expect(toBrowserUrl(url)).toBe('http://game.zembrick.localhost/index.html?a=b#c');
  expect(fromBrowserUrl(toBrowserUrl(url), schemes)).toBe(url);
  for (const other of [
    'https://game.zembrick.localhost/',
    'http://game.zembrick.localhost:8080/',
    'http://me@game.zembrick.localhost/',
    'http://game.quorvane.localhost/',
    'http://game.zembrick.localhost.evil.example/',
    'about:blank',
    'nonsense',
  ]) {
    expect(fromBrowserUrl(other, schemes)).toBe(other);
  }
});
