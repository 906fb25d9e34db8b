import { expect, test } from 'vitest';
import { localAddress } from './discoveryProtocol.ts';
import { MASTER_SERVER_URL } from './masterServerUrl.ts';
import { isPlaceholderMaster, mergeServerLists, normalizeListing, validMasterUrl } from './serverList.ts';
import { publicServer } from './serverSummary.ts';

const row = { name: 'Harbour', mode: 'war', map: 'city', players: 3, maxPlayers: 16, address: 'a:1' };

test('a summary is truncated, sanitised and never official', () => {
  const summary = publicServer({
    ...row,
    name: `\u0007\u202e ${'n'.repeat(60)}`,
    modeLabel: '',
    motd: 'secret',
    password: 1,
    official: true,
    banner: 'HTTPS://example.com/a.png',
    description: 'No rockets.\r\nNo walls.',
  });
  expect(summary).toEqual({
    name: ` ${'n'.repeat(47)}`,
    mode: 'war',
    modeLabel: 'war',
    map: 'city',
    mapLabel: 'city',
    players: 3,
    maxPlayers: 16,
    password: false,
    version: '',
    owner: '',
    description: 'No rockets. No walls.',
    banner: 'HTTPS://example.com/a.png',
    official: false,
  });
  expect(publicServer({ ...row, banner: 'javascript:alert(1)' })?.banner).toBe('');
});

test.each([
  [null],
  [{ ...row, name: 5 }],
  [{ ...row, players: 65 }],
  [{ ...row, players: '3' }],
  [{ ...row, players: 1.5 }],
  [{ ...row, maxPlayers: 0 }],
])('%j is not a valid server description', (info) => {
  expect(publicServer(info)).toBeUndefined();
});

test.each([
  [{ ...row, players: 65 }],
  [{ ...row, players: null }],
  [{ ...row, maxPlayers: 0 }],
  [{ ...row, name: ' \u0000 ' }],
  [{ ...row, address: undefined }],
])('%j is not a valid listing', (raw) => {
  expect(normalizeListing(raw)).toBeUndefined();
});

test('a row takes numbers written as text and rounds its ping', () => {
  expect(normalizeListing({ ...row, players: '5', ping: 12.6, name: ' A\u202e\n ' })).toMatchObject({
    name: 'A',
    players: 5,
    ping: 13,
    source: 'lan',
  });
  expect(normalizeListing({ ...row, ping: -1 })?.ping).toBeUndefined();
});

test('the lists merge to one row per address, and only the master list makes it official', () => {
  const merged = mergeServerLists(
    [
      { ...row, name: 'Measured', official: true },
      { ...row, address: 'b:1', official: true },
      { ...row, address: 'b:1', name: 'Again' },
    ],
    [{ ...row, official: true, ping: 40 }, { ...row, name: 'Later' }, { ...row, address: 'c:1' }, 'no row'],
  );
  expect(
    merged.map(({ address, name, source, official, ping }) => [address, name, source, official, ping]),
  ).toEqual([
    ['a:1', 'Measured', 'both', true, 40],
    ['c:1', 'Harbour', 'internet', false, undefined],
    ['b:1', 'Again', 'lan', false, undefined],
  ]);
  expect(mergeServerLists()).toEqual([]);
});

test('master addresses: https anywhere, http on this computer alone', () => {
  expect(['https://a.example', 'http://localhost:8080', 'http://127.0.0.1'].every(validMasterUrl)).toBe(true);
  expect(['http://a.example', 'https://u:p@a.example', 'x', undefined].some(validMasterUrl)).toBe(false);
  expect(isPlaceholderMaster('')).toBe(true);
  expect(isPlaceholderMaster('https://list.example')).toBe(false);
  expect(validMasterUrl(MASTER_SERVER_URL)).toBe(true);
});

test('local addresses are those of this computer and of private networks', () => {
  const local = ['127.0.0.1', '10.1.2.3', '192.168.0.9', '169.254.1.1', '172.16.0.1', '172.31.255.255'];
  const others = [
    '172.15.0.1',
    '172.32.0.1',
    '93.184.215.14',
    '10.example.com',
    '127.0.0.1.example',
    '::1',
    '10.1.2.256',
    10,
  ];
  expect(local.filter(localAddress)).toEqual(local);
  expect(others.filter(localAddress)).toEqual([]);
});
