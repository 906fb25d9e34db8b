// The running browser as a desktop: gives every page that opens to the window it was opened for.
import { join } from 'node:path';
import type { BrowserProcess } from './browserProcess.ts';
import { BrowserWindow, type PageTarget, type WindowSurroundings } from './browserWindow.ts';
import { BrowserDialogs } from './dialogs/browserDialogs.ts';
import type { Desktop, DesktopWindow, Dialogs, Program, WindowOptions } from './platform.ts';
import { fromBrowser } from './privateAddress.ts';
import type { Values } from './protocol.ts';
import { copyStorage } from './storageCopy.ts';
import { openInSystemBrowser } from './systemBrowser.ts';

/** Screen position, in pixels, that no screen reaches. */
const OFF_SCREEN = -32000;

export interface DesktopOptions {
  /** Folder of the scripts that run inside pages. */
  readonly scripts: string;
  readonly launch: (argument: string) => Promise<void>;
  /** The program ends now. */
  readonly leaving: () => void;
}

export class BrowserDesktop implements Desktop {
  readonly dialogs: Dialogs;
  /** Settles when pages are announced. */
  readonly ready: Promise<unknown>;
  readonly launch: (argument: string) => Promise<void>;
  readonly #browser: BrowserProcess;
  readonly #program: Program;
  readonly #surroundings: WindowSurroundings;
  /** Pages with the empty page that no window has taken yet, and windows that wait for one. */
  readonly #spare: PageTarget[] = [];
  readonly #wanted: ((target: PageTarget) => void)[] = [];
  readonly #closed = new Map<string, () => void>();
  readonly #activated = new Set<() => void>();
  readonly #quitRequested = new Set<() => void>();
  readonly #leaving: () => void;
  #quitting = false;

  constructor(browser: BrowserProcess, program: Program, { scripts, launch, leaving }: DesktopOptions) {
    this.#browser = browser;
    this.#program = program;
    this.#leaving = leaving;
    this.launch = launch;
    this.#surroundings = {
      connection: browser.connection,
      pageLink: join(scripts, 'pageLink.js'),
      developerTools: program.developerTools,
      look: program.window,
      privateUrl: (url) => fromBrowser(url, program.schemes),
    };
    this.dialogs = new BrowserDialogs(browser.connection, join(scripts, 'dialogPage.js'), () =>
      this.#openPage(),
    );
    browser.connection.on('Target.attachedToTarget', (params) => this.#attached(params));
    browser.connection.on('Target.detachedFromTarget', ({ sessionId }) => this.#gone(String(sessionId)));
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
    const window = new BrowserWindow(this.#surroundings, target, options);
    void closed.then(options.events.closed);
    await window.prepare(this.#surroundings);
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
    const heard = () => requested();
    process.on('SIGINT', heard).on('SIGTERM', heard);
    return () => {
      this.#quitRequested.delete(requested);
      process.off('SIGINT', heard).off('SIGTERM', heard);
    };
  }

  async quit(): Promise<void> {
    this.#quitting = true;
    this.#leaving();
    // The browser may be gone by itself, after its last window.
    await this.#browser.connection.send('Browser.close').catch(() => {});
    await this.#browser.ended;
  }

  async #openPage(): Promise<{ target: PageTarget; closed: Promise<void> }> {
    const target = this.#spare.shift() ?? (await this.#newPage());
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
      this.#wanted.push(done);
      this.#browser.openWindow().catch((error: unknown) => {
        this.#wanted.splice(this.#wanted.indexOf(done), 1);
        failed(error);
      });
    });
  }

  #attached({ sessionId, targetInfo }: Values): void {
    const { targetId, type, url } = targetInfo as { targetId: string; type: string; url: string };
    // Whoever made a hidden page looks after it.
    if (type !== 'page') return;
    const session = this.#browser.connection.session(String(sessionId));
    const target = { targetId, session, sessionId: String(sessionId) };
    if (/^(data:text\/html|about:blank|$)/.test(url)) {
      const take = this.#wanted.shift();
      if (take) take(target);
      else this.#spare.push(target);
      return;
    }
    session.send('Runtime.runIfWaitingForDebugger').catch(() => {});
    if (/^(devtools|chrome-extension):/.test(url)) return;
    // The browser's own new window: how it shows that the person turned to it while it had none.
    this.#browser.connection.send('Target.closeTarget', { targetId }).catch(() => {});
    for (const activated of this.#activated) activated();
  }

  #gone(sessionId: string): void {
    this.#browser.connection.forget(sessionId);
    const spare = this.#spare.findIndex((target) => target.sessionId === sessionId);
    if (spare >= 0) this.#spare.splice(spare, 1);
    this.#closed.get(sessionId)?.();
    this.#closed.delete(sessionId);
  }

  #ended(): void {
    for (const sessionId of [...this.#closed.keys()]) this.#gone(sessionId);
    if (!this.#quitting) for (const requested of this.#quitRequested) requested();
  }
}
