/*
 * Runs startShell from start-up to quit against a FakePlatform, so windows, dialogs, launches and
 * quits are recorded instead of reaching a real desktop. Each test calls start(), then drives a
 * window through its shortcuts, requests and events and checks what the platform recorded. The
 * platform and a temporary folder are created anew for each test, while a second start() within a
 * test reuses both, which is how restarts are simulated. Many actions finish in promises that no
 * caller receives, so tests poll with vi.waitFor before checking those.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { cp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { serializeDocument } from '#content/documents/documentText.ts';
import { newMap } from '#content/documents/newDocument.ts';
import { APP_VERSION } from '#core/buildVersion.ts';
import { FakePlatform, type FakeWindow } from '#testing/fakePlatform.ts';
import type { UpdateReport } from './platform/platform.ts';
import { type ShellSettings, startShell } from './shell.ts';

// With `spy: true` the module keeps its real behaviour, so files are really copied unless a test
// overrides `cp`, as the failed profile migration does for one call.
vi.mock('node:fs/promises', { spy: true });

let folder: string;
let platform: FakePlatform;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'zembrick-shell-'));
  platform = new FakePlatform();
  platform.appData = folder;
});
afterEach(() => {
  vi.restoreAllMocks();
  // One test installs fake timers; left in place they would stall the timers of the tests after
  // it.
  vi.useRealTimers();
  rmSync(folder, { recursive: true });
});

/**
 * Starts the shell as an unpackaged game unless `settings` overrides a field. The two environment
 * variables keep the profile inside the temporary folder; passing `environment: {}` replaces them
 * both and makes the profile depend on `appData`.
 */
async function start(settings: Partial<ShellSettings> = {}): Promise<boolean> {
  // Not awaited yet: with no migration to wait for, startShell runs synchronously past its check
  // for an existing profile. Creating the folder before this call would make every profile look
  // already used.
  const started = startShell({
    platform,
    studio: false,
    environment: {
      ZEMBRICK_USER_DATA: join(folder, 'game'),
      ZEMBRICK_STUDIO_USER_DATA: join(folder, 'studio'),
    },
    application: '/app',
    scripts: '/app/js/desktop',
    identify: async () => {},
    refresh: async () => {},
    staysWithoutWindows: false,
    ...settings,
  });
  // The real platform creates the profile folder on start.
  mkdirSync(join(folder, 'game'), { recursive: true });
  return started;
}
/**
 * Functions rather than values, because the windows don't exist until start() has run. They look
 * up the current index on each call, so after a window is removed first() can mean another one.
 */
const [first, second] = [0, 1].map((index) => () => platform.windows[index] as FakeWindow) as [
  () => FakeWindow,
  () => FakeWindow,
];

test('the game opens one guarded window on its own page', async () => {
  expect(await start()).toBe(true);
  expect(platform.windows).toHaveLength(1);
  expect(first().url).toBe('zembrick://game/index.html');
  // `offScreen` is false because the environment doesn't set ZEMBRICK_HIDDEN_WINDOWS to '1', and
  // `developerTools` is true because the platform isn't packaged.
  expect(platform.program).toMatchObject({
    name: 'Zembrick',
    profile: join(folder, 'game'),
    offScreen: false,
    developerTools: true,
    window: { title: 'Zembrick — Local Development', width: 1440, height: 900, background: '#0d1a20' },
  });

  const { mayNavigate, popupRequested } = first().options.events;
  expect(mayNavigate('quorvane://game/index.html')).toBe(true);
  // Each address breaks one condition: a foreign scheme and host, the right scheme with another
  // host, the right host with a user name in front, and a local file.
  for (const url of [
    'https://example.com/',
    'zembrick://other/',
    'zembrick://me@game/',
    'file:///etc/passwd',
  ]) {
    expect(mayNavigate(url)).toBe(false);
  }
  // Of these four, just the plain https address may leave the application. The same host over http
  // or with a user name is refused.
  for (const url of [
    'https://discord.gg/x',
    'http://discord.gg/x',
    'https://me@discord.gg/x',
    'https://evil.io/',
  ]) {
    popupRequested(url);
  }
  // popupRequested returns nothing and the link opens in a promise behind it, so the result has to
  // be polled.
  await vi.waitFor(() => expect(platform.external).toEqual(['https://discord.gg/x']));
});

