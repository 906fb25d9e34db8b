// Starts the built program as a player would and drives its windows, for browser tests and benchmarks.
import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { type Browser, chromium, type Page } from 'playwright-core';
import { findBrowser } from '../../tools/setup/browser.mjs';
import { openScreen } from './screen.ts';

const root = resolve(import.meta.dirname, '../..');

export interface ProgramOptions {
  readonly studio?: boolean;
  /** A folder that outlives the program; a new one for this run when absent. */
  readonly profile?: string;
  readonly environment?: Readonly<Record<string, string>>;
}

export interface StartedProgram {
  /** The first window's page. */
  readonly page: Page;
  /** The pages of all windows, those of dialogs too. */
  pages(): Page[];
  /** Waits for a window whose page passes. */
  nextPage(passes: (page: Page) => boolean): Promise<Page>;
  /** When the process was started, in ms since 1970. */
  readonly startedAt: number;
  readonly shell: ChildProcess;
  readonly ended: Promise<number | null>;
  /** Starts the program once more with the same profile and waits until that process has ended. */
  launchAgain(): Promise<number | null>;
  close(): Promise<void>;
}

/** Milliseconds to wait for something to open, and for everything to close. */
const PATIENCE = 20_000;
const CLOSING = 5000;

export async function startProgram(options: ProgramOptions = {}): Promise<StartedProgram> {
  const scratch = mkdtempSync(join(tmpdir(), 'zembrick-run-'));
  const profile = options.profile ?? join(scratch, 'profile');
  const screen = await openScreen();
  const environment = {
    ...process.env,
    ...screen.environment,
    ZEMBRICK_BROWSER: openToTests(scratch),
    [options.studio ? 'ZEMBRICK_STUDIO_USER_DATA' : 'ZEMBRICK_USER_DATA']: profile,
    ...options.environment,
  };
  const launch = (): ChildProcess => {
    const main = join(root, 'dist/js/desktop/main.js');
    return spawn(process.execPath, [main, ...(options.studio ? ['--studio'] : [])], {
      env: environment,
      stdio: ['ignore', 'inherit', 'inherit'],
    });
  };
  const endOf = (child: ChildProcess) =>
    new Promise<number | null>((done) => child.once('exit', (code) => done(code)));

  forgetPort(profile);
  const startedAt = performance.timeOrigin + performance.now();
  const shell = launch();
  const ended = endOf(shell);
  const finish = async (): Promise<void> => {
    shell.kill();
    // A program that still asks about unsaved changes then has gone on long enough.
    await Promise.race([ended, sleep(CLOSING, undefined, { ref: false })]);
    shell.kill('SIGKILL');
    screen.close();
    rmSync(scratch, { recursive: true, force: true, maxRetries: 5 });
  };
  try {
    const browser = await connectTo(profile, shell);
    const pages = () => browser.contexts().flatMap((context) => context.pages());
    const nextPage = (passes: (page: Page) => boolean) =>
      within('No such window opens', () => pages().find(passes));
    const page = await nextPage((page) => page.url().startsWith('http://game.'));
    await page.waitForLoadState();
    return {
      page,
      pages,
      nextPage,
      startedAt,
      shell,
      ended,
      launchAgain: () => endOf(launch()),
      close: finish,
    };
  } catch (error) {
    await finish();
    throw error;
  }
}

const portFile = (profile: string): string => join(profile, 'DevToolsActivePort');

/** Before a browser starts with a profile that was used before. */
export const forgetPort = (profile: string): void => rmSync(portFile(profile), { force: true });

/** Connects to the browser that runs with a profile, once it has opened a port to tests. */
export async function connectTo(profile: string, process?: ChildProcess): Promise<Browser> {
  const port = await within('No browser opens', () => {
    if (process && process.exitCode !== null) throw new Error(`The program ended with ${process.exitCode}`);
    const path = portFile(profile);
    return existsSync(path) ? /^\d+(?=\n)/.exec(readFileSync(path, 'utf8'))?.[0] : undefined;
  });
  return chromium.connectOverCDP(`http://127.0.0.1:${port}`);
}

/** The machine's browser, with a door for the test beside the one that the program uses. */
export function openToTests(folder: string): string {
  const path = join(folder, 'browser');
  writeFileSync(path, `#!/bin/sh\nexec '${findBrowser()}' "$@" --remote-debugging-port=0\n`, { mode: 0o755 });
  return path;
}

async function within<T>(complaint: string, look: () => T | undefined): Promise<T> {
  for (const deadline = performance.now() + PATIENCE; performance.now() < deadline; await sleep(20)) {
    const found = look();
    if (found !== undefined) return found;
  }
  throw new Error(complaint);
}
