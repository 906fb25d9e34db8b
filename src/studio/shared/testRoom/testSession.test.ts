import { beforeEach, expect, it, vi } from 'vitest';
import { prepareStudioWorld } from '../runtime/prepareStudioWorld.ts';
import { type TestPlan, TestSession } from './testSession.ts';
import { weaponTestRoomDocument } from './weaponTestMode.ts';

vi.mock('../runtime/prepareStudioWorld.ts', () => ({ prepareStudioWorld: vi.fn() }));
vi.mock('#client/input/deviceInput.ts', () => ({ input: { init() {}, exitLock() {}, reset() {} } }));
vi.mock('#client/camera/heldItem/heldItemView.ts', () => ({ createViewmodel: () => ({ reset() {} }) }));

let session: TestSession;
let log: string[];
let showsPreview: boolean;
beforeEach(() => {
  log = [];
  showsPreview = true;
  const preview = { show: () => (showsPreview = true), hide: () => (showsPreview = false) };
  session = new TestSession({ stage: {}, showScope() {} } as never, preview as never);
});

function deferred() {
  const settle = { resolve() {}, reject() {} };
  const promise = new Promise<void>((resolve, reject) => Object.assign(settle, { resolve, reject }));
  return { promise, ...settle };
}

/** Starts a test whose world is built once `built` resolves, and whose package loads once `loaded` does. */
function start(name: string, { built, loaded }: { built?: Promise<void>; loaded?: Promise<void> } = {}) {
  const runtime = { activate: () => log.push(`${name} runs`), dispose: () => log.push(`${name} disposed`) };
  vi.mocked(prepareStudioWorld).mockImplementationOnce(async () => (await built) ?? (runtime as never));
  const setUp: TestPlan['setUp'] = async (_runtime, owned) => {
    log.push(`${name} set up`);
    owned.add(() => log.push(`${name} released`));
    await loaded;
  };
  return session.start({ document: weaponTestRoomDocument(), setUp });
}

it('disposes a world that is built after a later start, without showing it', async () => {
  const { promise: built, resolve } = deferred();
  const first = start('first', { built });
  const second = await start('second');
  resolve();
  expect(await first).toBeUndefined();
  expect(log).toEqual(['second set up', 'second runs', 'first disposed']);
  expect([session.runtime, showsPreview]).toEqual([second, false]);
});

it.each(['resolve', 'reject'] as const)('ignores an overtaken set-up that ends late (%s)', async (end) => {
  const loading = deferred();
  const first = start('first', { loaded: loading.promise });
  await expect.poll(() => log, { interval: 1 }).not.toEqual([]);
  const second = await start('second');
  loading[end]();
  expect(await first).toBeUndefined();
  expect(log).toEqual(['first set up', 'first disposed', 'first released', 'second set up', 'second runs']);
  expect([session.runtime, showsPreview]).toEqual([second, false]);
});

it('leaves nothing after a failed set-up', async () => {
  const loaded = Promise.reject(new Error('No model'));
  await expect(start('only', { loaded })).rejects.toThrow('No model');
  expect(log).toEqual(['only set up', 'only disposed', 'only released']);
  expect([session.running, showsPreview]).toEqual([false, true]);
});
