// The shell's start-up, from the command line to the first window.
import { existsSync } from 'node:fs';
import { contentRoots, installedFolder } from '#content/packages/contentRoots.node.ts';
import { APP_VERSION } from '#core/buildVersion.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { SCHEMES, serve } from './content.ts';
import { ServerDiscovery } from './discovery/serverDiscovery.ts';
import { migrateLegacyStorage } from './legacyStorage.ts';
import { permissionRule } from './permissionRule.ts';
import { fileErrorMessage } from './platform/fileErrors.ts';
import type { Desktop, Platform } from './platform/platform.ts';
import { profileFolder } from './profileFolder.ts';
import {
  isMigrationPostponed,
  migrateProfile,
  postponeMigration,
  retryMigration,
} from './profileMigration.ts';
import { GAME, type ProgramKind, STUDIO, windowAppearance } from './program.ts';
import { requestHandler } from './requests.ts';
import { ShellWindows } from './shellWindows.ts';
import { DesktopUpdates } from './updates.ts';

/**
 * What start-up needs from its surroundings is passed in here, the environment variables included,
 * so a caller can replace any of it.
 */
export interface ShellSettings {
  readonly platform: Platform;
  readonly studio: boolean;
  readonly environment: Readonly<Record<string, string | undefined>>;
  /** The application folder: pages, modules and assets. */
  readonly application: string;
  /** Directory of the bridge scripts. */
  readonly scripts: string;
  /** Regenerates the build identity and catalogues; development builds only. */
  readonly identify: () => Promise<unknown>;
  /** Rebuilds a development build before a page reloads. */
  readonly refresh: () => Promise<void>;
  /** Keeps the application running after its last window closes, as is usual on macOS. */
  readonly staysWithoutWindows: boolean;
}

/** Delay of the one automatic update check after start-up. */
const UPDATE_CHECK_DELAY_MS = 10_000;

/** Returns false if this launch was handed over to a running instance. */
export async function startShell(settings: ShellSettings): Promise<boolean> {
  const { platform, studio, environment } = settings;
  const kind = studio ? STUDIO : GAME;
  const { path: profile, legacy } = profileFolder(studio, platform.packaged, platform.appData, environment);
  // A migration that failed earlier isn't tried again here but after the lock is taken, since it
  // changes a profile that may be in use. A first migration runs right away.
  const postponed = legacy !== undefined && isMigrationPostponed(profile);
  if (legacy !== undefined && !postponed) await tryMigration(profile, () => migrateProfile(legacy, profile));

  // Has to be read before the platform starts, which creates the folder, and after a first
  // migration, whose result counts as an existing profile.
  const isNew = !existsSync(profile);
  // Created before the lock is requested, because another launch can be reported as soon as the
  // lock is held, long before there are windows.
  const launches = new LaunchQueue(studio);
  if (!(await platform.lock(profile, () => launches.launched()))) return false;
  // The retry needs the profile lock.
  if (legacy !== undefined && postponed) await tryMigration(profile, () => retryMigration(legacy, profile));

  // Declared outside the `try` so that the `catch` can tell whether a desktop exists to show the
  // error.
  let desktop: Desktop | undefined;
  try {
    const starting = startDesktop(settings, kind, profile);
    // Runs in parallel with the desktop's start-up; an error is held until a dialog can show it.
    const identified = platform.packaged ? undefined : Promise.allSettled([settings.identify()]);
    desktop = await starting;
    // `allSettled` never rejects, so a failed `identify` waits here as a value instead of becoming
    // an unhandled rejection while the desktop starts. Packaged builds have no results to go
    // through.
    for (const result of (await identified) ?? []) if (result.status === 'rejected') throw result.reason;
    await run(settings, kind, { path: profile, isNew }, desktop, launches);
  } catch (error) {
    const [title, message] = [`${kind.name} startup error`, fileErrorMessage(error)];
    // Without a desktop there is no dialog, so the caller gets the error. Otherwise it is shown,
    // the application quits, and the function still returns true because this launch wasn't handed
    // over.
    if (!desktop) throw new Error(`${title}: ${message}`);
    await desktop.dialogs.error(title, message);
    await desktop.quit();
  }
  return true;
}

/**
 * A failed migration doesn't stop the start: it is logged and marked as postponed, which sends the
 * next start down the retry path.
 */
