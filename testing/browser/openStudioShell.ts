// Runs the real Studio shell (window, bridge, request guard, file services) inside the test's process, on a headless
// browser. Only the dialogs are replaced: the test answers them.
import { mkdirSync, mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import type { Page } from 'playwright-core';
import { serve } from '#desktop/content.ts';
import { browserPlatform } from '#desktop/platform/browserPlatform.ts';
import type { Desktop, DesktopWindow, Platform } from '#desktop/platform/platform.ts';
import { startShell } from '#desktop/shell.ts';
import { ScriptedDialogs } from '../scriptedDialogs.ts';
import { installContent, type PackageFiles } from '../testContent.ts';
import { disableDrawing } from './gamePage.ts';
import { HEADLESS_FLAGS } from './launchBrowser.ts';
import { openGames } from './openGames.ts';
import { removeUsedFolder } from './removeUsedFolder.ts';
import { connectTo, debuggableBrowser } from './startProgram.ts';

const application = resolve(import.meta.dirname, '../../dist');
const scripts = join(application, 'js/desktop');

export interface StudioShellOptions {
  /** The `workspace` address parameter. Default: none, which opens the chooser. */
  readonly workspace?: string;
  /** Compiles shaders and draws pixels, which is slow in software. Default: false. */
  readonly draw?: boolean;
  /** Pixels. Default: 1280 × 800. */
  readonly size?: readonly [width: number, height: number];
  /** More packages to install; see `addonPackage`. */
  readonly files?: PackageFiles;
  /** Runs in every page before its own scripts. It has no closure. */
  readonly beforeLoad?: () => void;
}

export interface StudioShell {
  readonly page: Page;
  /** An empty temporary folder for the test's files. */
  readonly folder: string;
  /** Where the Studio finds the installed addons. What is exported there counts from the next page load on. */
  readonly addons: string;
  /** `dialogs.answer(join(folder, 'a.zbm'))` before the click that opens a dialog; `dialogs.shown` lists them. */
  readonly dialogs: ScriptedDialogs;
  /** Presses the window's close button. With unsaved changes, the shell asks its question through `dialogs`. */
  closeWindow(): Promise<void>;
  /** In tests this is automatic: after the test that opened the shell, or else after the file. */
  close(): Promise<void>;
}

/** Resolves once the page has fired `load`. */
export async function openStudioShell(options: StudioShellOptions = {}): Promise<StudioShell> {
  const scratch = mkdtempSync(join(tmpdir(), 'zembrick-studio-'));
  const [folder, profile] = [join(scratch, 'files'), join(scratch, 'profile')];
  mkdirSync(folder);
  const content = installContent({ files: options.files });
  const dialogs = new ScriptedDialogs();
  const browser = debuggableBrowser(scratch, HEADLESS_FLAGS);
  const real = browserPlatform({ browsers: [browser], main: '', scripts, environment: {} });
  let desktop: Desktop | undefined;
  let opened: { readonly window: DesktopWindow; readonly page: Page; discardChanges(): void } | undefined;

  const platform: Platform = {
    ...real,
    // An installed build has its packages in a folder of its own.
    packaged: true,
    resources: content.folder,
    lock: async () => true,
    async start(program) {
      const started = await real.start({
        ...program,
        content: (request) => serve(application, request, real.fetchFile, content.roots),
      });
      desktop = started;
      return {
        dialogs,
        async openWindow(windowOptions) {
          const window = await started.openWindow(windowOptions);
          const page = await attach(profile, options);
          // A page that begins to load has nothing unsaved.
          opened = { window, page, discardChanges: windowOptions.events.loading };
          const load = window.load.bind(window);
          const { workspace } = options;
          if (workspace) window.load = (url) => load(`${url}?${new URLSearchParams({ workspace })}`);
          return window;
        },
        quit: () => started.quit(),
        // The test's process keeps its own signals, and starts no other programs.
        onQuitRequest: () => () => {},
        onActivate: () => () => {},
        copyStorage: async () => {},
        openExternal: async () => {},
        launch: async () => {},
      };
    },
  };
  const handle = {
    async close() {
      if (!openGames.delete(handle)) return;
      opened?.discardChanges();
      await opened?.window.destroy().catch(() => {});
      await desktop?.quit();
      content.remove();
      await removeUsedFolder(scratch);
    },
  };
  openGames.add(handle);
  try {
    await startShell({
      platform,
      application,
      scripts,
      studio: true,
      staysWithoutWindows: true,
      environment: { ZEMBRICK_STUDIO_USER_DATA: profile },
      identify: async () => {},
      refresh: async () => {},
    });
    if (!opened || dialogs.shown.length > 0) {
      throw new Error(`The Studio did not start: ${dialogs.shown[0]?.message}`);
    }
    const { page, window } = opened;
    await page.waitForURL(/\/studio\.html/);
    return {
      page,
      folder,
      addons: join(content.folder, 'addons'),
      dialogs,
      closeWindow: () => window.close(),
      ...handle,
    };
  } catch (error) {
    await handle.close();
    throw error;
  }
}

/** Connects to the shell's window while it still shows its placeholder page. */
async function attach(profile: string, { draw, size, beforeLoad }: StudioShellOptions): Promise<Page> {
  const [page] = (await connectTo(profile)).contexts().flatMap((context) => context.pages());
  if (!page) throw new Error('The Studio has no window');
  // The shell answers `beforeunload`; without a listener, Playwright would dismiss it first.
  page.on('dialog', () => {});
  const [width, height] = size ?? [1280, 800];
  await page.setViewportSize({ width, height });
  // `tsx` wraps named functions in this helper, also those that are serialized into the page.
  await page.addInitScript('globalThis.__name = (value) => value');
  if (!draw) await page.addInitScript(disableDrawing);
  if (beforeLoad) await page.addInitScript(beforeLoad);
  return page;
}
