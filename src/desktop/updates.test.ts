/*
 * Checks DesktopUpdates, the state machine between the menu and the platform's updater, with a
 * scripted client in place of a real one. A test sets what a check or download reports, then
 * compares the returned snapshots, the emitted changes and the calls that reached the client.
 * Revisions matter throughout: they rise by one per change, so they also show when a request
 * changed nothing.
 */
import { expect, test } from 'vitest';
import type { UpdateState } from '#client/menu/desktop/desktopBridge.ts';
import type { UpdateClient, UpdateReport } from './platform/platform.ts';
import { DesktopUpdates } from './updates.ts';

/**
 * Builds an updater whose `check` and `download` replay the given reports in order, or reject with
 * the given error. Without an outcome they succeed silently. `calls` records a request even if it
 * then fails.
 */
function clientWith(outcomes: Partial<Record<'check' | 'download', UpdateReport[] | Error>>) {
  let report: (update: UpdateReport) => void = () => {};
  const calls: string[] = [];
  const stub = (name: 'check' | 'download') => async () => {
    calls.push(name);
    const outcome = outcomes[name] ?? [];
    if (outcome instanceof Error) throw outcome;
    // The reports go out before the promise resolves, so the state is final once the caller's
    // await returns.
    outcome.forEach((update) => void report(update));
  };
  const client: UpdateClient = {
    listen(listener) {
      report = listener;
    },
    check: stub('check'),
    download: stub('download'),
    install: () => void calls.push('install'),
  };
  return { client, calls };
}

test('goes from a check to the new version, one requested step at a time', async () => {
  const { client, calls } = clientWith({
    check: [{ kind: 'checking' }, { kind: 'available', version: '0.2.0' }],
    download: [
      { kind: 'progress', percent: 42.7 },
      { kind: 'downloaded', version: '0.2.0' },
    ],
  });
  const updates = new DesktopUpdates({ development: false, configured: true, updater: client });
  const changes: UpdateState[] = [];
  updates.on('change', (state) => changes.push(state));

  // Nothing has been found yet, so neither this download nor the install after it reaches the
  // client. The same holds below for a second check and an early install, which leaves three calls
  // in `calls`.
  expect((await updates.download()).state).toBe('idle');
  updates.install();
  expect(await updates.check()).toMatchObject({ state: 'available', message: 'Version 0.2.0 is available.' });
  await updates.check();
  updates.install();
  expect((await updates.download()).version).toBe('0.2.0');
  updates.install();
  expect(calls).toEqual(['check', 'download', 'install']);
  // Checking and downloading appear twice: once when the request sets the state and once for the
  // client's own report.
  expect(changes.map(({ revision, state }) => `${revision} ${state}`)).toEqual([
    '1 checking',
    '2 checking',
    '3 available',
    '4 downloading',
    '5 downloading',
    '6 ready',
    '7 installing',
  ]);
  // Index 4 holds revision 5. The message cuts 42.7 down to 42, where rounding would give 43,
  // while `percent` keeps the exact value.
  expect(changes[4]).toEqual({
    revision: 5,
    state: 'downloading',
    message: 'Downloading update: 42%',
    percent: 42.7,
    enabled: true,
  });
});

test('a failed request can be repeated', async () => {
  const { client } = clientWith({ check: new Error('offline') });
  const updates = new DesktopUpdates({ development: false, configured: true, updater: client });
  const message = 'Could not check for updates. Check your connection and try again.';
  // Each attempt takes two revisions, one for checking and one for the error, so the repeated
  // check ends at 4.
  expect(await updates.check()).toMatchObject({ revision: 2, state: 'error', message });
  expect(await updates.check()).toMatchObject({ revision: 4, state: 'error' });
});

// None of the rows has an updater. Development wins over `configured`, and `configured` without an
// updater still counts as unconfigured.
test.each([
  ['development', { development: true, configured: true }],
  ['unconfigured', { development: false, configured: false }],
  ['unconfigured', { development: false, configured: true }],
] as const)('stays %s where it can update nothing', async (state, settings) => {
  const updates = new DesktopUpdates(settings);
  for (const snapshot of [await updates.check(), await updates.download()]) {
    expect(snapshot).toMatchObject({ revision: 0, state, enabled: false });
  }
});
