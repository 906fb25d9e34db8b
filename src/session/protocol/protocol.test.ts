import { expect, test } from 'vitest';
import { decode, encode } from './codec.ts';
import { contentFingerprint } from './fingerprint.ts';
import { serverUrl } from './serverUrl.ts';

test('numbers are rounded on the wire, except in controller memory, and infinities survive', () => {
  const third = 1 / 3;
  const sent = {
    t: 'test',
    rounded: [0.1 + 0.2, 1 / 16, -1 / 16, 7, Number.NaN, undefined, Infinity, -Infinity],
    absent: undefined,
    movement: { controllerState: { timers: [{ third }], never: Infinity }, third },
  };
  expect(decode(encode(sent))).toStrictEqual({
    t: 'test',
    rounded: [0.3, 0.063, -0.062, 7, null, null, Infinity, -Infinity],
    movement: { controllerState: { timers: [{ third }], never: Infinity }, third: 0.333 },
  });
});

test.each(['[]', '7', 'null', '{}', '{"t":1}', '{"t":"∞Inf"}'])('%s is no message', (text) => {
  expect(() => decode(text)).toThrow('Malformed message');
});

test('a message can be too large', () => {
  expect(() => decode('{"t":"pong"}', 11)).toThrow('Message too large');
});

test.each([
  [' GameHost ', 'ws://gamehost:27500/'],
  ['192.168.1.20:28000', 'ws://192.168.1.20:28000/'],
  ['::1', 'ws://[::1]:27500/'],
  ['[::1]:28000', 'ws://[::1]:28000/'],
  ['HTTPS://example.com/play', 'wss://example.com/play'],
  ['WS://example.com:80', 'ws://example.com/'],
])('the address %j is %s', (address, url) => {
  expect(serverUrl(address)).toBe(url);
});

test('an address is checked, and can be secure', () => {
  expect(serverUrl('gamehost', true)).toBe('wss://gamehost:27500/');
  expect(() => serverUrl('  ')).toThrow('Enter a server address');
  for (const address of ['me@host', 'two words', 'host/path', 'host?', 'host:99999', 'host:', 'http://[']) {
    expect(() => serverUrl(address)).toThrow("That doesn't look like a server address");
  }
});

test('the fingerprint follows the content, and neither key order nor line ends', () => {
  expect(contentFingerprint({})).toBe('definitions-1ivxk2y-1w3rsqe');
  expect(contentFingerprint({ build: { sha256: 'abc' } })).toMatch(/^abc-/);
  const shared = { a: 1, b: 2 };
  const of = (table: unknown) => contentFingerprint({ table });
  expect(of([shared, shared])).toBe(of([{ b: 2, a: 1 }, shared]));
  expect(of(new Function('a();\r\nb();'))).toBe(of(new Function('a();\nb();')));
  expect(new Set([1, '1', 2, [1], () => 1, () => 2].map(of)).size).toBe(6);
  // What one program calculates as 0.3, another may as 0.30000000000000004.
  expect(of([1e-17, -1e-17, 1 - 2 ** -53, 0.1 + 0.2])).toBe(of([0, -0, 1, 0.3]));
  expect(new Set([0, 1e-6, 0.3, 0.300001, 1e300, 1e301, Infinity, NaN].map(of)).size).toBe(8);
  expect(of('file:///home/ann/logo.png')).toBe(of('http://127.0.0.1:8080/logo.png'));
  const installedAs = (folder: string, sha256 = 'x') => of({ id: 'guns', folder, sha256 });
  expect(installedAs('guns (1)')).toBe(installedAs('guns'));
  expect(installedAs('guns', 'y')).not.toBe(installedAs('guns'));
  expect(of({ folder: 'a' })).not.toBe(of({ folder: 'b' }));
  expect(() => of(Object.assign(shared, { shared }))).toThrow('Cyclic content definition');
});
