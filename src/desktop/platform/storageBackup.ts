// A copy of the pages' local storage in the profile folder. The browser can lose the storage: it deletes one that it
// can't open, as on a full disk, and a Snap or a Flatpak has one of its own.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { isRecord, sameData } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { writeAtomically } from '../atomicWrite.ts';
import type { CdpObject, Session } from './devToolsProtocol.ts';

type Entries = Readonly<Record<string, string>>;

/** Holds the time of the latest backup in ms, both in the storage and in its copy: it tells which of them is newer. */
const TIME_KEY = 'zembrick.backupTime.v1';
/** A slider saves its setting at every step. */
const MIN_INTERVAL_MS = 500;
const CHANGES = ['ItemAdded', 'ItemUpdated', 'ItemRemoved', 'ItemsCleared'] as const;

const timeOf = (entries: Entries): number => Number(entries[TIME_KEY] ?? 0);

export class StorageBackup {
  readonly #path: string;
  readonly #origin: string;
  #copy: Entries;
  /** A page that has reported a change since the latest backup began. */
  #changed: Session | undefined;
  #isSaving = false;

  private constructor(path: string, origin: string, copy: Entries) {
    this.#path = path;
    this.#origin = origin;
    this.#copy = copy;
  }

  /** `origin` is the browser's name of the origin whose storage is kept. */
  static async open(profile: string, origin: string): Promise<StorageBackup> {
    const path = join(profile, 'localStorage.json');
    return new StorageBackup(path, origin, await readCopy(path));
  }

  /** Makes a window's pages restore what is lost before their own code runs, and copies what they change. */
  async attach(session: Session): Promise<void> {
    const changed = () => void this.#save(session);
    session.on('Page.loadEventFired', changed);
    for (const change of CHANGES) session.on(`DOMStorage.domStorage${change}`, changed);
    const values = [this.#origin, TIME_KEY, timeOf(this.#copy), Object.entries(this.#copy)];
    const source = `(${restore})(${values.map((value) => JSON.stringify(value)).join()})`;
    await Promise.all([
      session.send('DOMStorage.enable'),
      session.send('Page.addScriptToEvaluateOnNewDocument', { source }),
    ]);
  }

  async #save(session: Session): Promise<void> {
    this.#changed = session;
    if (this.#isSaving) return;
    this.#isSaving = true;
    while (this.#changed) {
      const page = this.#changed;
      this.#changed = undefined;
      // Fails if the page has gone, or if the browser blocks the storage. Then the copy stays.
      await this.#copyFrom(page).catch(() => {});
      await sleep(MIN_INTERVAL_MS, undefined, { ref: false });
    }
    this.#isSaving = false;
  }

  async #copyFrom(page: Session): Promise<void> {
    const { entries } = await page.send('DOMStorage.getDOMStorageItems', this.#storage);
    const saved: Entries = Object.fromEntries(entries as [string, string][]);
    if (sameData(saved, this.#copy)) return;
    // Later than the copy's time, even if the clock has been set back.
    const time = String(Math.max(Date.now(), timeOf(this.#copy) + 1));
    // The storage comes first: if the copy then can't be written, it must not count as the newer one.
    await page.send('DOMStorage.setDOMStorageItem', { ...this.#storage, key: TIME_KEY, value: time });
    this.#copy = { ...saved, [TIME_KEY]: time };
    try {
      await writeAtomically(this.#path, JSON.stringify(this.#copy), 0o600);
    } catch (error) {
      console.warn('Settings backup skipped:', reasonOf(error));
    }
  }

  get #storage(): CdpObject {
    return { storageId: { securityOrigin: this.#origin, isLocalStorage: true } };
  }
}

/** Returns an empty copy if there is none, or a damaged one. */
async function readCopy(path: string): Promise<Entries> {
  try {
    const copy: unknown = JSON.parse(await readFile(path, 'utf8'));
    if (isRecord(copy) && Object.values(copy).every((value) => typeof value === 'string'))
      return copy as Entries;
  } catch {}
  return {};
}

/** Runs in the page, without a closure. */
function restore(origin: string, timeKey: string, copied: number, entries: [string, string][]): void {
  if (location.origin !== origin) return;
  const saved = localStorage.getItem(timeKey);
  if (saved !== null && Number(saved) >= copied) return;
  for (const [key, value] of entries) {
    // Nobody knows the age of a storage without a time, so it keeps what it has.
    if (saved !== null || localStorage.getItem(key) === null) localStorage.setItem(key, value);
  }
}
