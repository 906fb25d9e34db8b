import { createHash, generateKeyPairSync, sign } from 'node:crypto';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { temporaryFolder } from '#testing/temporaryFolder.ts';
import type { UpdateFeed } from '../release.ts';
import { downloadInstaller, findUpdate, type Installer } from './updateFeed.ts';

const [maker, stranger] = [generateKeyPairSync('ed25519'), generateKeyPairSync('ed25519')];
const CONTENT = 'the installer';
const INSTALLER: Installer = {
  file: 'setup.sh',
  size: CONTENT.length,
  sha256: createHash('sha256').update(CONTENT).digest('hex'),
};
const { signal } = new AbortController();

let respond: (response: ServerResponse) => void;
const server = createServer((_, response) => respond(response));
let feed: UpdateFeed;

beforeAll(async () => {
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  const publicKey = maker.publicKey.export({ type: 'spki', format: 'pem' }).toString();
  feed = { provider: 'generic', url, useMultipleRangeRequest: false, publicKey };
});
afterAll(() => {
  server.closeAllConnections();
  server.close();
});

function publish(version: string, { privateKey } = maker): void {
  const release = JSON.stringify({ version, installers: { 'linux-x64': INSTALLER } });
  const signature = sign(null, Buffer.from(release), privateKey).toString('base64');
  respond = (response) => response.end(JSON.stringify({ release, signature }));
}

test.each([
  ['0.1.9', 'linux-x64', true],
  ['0.1.10', 'linux-x64', true],
  ['1.0.0', 'linux-x64', true],
  ['0.1.8', 'linux-x64', false],
  ['0.1.7', 'linux-x64', false],
  ['0.0.9', 'linux-x64', false],
  ['0.1.9', 'win32-x64', false],
])('offers %s for %s to version 0.1.8: %s', async (version, system, isOffered) => {
  publish(version);
  const expected = isOffered ? { ...INSTALLER, version } : undefined;
  expect(await findUpdate(feed, system, '0.1.8', signal)).toEqual(expected);
});

test('believes only a feed that its maker has signed and nobody can replace on the way', async () => {
  const find = (url = feed.url) => findUpdate({ ...feed, url }, 'linux-x64', '0.1.8', signal);
  publish('0.2.0', stranger);
  await expect(find()).rejects.toThrow('signature');
  await expect(find('http://example.com/')).rejects.toThrow('https');
  respond = (response) => response.writeHead(302, { location: 'http://example.com/' }).end();
  await expect(find()).rejects.toThrow();
});

const endless = (response: ServerResponse): void => {
  const more = () => void (response.destroyed || response.write(CONTENT, () => setImmediate(more)));
  more();
};

test.each<[string, (response: ServerResponse) => void]>([
  ['changed', (response) => response.end('the Installer')],
  ['cut', (response) => response.end('the inst')],
  [
    'interrupted',
    (response) => response.writeHead(200, { 'content-length': 13 }).write('the', () => response.destroy()),
  ],
  ['endless', endless],
  ['missing', (response) => response.writeHead(404).end(CONTENT)],
])('refuses an installer that arrives %s', async (_, answer) => {
  respond = answer;
  const path = join(temporaryFolder(), 'setup.sh');
  await expect(downloadInstaller(feed, INSTALLER, path, signal, () => {})).rejects.toThrow();
});

test('downloads the signed installer', async () => {
  respond = (response) => response.end(CONTENT);
  const path = join(temporaryFolder(), 'setup.sh');
  const progress: number[] = [];
  await downloadInstaller(feed, INSTALLER, path, signal, (percent) => progress.push(percent));
  expect([readFileSync(path, 'utf8'), progress]).toEqual([CONTENT, [100]]);
});
