// The update client of an installed build. The downloaded version is unpacked while the program still runs, so that a
// full disk is noticed in time; it takes the old one's place when the program restarts.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { rmSync } from 'node:fs';
import { mkdir, mkdtemp, readdir, rename, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
// Not the global: Vite empties `process.env`.
import { env } from 'node:process';
import { assert } from '#core/checks.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { UpdateFeed } from '../release.ts';
import { retryWhileInUse } from '../retryWhileInUse.ts';
import type { UpdateClient, UpdateReport } from './platform.ts';
import { downloadInstaller, findUpdate, isUndamaged, type Offer } from './updateFeed.ts';

interface FeedUpdaterSettings {
  readonly feed: UpdateFeed;
  /** The installed version. */
  readonly version: string;
  /** The folder of the installed version. New versions are installed beside it. */
  readonly application: string;
  readonly program: RunningProgram;
}

export interface RunningProgram {
  /** Can't be cancelled: only the Studio's windows ask before they close, and it doesn't offer updates. */
  quit(): void;
  /** Aborts when all windows have closed. */
  readonly ended: AbortSignal;
}

const UNPACKED = 'program';
/** Keeps the installer of an update that isn't installed yet. `uninstall.mjs` removes it too. */
const DOWNLOADED = 'downloaded';
const SYSTEM = `${process.platform}-${process.arch}`;
/** What was just unpacked may still be in use: a process that was stopped is ending, or a virus scanner reads it. */
const REMOVAL = { recursive: true, force: true, maxRetries: 10 } as const;

export function feedUpdater(settings: FeedUpdaterSettings): UpdateClient {
  const { feed, version, application, program } = settings;
  const { ended } = program;
  const listeners = new Set<(report: UpdateReport) => void>();
  const send = (report: UpdateReport): void => {
    for (const listener of listeners) listener(report);
  };
  const downloaded = join(dirname(application), DOWNLOADED);
  let offer: Offer | undefined;
  /** Holds the unpacked version. */
  let ready: string | undefined;

  return {
    listen: (listener) => void listeners.add(listener),
    async check() {
      offer = await findUpdate(feed, SYSTEM, version, ended);
      await removeOthers(downloaded, offer?.file);
      send(offer ? { kind: 'available', version: offer.version } : { kind: 'current' });
    },
    async download() {
      assert(offer, 'There is no update');
      const folder = await mkdtemp(join(dirname(application), 'update-'));
      // Also removes an update that is not installed. Its installer stays for the next time.
      process.once('exit', () => {
        try {
          rmSync(folder, REMOVAL);
        } catch {
          // A later start removes it.
        }
      });
      try {
        const installer = join(downloaded, offer.file);
        if (!(await isUndamaged(installer, offer))) {
          await rm(installer, REMOVAL);
          const draft = join(folder, offer.file);
          await downloadInstaller(feed, offer, draft, ended, (percent) =>
            send({ kind: 'progress', percent }),
          );
          await mkdir(downloaded, { recursive: true });
          await retryWhileInUse(() => rename(draft, installer));
        }
        await unpack(installer, join(folder, UNPACKED), ended);
      } catch (error) {
        await rm(folder, REMOVAL);
        throw error;
      }
      ready = folder;
      send({ kind: 'downloaded', version: offer.version });
    },
    install() {
      const [unpacked, next] = [ready, offer];
      if (!unpacked || !next) return;
      ended.addEventListener('abort', () => void restart(application, unpacked, next.version));
      program.quit();
    },
  };
}

/** Removes the installers of versions that are no longer offered. */
async function removeOthers(downloaded: string, offered: string | undefined): Promise<void> {
  const names = await readdir(downloaded).catch(() => []);
  for (const name of names) {
    // Another window may be unpacking it. The next check tries again.
    if (name !== offered) await rm(join(downloaded, name), REMOVAL).catch(() => {});
  }
}

async function unpack(installer: string, folder: string, signal: AbortSignal): Promise<void> {
  signal.throwIfAborted();
  const isWindows = process.platform === 'win32';
  const [command, ...values] = isWindows ? ([installer, '/S'] as const) : (['/bin/sh', installer] as const);
  // In a process group of its own, so that the programs which the script runs can be stopped with it.
  const child = spawn(command, values, {
    detached: !isWindows,
    stdio: 'ignore',
    env: { ...env, ZEMBRICK_UNPACK_TO: folder },
  });
  const stop = () => {
    if (isWindows || !child.pid) child.kill();
    else process.kill(-child.pid, 'SIGKILL');
  };
  signal.addEventListener('abort', stop);
  try {
    const [code] = await once(child, 'exit');
    assert(code === 0, 'The installer could not unpack its files');
  } finally {
    signal.removeEventListener('abort', stop);
  }
}

/** Starts the new version's installation, which starts the game. If that can't be, this version starts again. */
async function restart(application: string, unpacked: string, version: string): Promise<void> {
  const root = dirname(application);
  const next = join(root, `${version}-${unpacked.slice(-6)}`);
  const run = async (folder: string, script: string, ...options: string[]): Promise<void> => {
    const node = join(folder, basename(process.execPath));
    const child = spawn(node, [join(folder, 'tools/package/installed', script), ...options], {
      // Windows can't remove the current folder of a program.
      cwd: root,
      detached: true,
      stdio: 'ignore',
      windowsHide: true,
    });
    await once(child, 'spawn');
    child.unref();
  };
  try {
    await retryWhileInUse(() => rename(join(unpacked, UNPACKED), next));
    await run(next, 'install.mjs', '--start');
  } catch (error) {
    console.error('Could not install the update:', reasonOf(error));
    await run(application, 'start.mjs');
  }
}
