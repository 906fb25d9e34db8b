// The window manager: opens, guards and closes the application's windows.
import { join } from 'node:path';
import { reasonOf } from '#core/reasonOf.ts';
import { ORIGIN, trusted } from './content.ts';
import { openSocialLink } from './externalLinks.ts';
import { createStudioServices, type StudioServices } from './files/studioServices.ts';
import type { Desktop, DesktopWindow, KeyShortcut, Sender, WindowEvents } from './platform/platform.ts';
import type { ProgramKind } from './program.ts';

const UNSAVED_LOST = 'Unsaved changes are lost.';

export interface ShellWindow {
  /** Absent until the desktop has opened it. */
  window?: DesktopWindow;
  /** Present in an open Studio window. */
  files?: StudioServices;
  /** The page has unsaved changes. */
  dirty: boolean;
  /** The unsaved-changes dialog is open. */
  prompting: boolean;
}

interface ShellWindowOptions {
  readonly kind: ProgramKind;
  readonly desktop: Desktop;
  /** The application folder: pages, modules and assets. */
  readonly application: string;
  /** The folder of each package root, by name. */
  readonly roots: Readonly<Record<string, string>>;
  /** Directory of the bridge scripts. */
  readonly scripts: string;
  /** Rebuilds a development build before a page reloads. */
  readonly refresh: () => Promise<void>;
  readonly request: (
    windows: ShellWindows,
    from: ShellWindow,
    sender: Sender,
    name: string,
    values: readonly unknown[],
  ) => unknown;
  readonly onAllClosed: () => void;
}

export class ShellWindows {
  readonly #options: ShellWindowOptions;
  readonly #open = new Set<ShellWindow>();
  /** Set while quitting; cleared if the user cancels. */
  quitting = false;

  constructor(options: ShellWindowOptions) {
    this.#options = options;
  }

  get size(): number {
    return this.#open.size;
  }

  has(window: ShellWindow): boolean {
    return this.#open.has(window);
  }

  first(): ShellWindow | undefined {
    const [first] = this.#open;
    return first;
  }

  async createWindow(): Promise<void> {
    const { desktop, kind, scripts } = this.#options;
    const entry: ShellWindow = { dirty: false, prompting: false };
    this.#open.add(entry);
    try {
      entry.window = await desktop.openWindow({
        bridge: join(scripts, kind.bridge),
        keys: this.#keys(entry),
        events: this.#events(entry),
      });
      if (kind.studio) entry.files = createStudioServices(desktop.dialogs, entry.window, this.#options);
      // A quit may have been requested meanwhile.
      if (this.quitting) await entry.window.close();
      else await entry.window.load(`${ORIGIN}${kind.page}`);
    } catch (error) {
      if (this.quitting || !this.#open.has(entry)) return;
      // A window that never opened fires no `closed` event.
      if (!entry.window) this.#open.delete(entry);
      const message = reasonOf(error);
      console.error('Could not start application:', message);
      await desktop.dialogs.error('Could not start application', message);
    }
  }

  /** Sends an event to every page. */
  broadcast(event: string, value: unknown): void {
    for (const { window } of this.#open) window?.send(event, value);
  }

  async reloadGame(entry: ShellWindow): Promise<void> {
    await this.#options.refresh();
    // The build takes seconds, during which the user may have made an edit.
    if (!entry.dirty) await entry.window?.reload();
  }

  /** Closes all windows as the user would. A window with unsaved changes prompts and can cancel the quit. */
  quit(): void {
    this.quitting = true;
    if (this.#open.size === 0) this.#options.onAllClosed();
    for (const { window } of this.#open) window?.close().catch(() => {});
  }

  #keys(entry: ShellWindow): KeyShortcut[] {
    const reload = (): void => {
      if (entry.dirty) return;
      this.reloadGame(entry).catch((error: unknown) => console.error('Could not reload:', reasonOf(error)));
    };
    return [
      { key: 'f11', pressed: () => void entry.window?.toggleFullScreen().catch(() => {}) },
      { key: 'f5', pressed: reload },
      ...(this.#options.kind.studio ? [{ key: 'r', command: true, pressed: reload }] : []),
    ];
  }

  #events(entry: ShellWindow): WindowEvents {
    const { desktop, kind, request, onAllClosed } = this.#options;
    return {
      mayNavigate: trusted,
      popupRequested: (url) => {
        openSocialLink(url, (allowed) => desktop.openExternal(allowed)).catch(() => {});
      },
      request: (sender, name, values) => request(this, entry, sender, name, values),
      ...(kind.studio ? { mayClose: () => this.#mayClose(entry) } : {}),
      loading: () => {
        entry.dirty = false;
        // The new page starts with a blank map, which must not be saved over the previous page's file.
        void entry.files?.map.newDocument();
      },
      crashed: () => {
        const text = `Close and reopen ${kind.name} to continue. Your saved settings are kept.`;
        const loss = entry.dirty ? ` ${UNSAVED_LOST}` : '';
        entry.dirty = false;
        desktop.dialogs.error(`${kind.windowName} stopped`, text + loss).catch(() => {});
      },
      closed: () => {
        this.#open.delete(entry);
        // Only a crash of the whole browser closes such a window without a question, and it can't show a dialog.
        if (entry.dirty) console.error(`${kind.windowName} stopped. ${UNSAVED_LOST}`);
        if (this.#open.size === 0) onAllClosed();
      },
    };
  }

  #mayClose(entry: ShellWindow): boolean {
    if (!entry.dirty) return true;
    if (!entry.prompting) this.#askToClose(entry).catch(() => {});
    return false;
  }

  async #askToClose(entry: ShellWindow): Promise<void> {
    const { window } = entry;
    if (!window) return;
    entry.prompting = true;
    try {
      const button = await this.#options.desktop.dialogs.ask(window, {
        message: 'This Studio project has unsaved changes.',
        detail: 'Return to Studio to save your work, or discard changes and close.',
        buttons: ['Keep editing', 'Discard and close'],
        defaultButton: 0,
      });
      if (button === 1) {
        entry.dirty = false;
        await window.destroy();
      } else this.quitting = false;
    } finally {
      entry.prompting = false;
    }
  }
}
