// Runs the game's updater with an installer of a few lines.
import { generateKeyPairSync } from 'node:crypto';
import { once } from 'node:events';
import { createReadStream, existsSync, mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { feedUpdater } from '#desktop/platform/feedUpdater.ts';
import { temporaryFolder } from '#testing/temporaryFolder.ts';
import { publicKeyOf, writeFeed } from './feed.ts';
import { LINUX_SYSTEM } from './linux.ts';

const privateKey = generateKeyPairSync('ed25519')
  .privateKey.export({ type: 'pkcs8', format: 'pem' })
  .toString();

/** `root` is the folder of the installation, and `start` starts the installed version 1.0.0. */
async function installation() {
  const folder = temporaryFolder();
  const [served, root] = ['feed', 'zembrick'].map((name) => join(folder, name)) as [string, string];
  for (const path of [served, root]) mkdirSync(path);
  const server = createServer((request, response) => {
    createReadStream(join(served, request.url ?? ''))
      .on('error', () => response.writeHead(404).end())
      .pipe(response);
  }).listen(0, '127.0.0.1');
  onTestFinished(() => void server.close());
  await once(server, 'listening');
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  return {
    root,
    /** Returns the path of the installer on the server. */
    publish(version: string, script: string): string {
      const file = `${version}.sh`;
      writeFileSync(join(served, file), script);
      writeFeed(served, version, { [LINUX_SYSTEM]: file }, privateKey);
      return join(served, file);
    },
    start() {
      const ended = new AbortController();
      const updater = feedUpdater({
        feed: {
          provider: 'generic',
          url,
          useMultipleRangeRequest: false,
          publicKey: publicKeyOf(privateKey),
        },
        version: '1.0.0',
        application: join(root, '1.0.0-aaaaaa'),
        program: { quit: () => ended.abort(), ended: ended.signal },
      });
      return { updater, close: () => ended.abort() };
    },
  };
}

const UNPACK = 'mkdir "$ZEMBRICK_UNPACK_TO"';
const onLinux = test.runIf(process.platform === 'linux');

onLinux('an update that was not installed is downloaded only once', async () => {
  const { root, publish, start } = await installation();
  const kept = () => readdirSync(join(root, 'downloaded'));
  const served = publish('1.0.1', UNPACK);
  const first = start();
  await first.updater.check();
  await first.updater.download();
  first.close();
  rmSync(served);

  const { updater } = start();
  await updater.check();
  await updater.download();
  writeFileSync(join(root, 'downloaded/1.0.1.sh'), UNPACK.replace('mkdir', 'touch'));
  await expect(updater.download()).rejects.toThrow('404');
  publish('1.0.1', UNPACK);
  await updater.download();
  expect(kept()).toEqual(['1.0.1.sh']);

  publish('1.0.2', UNPACK);
  await updater.check();
  expect(kept()).toEqual([]);
});

onLinux('closing the game while it unpacks an update stops that and removes the folder', async () => {
  const { root, publish, start } = await installation();
  // The files are written by a program that the script runs.
  publish(
    '1.0.1',
    `${UNPACK}; (i=0; while :; do i=$((i+1)); : >"$ZEMBRICK_UNPACK_TO/$i" || exit; done); exit`,
  );
  const { updater, close } = start();
  await updater.check();
  const updates = () => readdirSync(root).filter((name) => name.startsWith('update-'));
  const failure = expect(updater.download()).rejects.toThrow();
  await expect.poll(() => updates().some((name) => existsSync(join(root, name, 'program/9')))).toBe(true);
  close();
  await failure;
  expect(updates()).toEqual([]);
});

onLinux('if the new version cannot start, the old one does', async () => {
  const { root, publish, start } = await installation();
  mkdirSync(join(root, '1.0.0-aaaaaa'));
  writeFileSync(join(root, '1.0.0-aaaaaa/node'), '#!/bin/sh\n: >started', { mode: 0o755 });
  publish('1.0.1', UNPACK);
  const { updater } = start();
  await updater.check();
  await updater.download();
  updater.install();
  await expect.poll(() => existsSync(join(root, 'started'))).toBe(true);
});
