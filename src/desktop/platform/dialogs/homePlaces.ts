import { execFile } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { access, readFile, rm } from 'node:fs/promises';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
// Not the global: Vite empties `process.env`.
import { env } from 'node:process';
import { setTimeout as sleep } from 'node:timers/promises';
import { promisify } from 'node:util';
import type { Place } from './dialogSetup.ts';

/** The folders where people keep their files, and the names under which the Windows registry lists them. */
const FOLDERS = [
  ['Desktop', 'Desktop'],
  ['Documents', 'Personal'],
  ['Downloads', '{374DE290-123F-4565-9164-39C4925E467B}'],
] as const;
const REGISTRY_KEY = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\User Shell Folders';
/** Security software may hold `reg` back. */
const REGISTRY_TIMEOUT_MS = 2000;
/** Long enough for a disk that sleeps, but not for a company's server that is out of reach. */
const FOLDER_TIMEOUT_MS = 10_000;

export async function homePlaces(): Promise<Place[]> {
  const home = homedir();
  const registered = process.platform === 'win32' ? await registeredFolders() : undefined;
  const places = await Promise.all(
    FOLDERS.map(async ([name, registryName]) => {
      for (const path of [registered?.get(registryName), join(home, name)])
        if (path && (await isReachable(path, FOLDER_TIMEOUT_MS))) return [{ name, path }];
      return [];
    }),
  );
  return [{ name: 'Home', path: home }, ...places.flat()];
}

/** Whether a file or folder exists and answers in time. */
export function isReachable(path: string, timeoutMs: number): Promise<boolean> {
  const found = access(path).then(
    () => true,
    () => false,
  );
  return Promise.race([found, sleep(timeoutMs, false, { ref: false })]);
}

/** OneDrive moves the user's folders into its own, under names in the user's language. */
async function registeredFolders(): Promise<ReadonlyMap<string, string>> {
  // `reg query` would lose the letters that the console's character set lacks.
  const file = join(tmpdir(), `${randomUUID()}.reg`);
  try {
    const options = { windowsHide: true, timeout: REGISTRY_TIMEOUT_MS };
    await promisify(execFile)('reg', ['export', REGISTRY_KEY, file], options);
    return exportedTexts(await readFile(file, 'utf16le'));
  } catch {
    return new Map();
  } finally {
    await rm(file, { force: true }).catch(() => {});
  }
}

/** Reads the texts from a registry export. Those that may contain variables are written as bytes. */
function exportedTexts(list: string): ReadonlyMap<string, string> {
  const values = list.matchAll(/^"(.+)"=(?:"(.*)"|hex\(2\):([\da-f,\\\s]+))/gm);
  return new Map(
    Array.from(values, ([, name = '', text = '', bytes = '']) => {
      const decoded = Buffer.from(bytes.replace(/[^\da-f]/g, ''), 'hex').toString('utf16le');
      const path = bytes ? decoded.replace('\0', '') : text.replaceAll('\\\\', '\\');
      return [name, path.replace(/%([^%]+)%/g, (_, variable: string) => env[variable] ?? '')];
    }),
  );
}
