import { afterEach, beforeEach, expect, test, vi } from 'vitest';

type Window = typeof import('./reconnectTokens.ts');

const SERVER = 'ws://server/';
const shared = new Map<string, string>();
/** Lock names, with the window that holds each. */
const locks = new Map<string, object>();

const storageOf = (entries: Map<string, string>) => ({
  getItem: (key: string) => entries.get(key) ?? null,
  setItem: (key: string, value: string) => void entries.set(key, value),
});

/** Each window has its own copy of the module and its own session storage. */
async function openWindow(session = new Map<string, string>()) {
  vi.resetModules();
  const module: Window = await import('./reconnectTokens.ts');
  const self = {};
  const enter = (): void => {
    vi.stubGlobal('sessionStorage', storageOf(session));
    vi.stubGlobal('navigator', {
      locks: {
        query: async () => ({ held: Array.from(locks.keys(), (name) => ({ name })) }),
        async request(name: string, _options: object, hold: (lock: object | null) => unknown) {
          const isFree = !locks.has(name);
          if (isFree) locks.set(name, self);
          return hold(isFree ? {} : null);
        },
      },
    });
  };
  return {
    async join(token: string) {
      enter();
      const saved = await module.savedReconnectToken(SERVER);
      module.saveReconnectToken(SERVER, token);
      return saved;
    },
    /** As a crash does, too. */
    close(): void {
      for (const [name, holder] of locks) if (holder === self) locks.delete(name);
    },
    reload(): ReturnType<typeof openWindow> {
      this.close();
      return openWindow(session);
    },
  };
}

beforeEach(() => {
  shared.clear();
  locks.clear();
  vi.stubGlobal('localStorage', storageOf(shared));
});
afterEach(() => void vi.unstubAllGlobals());

test('a player comes back as themselves after a reload and after a crash', async () => {
  let ann = await openWindow();
  expect(await ann.join('first')).toBeUndefined();
  expect(await ann.join('second')).toBe('first');
  ann = await ann.reload();
  expect(await ann.join('third')).toBe('second');
  ann.close();
  expect(await (await openWindow()).join('fourth')).toBe('third');
});

test('two windows are two players, and the first one can come back', async () => {
  const ann = await openWindow();
  await ann.join('ann');
  const ben = await openWindow();
  expect(await ben.join('ben')).toBeUndefined();
  ann.close();
  expect(await (await openWindow()).join('ann again')).toBe('ann');
  expect(await ben.join('ben again')).toBe('ben');
});