async function tryMigration(profile: string, migrate: () => Promise<unknown>): Promise<void> {
  try {
    await migrate();
  } catch (error) {
    console.warn('Profile migration skipped:', reasonOf(error));
    await postponeMigration(profile);
  }
}

/**
 * Packaged builds take the roots from the platform's resources, development builds from the folder
 * derived from `application`. Page content and Studio services both use this, so they see the same
 * packages.
 */
const packageRoots = (platform: Platform, application: string) =>
  contentRoots(platform.packaged ? platform.resources : installedFolder(application));

function startDesktop(
  { platform, environment, application }: ShellSettings,
  kind: ProgramKind,
  profile: string,
): Promise<Desktop> {
  // Worked out once here and reused for each content request.
  const roots = packageRoots(platform, application);
  return platform.start({
    name: kind.name,
    id: kind.id,
    profile,
    window: windowAppearance(kind, platform.packaged, APP_VERSION),
    schemes: SCHEMES,
    content: (request) => serve(application, request, platform.fetchFile, roots),
    permits: permissionRule(kind.studio),
    offScreen: environment.ZEMBRICK_HIDDEN_WINDOWS === '1',
    developerTools: !platform.packaged,
  });
}

async function run(
  { platform, application, scripts, refresh, staysWithoutWindows }: ShellSettings,
  kind: ProgramKind,
  profile: { readonly path: string; readonly isNew: boolean },
  desktop: Desktop,
  launches: LaunchQueue,
): Promise<void> {
  const development = !platform.packaged;
  // Awaited before any window opens, so the first page finds its storage already copied. A failure
  // costs the old data for this start but not the start itself.
  if (!kind.studio) {
    await migrateLegacyStorage(desktop, profile).catch((error: unknown) =>
      console.warn('Origin storage migration skipped:', reasonOf(error)),
    );
  }
  const updates = new DesktopUpdates({
    development,
    configured: platform.updater !== undefined,
    updater: platform.updater,
  });
  const windows = new ShellWindows({
    kind,
    desktop,
    application,
    roots: packageRoots(platform, application),
    scripts,
    refresh: development ? refresh : () => Promise.resolve(),
    request: requestHandler({
      studio: kind.studio,
      development,
      desktop,
      updates,
      discovery: new ServerDiscovery(),
    }),
    // Runs after `windows` has been assigned, although it is defined inside its constructor call.
    // Checking `quitting` makes a requested quit end the application even where it would otherwise
    // stay without windows.
    onAllClosed() {
      if (windows.quitting || !staysWithoutWindows) void desktop.quit();
    },
  });
  updates.on('change', (state) => windows.broadcast('update', state));
  desktop.onQuitRequest(() => windows.quit());
  desktop.onActivate(() => {
    if (windows.size === 0) void windows.createWindow();
  });
  // Not awaited yet: createWindow registers its entry before its first await, so the queued
  // launches handled next already find a first window. Launches that arrive while the page loads
  // then go straight to the window manager.
  const first = windows.createWindow();
  launches.open(windows);
  await first;
  // `unref` keeps the pending check from holding the process open after a quit.
  if (updates.enabled) setTimeout(() => void updates.check(), UPDATE_CHECK_DELAY_MS).unref();
}

/** Handles second-instance launches: the game opens another window, the Studio focuses its existing one. */
class LaunchQueue {
  readonly #studio: boolean;
  /** Launches queued before the first window opened. */
  #waiting = 0;
  /**
   * Unset until open() is called; this is what decides whether a launch is counted or handled.
   */
  #windows: ShellWindows | undefined;

  constructor(studio: boolean) {
    this.#studio = studio;
  }

  launched(): void {
    if (!this.#windows) this.#waiting++;
    else this.#handleLaunch(this.#windows);
  }

  open(windows: ShellWindows): void {
    // Set before the queue is worked off, so a further launch is handled directly and not added to
    // the count. With two waiting, the loop handles two and ends at 0.
    this.#windows = windows;
    for (; this.#waiting > 0; this.#waiting--) this.#handleLaunch(windows);
  }

  /**
   * A Studio window that is still opening has an entry but no `window` yet. It then needs neither
   * a focus nor a second window, so nothing happens.
   */
  #handleLaunch(windows: ShellWindows): void {
    const shown = this.#studio ? windows.first() : undefined;
    if (!shown) void windows.createWindow();
    else shown.window?.focus().catch(() => {});
  }
}
