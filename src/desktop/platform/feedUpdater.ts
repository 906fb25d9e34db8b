// The update client of an installed build. The downloaded version is unpacked while the program still runs, so that a
// full disk is noticed in time; it takes the old one's place when the program restarts.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { renameSync, rmSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
// Not the global: Vite empties `process.env`.
import { env } from 'node:process';
import { assert } from '#core/checks.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { UpdateFeed } from '../release.ts';
import type { UpdateClient, UpdateReport } from './platform.ts';
import { downloadInstaller, findUpdate, type Offer } from './updateFeed.ts';

interface FeedUpdaterSettings {
  readonly feed: UpdateFeed;
  /** The installed version. */
  readonly version: string;
  /** The folder of the installed version. New versions are installed beside it. */
  readonly application: string;
  readonly program: RunningProgram;
}

export interface RunningProgram {
  /** Asks about unsaved changes, so it can be cancelled. */
  quit(): void;
  /** Aborts when all windows have closed. */
  readonly ended: AbortSignal;
}

const UNPACKED = 'program';
const SYSTEM = `${process.platform}-${process.arch}`;

export function feedUpdater(settings: FeedUpdaterSettings): UpdateClient {
  const { feed, version, application, program } = settings;
  const { ended } = program;
  const listeners = new Set<(report: UpdateReport) => void>();
  const send = (report: UpdateReport): void => {
    for (const listener of listeners) listener(report);
  };
  let offer: Offer | undefined;
  /** Holds the unpacked version. */
  let ready: string | undefined;

  return {
    listen: (listener) => void listeners.add(listener),
    async check() {
      offer = await findUpdate(feed, SYSTEM, version, ended);
      send(offer ? { kind: 'available', version: offer.version } : { kind: 'current' });
    },
    async download() {
      assert(offer, 'There is no update');
      const folder = await mkdtemp(join(dirname(application), 'update-'));
      // Also removes an update that is not installed.
      process.once('exit', () => rmSync(folder, { recursive: true, force: true }));
      try {
        const installer = join(folder, offer.file);
        await downloadInstaller(feed, offer, installer, ended, (percent) =>
          send({ kind: 'progress', percent }),
        );
        await unpack(installer, join(folder, UNPACKED), ended);
      } catch (error) {
        await rm(folder, { recursive: true, force: true });
        throw error;
      }
      ready = folder;
      send({ kind: 'downloaded', version: offer.version });
    },
    install() {
      const [unpacked, next] = [ready, offer];
      if (!unpacked || !next) return;
      ended.addEventListener('abort', () => restart(application, unpacked, next.version));
      program.quit();
    },
  };
}

async function unpack(installer: string, folder: string, signal: AbortSignal): Promise<void> {
  const [command, ...values] =
    process.platform === 'win32' ? ([installer, '/S'] as const) : (['/bin/sh', installer] as const);
  const child = spawn(command, values, {
    signal,
    stdio: 'ignore',
    env: { ...env, ZEMBRICK_UNPACK_TO: folder },
  });
  const [code] = await once(child, 'exit');
  assert(code === 0, 'The installer could not unpack its files');
}

/** Starts the new version's installation, which starts the game. If that can't be, this version starts again. */
function restart(application: string, unpacked: string, version: string): void {
  const root = dirname(application);
  const next = join(root, `${version}-${unpacked.slice(-6)}`);
  const run = (folder: string, script: string, ...options: string[]): void => {
    const node = join(folder, basename(process.execPath));
    spawn(node, [join(folder, 'tools/package/installed', script), ...options], {
      // Windows can't remove the current folder of a program.
      cwd: root,
      detached: true,
      stdio: 'ignore',
      windowsHide: true,
    }).unref();
  };
  try {
    renameSync(join(unpacked, UNPACKED), next);
    run(next, 'install.mjs', '--start');
  } catch (error) {
    console.error('Could not install the update:', reasonOf(error));
    run(application, 'start.mjs');
  }
}