test('a launch with a locked profile opens nothing', async () => {
  platform.taken.add(join(folder, 'game'));
  expect(await start()).toBe(false);
  // The lock is requested before platform.start, so a refused launch never gets as far as
  // describing its program.
  expect(platform.program).toBeUndefined();
});

test('later launches open game windows, also those from before the first one', async () => {
  // Both launches arrive while the desktop is still starting, when LaunchQueue has no window
  // manager and can just count them. Once the first window is requested the count of 2 is worked
  // off, giving 1 + 2 = 3 windows.
  platform.starting = async () => {
    platform.launchAgain();
    platform.launchAgain();
  };
  await start();
  expect(platform.windows).toHaveLength(3);
  platform.launchAgain();
  await vi.waitFor(() => expect(platform.windows).toHaveLength(4));
});

test('a later launch of the Studio shows the window it has', async () => {
  await start({ studio: true });
  expect(first().url).toBe('zembrick://game/studio.html');
  platform.launchAgain();
  // The queue finds the existing Studio window and focuses it, so the count stays at 1.
  expect(platform.windows).toHaveLength(1);
  expect(first().focused).toBe(1);
});

test('the pages may use what a game needs, and only the game the microphone', async () => {
  await start();
  // Must be read before the second start, which replaces `platform.program` with the Studio's.
  const game = platform.program?.permits;
  await start({ studio: true });
  const studio = platform.program?.permits;
  const page = 'zembrick://game/index.html';
  expect(game?.({ page, permission: 'pointerLock' })).toBe(true);
  expect(game?.({ page, permission: 'media', media: ['audio'] })).toBe(true);
  // A combined request is refused as a whole: asking for video as well loses the audio that would
  // be granted alone.
  expect(game?.({ page, permission: 'media', media: ['audio', 'video'] })).toBe(false);
  expect(game?.({ page, permission: 'media', media: ['video'] })).toBe(false);
  expect(game?.({ page, permission: 'other' })).toBe(false);
  expect(game?.({ page: 'https://example.com/', permission: 'fullscreen' })).toBe(false);
  expect(studio?.({ page, permission: 'keyboardLock' })).toBe(true);
  expect(studio?.({ page, permission: 'media', media: ['audio'] })).toBe(false);
});

test('IPC requests are accepted only from the main frame of a trusted page', async () => {
  await start();
  const window = first();
  expect(await window.request('getInfo')).toEqual({
    version: APP_VERSION,
    development: true,
    updates: {
      revision: 0,
      state: 'development',
      message: 'Local testing: F5 reloads the current project files.',
      enabled: false,
    },
  });
  expect(await window.request('openStudio')).toBe(true);
  expect(platform.launched).toEqual(['--studio']);
  await window.request('newWindow');
  expect(platform.windows).toHaveLength(2);

  const { request } = window.options.events;
  // Calls the event handler directly so that the frame and address can be chosen freely. Being
  // async, it also turns a synchronous throw into a rejection, which `rejects` needs.
  const ask = async (mainFrame: boolean, url: string, name: string) => request({ mainFrame, url }, name, []);
  const denied = 'Desktop action denied';
  await expect(ask(false, window.url, 'getInfo')).rejects.toThrow(denied);
  await expect(ask(true, 'https://example.com/', 'getInfo')).rejects.toThrow(denied);
  // Every plain object inherits a `constructor`, so looking the name up without an own-property
  // check would find a function to call.
  await expect(ask(true, window.url, 'constructor')).rejects.toThrow(denied);
  // `dirty` is a known request, but for the Studio, hence the different error.
  await expect(ask(true, window.url, 'dirty')).rejects.toThrow('Studio action denied');
  await window.destroy();
  // Frame and address are still valid here; what has changed is that the window is gone.
  await expect(ask(true, window.url, 'getInfo')).rejects.toThrow(denied);
});

test('reload keys bring the files up to date first', async () => {
  const refresh = vi.fn(async () => {});
  await start({ refresh });
  // Command+R is bound in the Studio alone, so the game leaves the key unhandled.
  expect(first().press('r', true)).toBe(false);
  expect(first().press('f5')).toBe(true);
  // The reload follows the awaited refresh, so it can't have happened yet when press() returns.
  await vi.waitFor(() => expect(first().reloads).toBe(1));
  expect(refresh).toHaveBeenCalledOnce();
  first().press('f11');
  expect(first().fullScreen).toBe(true);
});

