import { chmodSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { runInNewContext } from 'node:vm';
import { expect, test, vi } from 'vitest';
import { memoryStorage } from '#client/settings/testing/memoryStorage.ts';
import { temporaryFolder } from '#testing/temporaryFolder.ts';
import type { CdpObject, Session } from './devToolsProtocol.ts';
import { StorageBackup } from './storageBackup.ts';

const ORIGIN = 'http://game.zembrick.localhost';
const TIME = 'zembrick.backupTime.v1';

type Entries = Record<string, string>;

/** A browser page with local storage, as the DevTools protocol shows it. */
class FakePage implements Session {
  readonly storage: Storage;
  readonly #listeners: [method: string, listener: (params: CdpObject) => void][] = [];
  #script = '';
  #origin = '';

  constructor(entries: Entries) {
    this.storage = memoryStorage(entries);
  }

  get entries(): Entries {
    const keys = Array.from({ length: this.storage.length }, (_, index) => this.storage.key(index) ?? '');
    return Object.fromEntries(keys.map((key) => [key, this.storage.getItem(key) ?? '']));
  }

  on(method: string, listener: (params: CdpObject) => void): void {
    this.#listeners.push([method, listener]);
  }

  async send(method: string, params: CdpObject = {}): Promise<CdpObject> {
    if (method === 'Page.addScriptToEvaluateOnNewDocument') this.#script = String(params.source);
    if (/^DOMStorage\.[gs]et/.test(method) && this.#origin !== ORIGIN) throw new Error('Frame not found');
    if (method === 'DOMStorage.setDOMStorageItem') this.change(String(params.key), String(params.value));
    return { entries: Object.entries(this.entries) };
  }

  load(origin = ORIGIN): void {
    this.#origin = origin;
    runInNewContext(this.#script, { location: { origin }, localStorage: this.storage });
    this.#report('Page.loadEventFired');
  }

  change(key: string, value: string): void {
    this.storage.setItem(key, value);
    this.#report('DOMStorage.domStorageItemUpdated');
  }

  clear(): void {
    this.storage.clear();
    this.#report('DOMStorage.domStorageItemsCleared');
  }

  #report(event: string): void {
    for (const [method, listener] of this.#listeners) if (method === event) listener({});
  }
}

async function openPage(profile: string, entries: Entries = {}): Promise<FakePage> {
  const page = new FakePage(entries);
  await (await StorageBackup.open(profile, ORIGIN)).attach(page);
  return page;
}

const copyPath = (profile: string): string => join(profile, 'localStorage.json');
const copyIn = (profile: string): Entries => JSON.parse(readFileSync(copyPath(profile), 'utf8'));
const settingsIn = ({ [TIME]: _, ...settings }: Entries): Entries => settings;

const expectCopy = (profile: string, page: FakePage): Promise<void> =>
  vi.waitFor(() => expect(copyIn(profile)).toEqual(page.entries));

test.each<[name: string, saved: Entries, copy: string, restored: Entries]>([
  ['an empty storage is restored', {}, `{"keys":"J","${TIME}":"2"}`, { keys: 'J' }],
  [
    'a storage older than the copy gets the newer values',
    { keys: 'C', name: 'Ada', [TIME]: '1' },
    `{"keys":"J","${TIME}":"2"}`,
    { keys: 'J', name: 'Ada' },
  ],
  [
    'a storage newer than the copy stays',
    { keys: 'C', [TIME]: '3' },
    `{"keys":"J","name":"Ada","${TIME}":"2"}`,
    { keys: 'C' },
  ],
  [
    'a storage of unknown age only gets what it lacks',
    { keys: 'C' },
    `{"keys":"J","name":"Ada","${TIME}":"2"}`,
    { keys: 'C', name: 'Ada' },
  ],
  ['a damaged copy is replaced', { keys: 'C', [TIME]: '1' }, '{"keys":"J', { keys: 'C' }],
  ['a copy of another form is replaced', { keys: 'C', [TIME]: '1' }, '{"keys":{}}', { keys: 'C' }],
])('%s', async (_, saved, copy, restored) => {
  const profile = temporaryFolder({ 'localStorage.json': copy });
  const page = await openPage(profile, saved);
  page.load('http://game.quorvane.localhost');
  expect(page.entries).toEqual(saved);
  page.load();
  expect(settingsIn(page.entries)).toEqual(restored);
  await expectCopy(profile, page);
});

test('what a page clears stays cleared', async () => {
  const profile = temporaryFolder();
  const page = await openPage(profile, { keys: 'J' });
  page.load();
  await expectCopy(profile, page);
  expect(page.entries.keys).toBe('J');
  // It holds what only this user may read.
  expect(statSync(copyPath(profile)).mode & 0o077).toBe(process.platform === 'win32' ? 0o066 : 0);

  page.clear();
  await expect.poll(() => settingsIn(copyIn(profile))).toEqual({});
  const next = await openPage(profile, page.entries);
  next.load();
  expect(settingsIn(next.entries)).toEqual({});
});

test('a copy that could not be written does not undo later changes', async () => {
  const profile = temporaryFolder({ 'localStorage.json': `{"keys":"J","${TIME}":"2"}` });
  chmodSync(copyPath(profile), 0o444);
  const warned = vi.spyOn(console, 'warn').mockReturnValue();
  const page = await openPage(profile, { keys: 'J', [TIME]: '2' });
  page.load();
  page.change('keys', 'K');
  await expect.poll(() => warned.mock.calls).toHaveLength(1);

  const next = await openPage(profile, page.entries);
  next.load();
  expect(next.entries.keys).toBe('K');
});
