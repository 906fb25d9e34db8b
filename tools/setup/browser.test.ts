/*
 * Fills a temporary folder with fake browser executables and checks that the search reports each
 * program once, under one name, although links and a doubled search path make it reachable in
 * several ways.
 */
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { findBrowsers } from './browser.mjs';

test.skipIf(process.platform === 'win32')('a browser with several names is found once', () => {
  const folder = mkdtempSync(join(tmpdir(), 'browsers-'));
  onTestFinished(() => {
    vi.unstubAllEnvs();
    rmSync(folder, { recursive: true });
  });
  const bin = join(folder, 'usr/bin');
  mkdirSync(bin, { recursive: true });
  // Makes `bin` an alias of `usr/bin`, so that the two folders in the stubbed PATH hold the very
  // same files.
  symlinkSync('usr/bin', join(folder, 'bin'));
  for (const name of ['google-chrome-stable', 'microsoft-edge']) {
    writeFileSync(join(bin, name), '#!/bin/sh', { mode: 0o755 });
  }
  symlinkSync('google-chrome-stable', join(bin, 'google-chrome'));
  vi.stubEnv('ZEMBRICK_BROWSER', '');
  vi.stubEnv('PATH', `${bin}:${join(folder, 'bin')}`);
  const found = findBrowsers().filter((path: string) => path.startsWith(folder));
  expect(found).toEqual([join(bin, 'google-chrome'), join(bin, 'microsoft-edge')]);
});