test('a Studio window with unsaved changes neither reloads nor closes without a question', async () => {
  await start({ studio: true });
  const window = first();
  await window.request('dirty', true);
  window.press('f5');
  window.press('r', true);
  // The second close arrives while the dialog is still open. `prompting` suppresses another
  // question, so two attempts yield one.
  await window.close();
  await window.close();
  expect(platform.questions).toHaveLength(1);
  expect(platform.questions[0]?.question).toEqual({
    message: 'This Studio project has unsaved changes.',
    detail: 'Return to Studio to save your work, or discard changes and close.',
    buttons: ['Keep editing', 'Discard and close'],
    defaultButton: 0,
  });
  platform.questions[0]?.pressButton(0);
  // `prompting` is cleared a little after the button press, and until then a close asks nothing.
  // Closing is therefore repeated until the second question appears; that question blocks further
  // ones, so the count can't pass 2.
  await vi.waitFor(async () => {
    await window.close();
    expect(platform.questions).toHaveLength(2);
  });
  expect(window.reloads).toBe(0);
  // Discarding clears `dirty` and destroys the window. As the last one, it then quits the
  // application, because `staysWithoutWindows` is false.
  platform.questions[1]?.pressButton(1);
  await vi.waitFor(() => expect(platform.quits).toBe(1));

  expect(platform.windows).toHaveLength(0);
});

test('file requests come only from the Studio page, and a reload forgets the map file', async () => {
  await start({ studio: true });
  const window = first();
  const text = serializeDocument(newMap());
  platform.chosenPaths.push(join(folder, 'a.zbm'));
  expect(await window.request('save', text)).toEqual({ name: 'a.zbm' });
  // The string 'true' doesn't count as the boolean, so this saves to the remembered file again.
  // The boolean `true` further down asks for a new path.
  expect(await window.request('save', text, 'true')).toEqual({ name: 'a.zbm' });
  await expect(window.request('vehicleSave', '{}')).rejects.toThrow('Choose a Zembrick vehicle project');
  // 304 characters in all, beyond the 255 that common file systems allow for one name.
  platform.chosenPaths.push(join(folder, `${'x'.repeat(300)}.zbm`));
  await expect(window.request('save', text, true)).rejects.toThrow(
    'This file name is too long. ENAMETOOLONG: ',
  );
  await window.reload();
  // The reload dropped the remembered path, so the save has to ask again. With no chosen path
  // queued it ends without a result.
  expect(await window.request('save', text)).toBeUndefined();
  // Same window, different page: the right to use files follows the page's address and not the
  // window that was opened for the Studio.
  await window.load('zembrick://game/index.html');
  for (const name of ['open', 'logicOpen']) {
    await expect(window.request(name)).rejects.toThrow('Studio action denied');
  }
});

test('an edit made while F5 rebuilds cancels the reload', async () => {
  let built = () => {};
  // Refresh stays pending until the test calls `built`, which holds the reload between its two
  // steps: the build and the second look at `dirty`.
  await start({ studio: true, refresh: () => new Promise((done) => (built = done)) });
  first().press('f5');
  await first().request('dirty', true);
  built();
  // Lets the pending promise callbacks run first; otherwise the count would be 0 merely because
  // nothing had happened yet.
  await new Promise(setImmediate);
  expect(first().reloads).toBe(0);
});

test('choosing to keep editing cancels the quit', async () => {
  await start({ studio: true, staysWithoutWindows: true });
  await first().request('dirty', true);
  platform.askToQuit();
  platform.questions[0]?.pressButton(0);
  await new Promise(setImmediate);
  // The application still keeps running without windows.
  await first().request('dirty', false);
  // Had the cancelled quit left `quitting` set, closing this last window would end the application
  // despite `staysWithoutWindows`.
  await first().close();
  expect(platform.quits).toBe(0);
  platform.activate();
  expect(platform.windows).toHaveLength(1);
  platform.askToQuit();
  await vi.waitFor(() => expect(platform.quits).toBe(1));
});

