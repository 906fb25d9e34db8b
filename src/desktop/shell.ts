// The shell's start-up, from the command line to the first window.
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { APP_VERSION } from '#core/buildVersion.ts';
import { SCHEMES, serve } from './content.ts';
import { ServerDiscovery } from './discovery/serverDiscovery.ts';
import { copyFormerStorage } from './formerStorage.ts';
import { permissionRule } from './permissionRule.ts';
import type { Desktop, Platform } from './platform/platform.ts';
import { profileFolder } from './profileFolder.ts';
import {
  isMigrationPostponed,
  migrateProfile,
  postponeMigration,
  retryMigration,
} from './profileMigration.ts';
import { GAME, type ProgramKind, STUDIO, windowLook } from './program.ts';
import { RELEASE } from './release.ts';
import { requestHandler } from './requests.ts';
import { messageOf, ShellWindows } from './shellWindows.ts';
import { DesktopUpdates } from './updates.ts';

export interface ShellSettings {
  readonly platform: Platform;
  readonly studio: boolean;
  readonly environment: Readonly<Record<string, string | undefined>>;
  /** The application folder: pages, modules, assets. */
  readonly application: string;
  /** Folder of the bridge scripts. */
  readonly scripts: string;
  /** Writes the build's identity and catalogues anew, in a development build. */
  readonly identify: () => Promise<unknown>;
  /** Brings a development build up to date before a page reloads. */
  readonly refresh: () => Promise<void>;
  /** The program goes on without windows until the person turns to it again, as macOS has it. */
  readonly staysWithoutWindows: boolean;
}

/** Milliseconds after the start at which the program looks for updates once. */
const FIRST_CHECK = 10_000;
const CONTENT_FOLDERS = ['gamemodes', 'maps', 'addons', 'assetpacks'] as const;

/** False when a running shell has taken this launch over. */
export async function startShell(settings: ShellSettings): Promise<boolean> {
  const { platform, studio, environment } = settings;
  const kind = studio ? STUDIO : GAME;
  const { path: profile, former } = profileFolder(studio, platform.packaged, platform.appData, environment);
  const postponed = former !== undefined && isMigrationPostponed(profile);
  if (former !== undefined && !postponed) await bringSettings(profile, () => migrateProfile(former, profile));

  const isNew = !existsSync(profile);
  const launches = new Launches(studio);
  if (!(await platform.lock(profile, () => launches.launched()))) return false;
  // Only now does nobody else use the folder.
  if (former !== undefined && postponed) await bringSettings(profile, () => retryMigration(former, profile));

  let desktop: Desktop | undefined;
  try {
    const starting = startDesktop(settings, kind, profile);
    // Done while the desktop comes up; a failure waits until there is a box to tell it in.
    const identified = platform.packaged ? undefined : Promise.allSettled([settings.identify()]);
    desktop = await starting;
    for (const result of (await identified) ?? []) if (result.status === 'rejected') throw result.reason;
    await run(settings, kind, { path: profile, isNew }, desktop, launches);
  } catch (error) {
    const title = `${kind.name} startup error`;
    if (!desktop) throw new Error(`${title}: ${messageOf(error)}`);
    await desktop.dialogs.error(title, messageOf(error));
    await desktop.quit();
  }
  return true;
}

async function bringSettings(profile: string, bring: () => Promise<unknown>): Promise<void> {
  try {
    await bring();
  } catch (error) {
    console.warn('Profile migration skipped:', messageOf(error));
    await postponeMigration(profile);
  }
}

function startDesktop(
  { platform, environment, application }: ShellSettings,
  kind: ProgramKind,
  profile: string,
): Promise<Desktop> {
  const installed = platform.packaged ? platform.resources : application;
  const contentRoots = Object.fromEntries(CONTENT_FOLDERS.map((name) => [name, join(installed, name)]));
  return platform.start({
    name: kind.name,
    id: kind.id,
    profile,
    window: windowLook(kind, platform.packaged, APP_VERSION),
    schemes: SCHEMES,
    content: (request) => serve(application, request, platform.fetchFile, contentRoots),
    permits: permissionRule(kind.studio),
    offScreen: environment.ZEMBRICK_HIDDEN_WINDOWS === '1',
    developerTools: !platform.packaged,
  });
}

async function run(
  { platform, scripts, refresh, staysWithoutWindows }: ShellSettings,
  kind: ProgramKind,
  profile: { readonly path: string; readonly isNew: boolean },
  desktop: Desktop,
  launches: Launches,
): Promise<void> {
  const development = !platform.packaged;
  const configured = RELEASE.publish !== undefined;
  if (!kind.studio) {
    await copyFormerStorage(desktop, profile).catch((error: unknown) =>
      console.warn('Origin storage migration skipped:', messageOf(error)),
    );
  }
  const updates = new DesktopUpdates({
    development,
    configured,
    updater: development || !configured ? undefined : platform.updater,
  });
  const windows = new ShellWindows({
    kind,
    desktop,
    scripts,
    refresh: development ? refresh : () => Promise.resolve(),
    request: requestHandler({
      studio: kind.studio,
      development,
      desktop,
      updates,
      discovery: new ServerDiscovery(),
    }),
    emptied() {
      if (windows.quitting || !staysWithoutWindows) void desktop.quit();
    },
  });
  updates.on('change', (state) => windows.tell('update', state));
  desktop.onQuitRequest(() => windows.quit());
  desktop.onActivate(() => {
    if (windows.size === 0) void windows.createWindow();
  });
  const first = windows.createWindow();
  launches.open(windows);
  await first;
  if (updates.enabled) setTimeout(() => void updates.check(), FIRST_CHECK).unref();
}

/** Later launches with the same profile: the game opens a window for each, the Studio shows the one it has. */
class Launches {
  readonly #studio: boolean;
  /** Launches from before the first window. */
  #waiting = 0;
  #windows: ShellWindows | undefined;

  constructor(studio: boolean) {
    this.#studio = studio;
  }

  launched(): void {
    if (!this.#windows) this.#waiting++;
    else this.#answer(this.#windows);
  }

  open(windows: ShellWindows): void {
    this.#windows = windows;
    for (; this.#waiting > 0; this.#waiting--) this.#answer(windows);
  }

  #answer(windows: ShellWindows): void {
    const shown = this.#studio ? windows.first() : undefined;
    if (!shown) void windows.createWindow();
    else shown.window?.focus().catch(() => {});
  }
}
