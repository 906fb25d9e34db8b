// Starts the built program as a player would and drives its windows, for browser tests and benchmarks.
import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { cpSync, existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { type Browser, chromium, type Page } from 'playwright-core';
import { findBrowser } from '../../tools/setup/browser.mjs';
import { type ContentOptions, installContent } from '../testContent.ts';
import { HEADLESS_FLAGS } from './launchBrowser.ts';
import { watchPageErrors } from './pageErrors.ts';
import { removeUsedFolder } from './removeUsedFolder.ts';
import { openScreen, type Screen } from './screen.ts';

const root = resolve(import.meta.dirname, '../..');

export interface ProgramOptions {
  readonly studio?: boolean;
  /** A profile folder that outlives the program. Default: a temporary one. */
  readonly profile?: string;
  readonly environment?: Readonly<Record<string, string>>;
  /** Where the tests run as root, runs the program as an ordinary user, for whom the browser behaves differently. */
  readonly unprivileged?: boolean;
  /** Opens no window on the screen. Then every window has the focus. */
  readonly headless?: boolean;
  /** Returns the command to spawn in place of the program, given the shell command that starts it. */
  readonly wrap?: (start: string) => readonly [command: string, ...values: string[]];
  /** Opens its windows on a virtual display of its own, also where there is a real one. For `realInput`. */
  readonly ownDisplay?: boolean;
  /** The installed packages. Default: those of this checkout. */
  readonly content?: ContentOptions;
}

export interface StartedProgram {
  /** The first window's page. */
  readonly page: Page;
  /** The pages of all windows, including dialogs. */
  pages(): Page[];
  /** Waits for a window whose page matches. */
  nextPage(matches: (page: Page) => boolean): Promise<Page>;
  /** When the process was spawned, in ms since the epoch. */
  readonly startedAt: number;
  readonly shell: ChildProcess;
  /** The environment variables that name the program's display. */
  readonly display: Screen['environment'];
  readonly ended: Promise<number | null>;
  /** Launches a second instance with the same profile and waits for it to exit. */
  launchAgain(): Promise<number | null>;
  close(): Promise<void>;
}

const NOBODY = 65_534;
const OPEN_TIMEOUT_MS = 180_000;
/** Only a program that is still asking about unsaved changes takes this long. Killed earlier, it may lose its storage. */
const CLOSE_TIMEOUT_MS = 120_000;

export async function startProgram(options: ProgramOptions = {}): Promise<StartedProgram> {
  const scratch = mkdtempSync(join(tmpdir(), 'zembrick-run-'));
  const profile = options.profile ?? join(scratch, 'profile');
  const screen = await openScreen(options);
  const user = options.unprivileged && process.getuid?.() === 0 ? { uid: NOBODY, gid: NOBODY } : undefined;
  const application = join(user || options.content ? scratch : root, 'dist');
  if (application.startsWith(scratch)) {
    // A checkout below /root is closed to other users, and its packages are not the test's.
    cpSync(join(root, 'dist'), application, { recursive: true });
    const content = options.content && installContent(options.content);
    cpSync(content?.folder ?? join(root, 'installed'), join(scratch, 'installed'), { recursive: true });
    content?.remove();
  }
  if (user) spawnSync('chown', ['-R', `${user.uid}`, scratch]);
  const environment = {
    ...process.env,
    ...screen.environment,
    ...(user && { HOME: scratch }),
    ZEMBRICK_BROWSER: debuggableBrowser(scratch, options.headless ? HEADLESS_FLAGS : []),
    [options.studio ? 'ZEMBRICK_STUDIO_USER_DATA' : 'ZEMBRICK_USER_DATA']: profile,
    ...options.environment,
  };
  const launch = (): ChildProcess => {
    const main = join(application, 'js/desktop/main.js');
    const start = [process.execPath, main, ...(options.studio ? ['--studio'] : [])] as const;
    const [command, ...values] = options.wrap?.(`'${start.join("' '")}'`) ?? start;
    return spawn(command, values, {
      ...user,
      cwd: application,
      env: environment,
      stdio: ['ignore', 'inherit', 'inherit'],
    });
  };
  const endOf = (child: ChildProcess) =>
    new Promise<number | null>((done) => child.once('exit', (code) => done(code)));

  removePortFile(profile);
  const startedAt = performance.timeOrigin + performance.now();
  const shell = launch();
  const ended = endOf(shell);
  const finish = async (): Promise<void> => {
    shell.kill();
    await Promise.race([ended, sleep(CLOSE_TIMEOUT_MS, undefined, { ref: false })]);
    shell.kill('SIGKILL');
    screen.close();
    await removeUsedFolder(scratch);
  };
  try {
    const browser = await connectTo(profile, shell);
    const pages = () => browser.contexts().flatMap((context) => context.pages());
    const nextPage = (matches: (page: Page) => boolean) =>
      pollUntil('No such window opens', () => pages().find(matches));
    const page = await nextPage((page) => page.url().startsWith('http://game.'));
    await page.waitForLoadState();
    return {
      page,
      pages,
      nextPage,
      startedAt,
      shell,
      display: screen.environment,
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

/** Deletes the stale debugging port file. Call it before reusing a profile. */
export const removePortFile = (profile: string): void => rmSync(portFile(profile), { force: true });

/**
 * Connects to the browser that runs with a profile, once its debugging port is open, and watches it for page errors.
 */
export async function connectTo(profile: string, process?: ChildProcess): Promise<Browser> {
  const port = await pollUntil('No browser opens', () => {
    if (process && process.exitCode !== null) throw new Error(`The program ended with ${process.exitCode}`);
    const path = portFile(profile);
    return existsSync(path) ? /^\d+(?=\n)/.exec(readFileSync(path, 'utf8'))?.[0] : undefined;
  });
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
  await watchPageErrors(browser);
  return browser;
}

/** Writes a wrapper script that starts the browser with a remote debugging port, and returns its path. */
export function debuggableBrowser(folder: string, flags: readonly string[] = []): string {
  const path = join(folder, 'browser');
  writeFileSync(
    path,
    `#!/bin/sh\nexec '${findBrowser()}' "$@" ${flags.join(' ')} --remote-debugging-port=0\n`,
    { mode: 0o755 },
  );
  return path;
}

async function pollUntil<T>(timeoutMessage: string, find: () => T | undefined): Promise<T> {
  for (const deadline = performance.now() + OPEN_TIMEOUT_MS; performance.now() < deadline; await sleep(20)) {
    const found = find();
    if (found !== undefined) return found;
  }
  throw new Error(timeoutMessage);
}