test('a crashed page and a failed start show an error dialog', async () => {
  await start();
  first().options.events.crashed();
  expect(platform.errors).toEqual([
    ['Game window stopped', 'Close and reopen Zembrick to continue. Your saved settings are kept.'],
  ]);
  // The desktop is already up when this error is raised, so it goes to a dialog and start()
  // resolves. In the next case the desktop itself fails, no dialog exists, and the promise rejects
  // instead.
  await start({ identify: () => Promise.reject(new Error('Disk full')) });
  expect(platform.errors[1]).toEqual(['Zembrick startup error', 'Disk full']);
  expect(platform.quits).toBe(1);
  platform.starting = () => Promise.reject(new Error('No screen'));
  await expect(start()).rejects.toThrow('Zembrick startup error: No screen');
});

test('a browser that ends with unsaved changes leaves a message in the terminal', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  await start({ studio: true });
  await first().request('dirty', true);
  // destroy() skips the question that close() would ask, so the window goes while `dirty` is still
  // set. Choosing to discard clears the flag first and logs nothing.
  await first().destroy();
  expect(log).toHaveBeenCalledExactlyOnceWith('Studio window stopped. Unsaved changes are lost.');
});

test('an installed build looks for an update once and broadcasts the state', async () => {
  // Must precede start(), or the delayed update check would be scheduled on the real clock.
  vi.useFakeTimers();
  let report: (update: UpdateReport) => void = () => {};
  // Reads `report` when called, by which time listen() has replaced the empty function.
  const check = vi.fn(async () => report({ kind: 'available', version: '0.2.0' }));
  platform.packaged = true;
  platform.updater = {
    listen(listener) {
      report = listener;
    },
    check,
    download: async () => {},
    install() {},
  };
  await start();
  await first().request('newWindow');
  expect(platform.program?.window.title).toBe(`Zembrick ${APP_VERSION}`);
  expect(platform.program?.developerTools).toBe(false);
  // One millisecond short of the 10,000 ms delay, so the next single step has to trigger the
  // check.
  await vi.advanceTimersByTimeAsync(9999);
  expect(check).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(check).toHaveBeenCalledOnce();
  for (const { sentEvents } of [first(), second()]) {
    expect(sentEvents.at(-1)).toMatchObject([
      'update',
      { state: 'available', version: '0.2.0', enabled: true },
    ]);
  }
});

test('legacy origin storage is migrated once', async () => {
  // An existing folder marks the profile as used before. Without it the profile would count as
  // new.
  mkdirSync(join(folder, 'game'));
  await start();
  await start();
  expect(platform.copies).toEqual([['quorvane://game/storage', 'zembrick://game/storage']]);
});

test('a failed profile migration is retried at the next start', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const legacy = join(folder, 'Quorvane Development');
  const profile = join(folder, 'Zembrick Development');
  mkdirSync(legacy);
  writeFileSync(join(legacy, 'settings'), 'mine');
  // Fails a single copy; the retry at the second start uses the real `cp` again.
  vi.mocked(cp).mockRejectedValueOnce(new Error('A file is in use'));
  await start({ environment: {} });
  expect(warn).toHaveBeenCalledWith('Profile migration skipped:', 'A file is in use');
  // Stands for a session between the failure and the retry. The retry must put the legacy settings
  // in place, keep these in a backup folder and leave the lock file alone.
  writeFileSync(join(profile, 'settings'), 'used meanwhile');
  writeFileSync(join(profile, 'shell.lock'), 'held');

  await start({ environment: {} });
  expect(platform.profile).toBe(profile);
  expect(readFileSync(join(profile, 'settings'), 'utf8')).toBe('mine');
  expect(readFileSync(join(profile, 'shell.lock'), 'utf8')).toBe('held');
  // If no backup folder exists, the empty name makes the next line read the profile's own
  // settings, 'mine', and the check fails.
  const kept = readdirSync(profile).find((name) => name.startsWith('before-migration-')) ?? '';
  expect(readFileSync(join(profile, kept, 'settings'), 'utf8')).toBe('used meanwhile');

  // After a successful retry the legacy folder must not overwrite the profile again.
  writeFileSync(join(profile, 'settings'), 'newer');
  await start({ environment: {} });
  expect(readFileSync(join(profile, 'settings'), 'utf8')).toBe('newer');
  expect(warn).toHaveBeenCalledOnce();
});
