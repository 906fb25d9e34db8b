/*
 * Checks the rules for Windows, macOS and Linux on whatever system runs the tests, since the
 * functions get the platform, environment and version as arguments. Nothing here looks at the disk
 * or at installed browsers.
 */
import { expect, test } from 'vitest';
import { browserCandidates, forwardsSignals, nodeVersionProblem, sharedNodeProblem } from './platforms.mjs';

/**
 * Has no `ProgramFiles(x86)`, as on a system without that folder; the candidates must simply leave
 * it out.
 */
const WINDOWS = { ProgramFiles: 'C:\\Program Files', LOCALAPPDATA: 'C:\\Users\\Ada L\\AppData\\Local' };
/**
 * The snap folder stands first here, yet its browsers are expected after those in `/usr/bin`.
 */
const UNIX = { PATH: '/snap/bin:/usr/bin' };

test.each([
  ['win32', WINDOWS, ['C:\\Program Files\\Microsoft\\Edge\\Application\\msedge.exe']],
  ['win32', WINDOWS, ['C:\\Users\\Ada L\\AppData\\Local\\Google\\Chrome\\Application\\chrome.exe']],
  ['darwin', UNIX, ['/home/ada/Applications/Google Chrome.app/Contents/MacOS/Google Chrome']],
  ['linux', UNIX, ['/home/ada/.local/share/flatpak/exports/bin/org.chromium.Chromium']],
  ['linux', {}, ['/snap/bin/chromium', '/var/lib/flatpak/exports/bin/com.google.Chrome']],
  ['linux', UNIX, ['/usr/bin/google-chrome', '/snap/bin/chromium']],
  ['linux', UNIX, ['/usr/bin/microsoft-edge-stable', '/usr/bin/brave']],
])('on %s with %j, the first of %j is chosen', (platform, env, installed) => {
  const candidates: string[] = browserCandidates(platform, env, '/home/ada');
  // Filtering keeps the order of the candidates, so this checks the ranking as well as the
  // presence: `/snap/bin/chromium` before `/usr/bin/google-chrome` would fail.
  expect(candidates.filter((path) => installed.includes(path))).toEqual(installed);
});

test('signals are not forwarded on Windows, where that would kill the shell', () => {
  expect(['linux', 'darwin', 'win32'].filter(forwardsSignals)).toEqual(['linux', 'darwin']);
});

test.each([
  ['18.20.4', false],
  ['20.18.3', false],
  ['20.19.0', true],
  ['21.7.3', false],
  ['22.11.0', false],
  ['22.12.0', true],
  ['24.0.0', true],
])('Node %s is supported: %s', (version, supported) => {
  // A refusal must name the version that was found.
  expect(nodeVersionProblem(version)).toEqual(supported ? undefined : expect.stringContaining(version));
});

test.each([
  ['from nodejs.org', { node_shared: false, node_shared_libuv: false }, undefined],
  ['in libnode.so', { node_shared: true, node_shared_libuv: false }, expect.stringContaining('nodejs.org')],
  ['with a shared libuv', { node_shared: false, node_shared_libuv: true }, expect.any(String)],
])('a Node %s can be packed, or the message says what to do', (_, variables, problem) => {
  expect(sharedNodeProblem(variables)).toEqual(problem);
});
