// `Desktop` implementation on a running browser: assigns each new page target to the window that requested it.
import { join } from 'node:path';
import type { BrowserProcess } from './browserProcess.ts';
import { BrowserWindow, type PageTarget, type WindowContext } from './browserWindow.ts';
import type { CdpObject } from './devToolsProtocol.ts';
import { BrowserDialogs } from './dialogs/browserDialogs.ts';
import type { Place } from './dialogs/dialogSetup.ts';
import type { PayloadStore } from './payloadStore.ts';
import type { ContentHandler, Desktop, DesktopWindow, Dialogs, Program, WindowOptions } from './platform.ts';
import { fromBrowserUrl } from './privateAddress.ts';
import { onQuitSignal } from './quitSignals.ts';
import type { StorageBackup } from './storageBackup.ts';
import { copyStorage } from './storageCopy.ts';
import { openInSystemBrowser } from './systemBrowser.ts';

/** A window coordinate outside every screen, in pixels. */
const OFF_SCREEN = -32000;

interface DesktopOptions {
  /** Directory of the scripts injected into pages. */
  readonly scripts: string;
  readonly payloads: PayloadStore;
  readonly content: ContentHandler;
  /** Folders that the file dialogs offer besides the user's own. */
  readonly places: readonly Place[];
  readonly storage: StorageBackup;
  readonly launch: (argument: string) => Promise<void>;
  /** Called when the application starts to quit. */
  readonly onQuit: () => void;
}

export class BrowserDesktop implements Desktop {
  readonly dialogs: Dialogs;
  /** Resolves once auto-attach to page targets is enabled. */
  readonly ready: Promise<unknown>;
  readonly launch: (argument: string) => Promise<void>;
  readonly #browser: BrowserProcess;
  readonly #program: Program;
  readonly #windowContext: WindowContext;
  readonly #storage: StorageBackup;
  /** Blank pages not yet assigned to a window; below, windows waiting for a page. */
  readonly #sparePages: PageTarget[] = [];
  readonly #pageWaiters: ((target: PageTarget) => void)[] = [];
  /** How many blank pages are still to come. The browser starts with one. */
  #expectedPages = 1;
  readonly #closed = new Map<string, () => void>();
  readonly #activated = new Set<() => void>();
  readonly #quitRequested = new Set<() => void>();
  readonly #onQuit: () => void;
  #quitting = false;

  constructor(
    browser: BrowserProcess,
    program: Program,
    { scripts, payloads, content, places, storage, launch, onQuit }: DesktopOptions,
  ) {
    this.#browser = browser;
    this.#program = program;
    this.#onQuit = onQuit;
    this.#storage = storage;
    this.launch = launch;
    this.#windowContext = {
      connection: browser.connection,
      pageLink: join(scripts, 'pageLink.js'),
      payloads,
      developerTools: program.developerTools,
      appearance: program.window,
      privateUrl: (url) => fromBrowserUrl(url, program.schemes),
      content,
    };
    const dialogPage = join(scripts, 'dialogPage.js');
    this.dialogs = new BrowserDialogs(browser.connection, dialogPage, () => this.#openPage(), places);
    browser.connection.on('Target.attachedToTarget', (params) => this.#onAttached(params));
    browser.connection.on('Target.detachedFromTarget', ({ sessionId }) =>
      this.#onDetached(String(sessionId)),
    );
    this.ready = browser.connection.send('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      filter: [{ type: 'page' }],
    });
    void browser.ended.then(() => this.#ended());
  }

  async openWindow(options: WindowOptions): Promise<DesktopWindow> {
    const { target, closed } = await this.#openPage();
    if (this.#program.offScreen) await this.#moveOffScreen(target.targetId);
    const window = new BrowserWindow(this.#windowContext, target, options);
    void closed.then(options.events.closed);
    await Promise.all([window.prepare(this.#windowContext), this.#storage.attach(target.session)]);
    if (!this.#program.offScreen) await window.fitScreen();
    return window;
  }

  copyStorage(from: string, to: string): Promise<void> {
    return copyStorage(this.#browser.connection, this.#program.schemes, from, to);
  }

  openExternal(url: string): Promise<void> {
    return openInSystemBrowser(url);
  }

  onActivate(activated: () => void): () => void {
    this.#activated.add(activated);
    return () => {
      this.#activated.delete(activated);
    };
  }

  onQuitRequest(requested: () => void): () => void {
    this.#quitRequested.add(requested);
    const ignoreSignals = onQuitSignal(requested);
    return () => {
      this.#quitRequested.delete(requested);
      ignoreSignals();
    };
  }

  /** Closes the windows as if the operating system had asked for it. */
  requestQuit(): void {
    for (const requested of this.#quitRequested) requested();
  }

  async quit(): Promise<void> {
    this.#quitting = true;
    this.#onQuit();
    // The browser may already have exited with its last window.
    await this.#browser.connection.send('Browser.close').catch(() => {});
    await this.#browser.ended;
  }

  async #openPage(): Promise<{ target: PageTarget; closed: Promise<void> }> {
    const target = this.#sparePages.shift() ?? (await this.#newPage());
    const closed = new Promise<void>((done) => this.#closed.set(target.sessionId, done));
    return { target, closed };
  }

  async #moveOffScreen(targetId: string): Promise<void> {
    const { connection } = this.#browser;
    const { windowId } = await connection.send('Browser.getWindowForTarget', { targetId });
    await connection.send('Browser.setWindowBounds', {
      windowId,
      bounds: { left: OFF_SCREEN, top: OFF_SCREEN },
    });
  }

  #newPage(): Promise<PageTarget> {
    return new Promise((done, failed) => {
      this.#pageWaiters.push(done);
      this.#expectedPages++;
      this.#browser.openWindow().catch((error: unknown) => {
        this.#expectedPages--;
        this.#pageWaiters.splice(this.#pageWaiters.indexOf(done), 1);
        failed(error);
      });
    });
  }

  #onAttached({ sessionId, targetInfo }: CdpObject): void {
    const { targetId, type, url } = targetInfo as { targetId: string; type: string; url: string };
    // Hidden targets are managed by their creator.
    if (type !== 'page') return;
    const session = this.#browser.connection.session(String(sessionId));
    const target = { targetId, session, sessionId: String(sessionId) };
    const isBlank = /^(data:text\/html|about:blank|$)/.test(url);
    if (isBlank && this.#expectedPages > 0) {
      this.#expectedPages--;
      const take = this.#pageWaiters.shift();
      if (take) take(target);
      else this.#sparePages.push(target);
      return;
    }
    session.send('Runtime.runIfWaitingForDebugger').catch(() => {});
    if (/^(devtools|chrome-extension):/.test(url)) return;
    this.#browser.connection.send('Target.closeTarget', { targetId }).catch(() => {});
    // A blank page leads elsewhere, such as to a link that was dropped on a dialog.
    if (isBlank) return;
    // The browser opened a default window: its sign that the user activated it while it had none.
    for (const activated of this.#activated) activated();
  }

  #onDetached(sessionId: string): void {
    this.#browser.connection.removeSessionListeners(sessionId);
    const sparePages = this.#sparePages.findIndex((target) => target.sessionId === sessionId);
    if (sparePages >= 0) this.#sparePages.splice(sparePages, 1);
    this.#closed.get(sessionId)?.();
    this.#closed.delete(sessionId);
  }

  #ended(): void {
    for (const sessionId of [...this.#closed.keys()]) this.#onDetached(sessionId);
    if (!this.#quitting) this.requestQuit();
  }
}
