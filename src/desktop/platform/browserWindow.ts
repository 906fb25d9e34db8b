// `DesktopWindow` implementation on one browser page, driven through the DevTools protocol.
import { randomBytes } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { assert } from '#core/checks.ts';
import type { CdpObject, Connection, Session } from './devToolsProtocol.ts';
import { BINDING, type PageSetup, preloadScript } from './page/preloadScript.ts';
import { MAX_INLINE_LENGTH, PAYLOAD_PATH, type PayloadStore } from './payloadStore.ts';
import type { ContentHandler, DesktopWindow, WindowAppearance, WindowOptions } from './platform.ts';
import { browserHost, toBrowserUrl } from './privateAddress.ts';

/** An attached DevTools page target. */
export interface PageTarget {
  readonly targetId: string;
  readonly sessionId: string;
  readonly session: Session;
}

export interface WindowContext {
  readonly connection: Connection;
  /** Path of the page-side IPC script. */
  readonly pageLink: string;
  readonly payloads: PayloadStore;
  readonly developerTools: boolean;
  readonly appearance: WindowAppearance;
  /** Converts a browser URL to its private URL. */
  readonly privateUrl: (url: string) => string;
  readonly content: ContentHandler;
}

interface PageMessage {
  readonly key?: number;
  /** The page called `window.close`. */
  readonly close?: boolean;
  /** The user tried to use the page behind a modal dialog. */
  readonly raiseDialog?: boolean;
  /** The user pressed a key that the browser doesn't count as a user gesture. */
  readonly gesture?: boolean;
  readonly id?: number;
  readonly name?: string;
  readonly values?: readonly unknown[];
  /** In place of a large request: the address of its JSON text. */
  readonly payload?: string;
}

/** Restores the page's window if minimised, raises and focuses it. */
export async function bringToFront(connection: Connection, { targetId, session }: PageTarget): Promise<void> {
  const { windowId, bounds } = await connection.send('Browser.getWindowForTarget', { targetId });
  if ((bounds as CdpObject).windowState === 'minimized') {
    await connection.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } });
  }
  await session.send('Page.bringToFront');
}

export class BrowserWindow implements DesktopWindow {
  readonly #connection: Connection;
  readonly #payloads: PayloadStore;
  readonly #target: PageTarget;
  readonly #options: WindowOptions;
  readonly #privateUrl: (url: string) => string;
  readonly #content: ContentHandler;
  readonly #channel = randomBytes(16).toString('hex');
  /** Execution context id → frame id. */
  readonly #frames = new Map<number, string>();
  #mainContext: number | undefined;
  /** The modal dialogs that are open or opening, the latest last. */
  readonly #dialogs = new Set<Promise<{ readonly target: PageTarget }>>();
  #url = '';
  /** True during a navigation started by the shell, which skips the close confirmation. */
  #navigating = false;

  constructor(windowContext: WindowContext, target: PageTarget, options: WindowOptions) {
    this.#connection = windowContext.connection;
    this.#privateUrl = windowContext.privateUrl;
    this.#content = windowContext.content;
    this.#payloads = windowContext.payloads;
    this.#target = target;
    this.#options = options;
  }

  get targetId(): string {
    return this.#target.targetId;
  }

  get session(): Session {
    return this.#target.session;
  }

  /** Installs the event handlers, the navigation guard and the preload scripts before any page code runs. */
  async prepare({ pageLink, developerTools, appearance }: WindowContext): Promise<void> {
    const { session } = this.#target;
    const { events, keys, bridge } = this.#options;
    session.on('Runtime.executionContextCreated', ({ context }) =>
      this.#onContextCreated(context as CdpObject),
    );
    session.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
      this.#frames.delete(executionContextId as number);
    });
    session.on('Runtime.executionContextsCleared', () => this.#frames.clear());
    session.on('Runtime.bindingCalled', (call) => {
      if (call.name !== BINDING) return;
      // Page scripts can corrupt a message; it then gets no response.
      this.#onPageMessage(String(call.payload), call.executionContextId as number).catch(() => {});
    });
    session.on('Page.frameNavigated', ({ frame }) => this.#onNavigated(frame as CdpObject));
    session.on('Page.loadEventFired', () => this.#forgetHistory());
    session.on('Page.windowOpen', ({ url }) => events.popupRequested(this.#privateUrl(String(url))));
    session.on('Page.javascriptDialogOpening', (question) => this.#onJavaScriptDialog(question));
    session.on('Fetch.requestPaused', (paused) => {
      if (paused.responseErrorReason !== undefined) void this.#answerFailed(paused);
      else if (paused.responseStatusCode !== undefined) this.#continue(paused);
      else this.#guardNavigation(paused);
    });
    session.on('Inspector.targetCrashed', () => events.crashed());

    const setup: PageSetup = {
      channel: this.#channel,
      payloadPath: PAYLOAD_PATH,
      maxInlineLength: MAX_INLINE_LENGTH,
      keys: keys.map(({ key, command }) => ({ key, command })),
      developerTools,
      title: appearance.title,
      minWidth: appearance.minWidth,
      minHeight: appearance.minHeight,
      guardsClosing: events.mayClose !== undefined,
    };
    const [link, script] = await Promise.all([readFile(pageLink, 'utf8'), readFile(bridge, 'utf8')]);
    await Promise.all([
      session.send('Page.enable'),
      session.send('Inspector.enable'),
      session.send('Runtime.enable'),
      session.send('Runtime.addBinding', { name: BINDING }),
      session.send('Page.addScriptToEvaluateOnNewDocument', { source: preloadScript(setup, link, script) }),
      session.send('Fetch.enable', {
        patterns: [
          { urlPattern: '*', resourceType: 'Document' },
          // Files, to read them again if that fails. An event about a large payload would take seconds.
          { urlPattern: `http://${browserHost('*')}/*.*`, requestStage: 'Response' },
        ],
      }),
      session.send('Runtime.runIfWaitingForDebugger'),
    ]);
  }

  async load(url: string): Promise<void> {
    const response = await this.#navigateUnprompted(() =>
      this.session.send('Page.navigate', { url: toBrowserUrl(url) }),
    );
    if (response.errorText) throw new Error(`${url}: ${response.errorText}`);
  }

  async reload(): Promise<void> {
    await this.#navigateUnprompted(() => this.session.send('Page.reload', { ignoreCache: true }));
  }

  send(event: string, value: unknown): void {
    if (this.#mainContext !== undefined) this.#postToPage(this.#mainContext, { event, value });
  }

  focus(): Promise<void> {
    return bringToFront(this.#connection, this.#target);
  }

  /** On Windows, the browser opens a window that is larger than the screen, partly behind the task bar. */
  async fitScreen(): Promise<void> {
    const { result } = await this.session.send('Runtime.evaluate', {
      expression: `({ left: screen.availLeft, top: screen.availTop,
        width: screen.availWidth, height: screen.availHeight })`,
      returnByValue: true,
    });
    const available = (result as CdpObject).value as Record<'width' | 'height', number>;
    const { windowId, bounds } = await this.#getBounds();
    if (Number(bounds.width) <= available.width && Number(bounds.height) <= available.height) return;
    // The size to which the user restores the maximised window.
    await this.#connection.send('Browser.setWindowBounds', { windowId, bounds: available });
    await this.#setState(windowId, 'maximized');
  }

  async toggleFullScreen(): Promise<void> {
    const { windowId, bounds } = await this.#getBounds();
    await this.#setState(windowId, bounds.windowState === 'fullscreen' ? 'normal' : 'fullscreen');
  }

  async close(): Promise<void> {
    await this.session.send('Page.close');
  }

  async destroy(): Promise<void> {
    // Unlike `Page.close`, this skips `beforeunload`.
    await this.#connection.send('Target.closeTarget', { targetId: this.targetId });
  }

  /** Makes a dialog modal: the page ignores input until the returned function is called. */
  openModal(dialog: Promise<{ readonly target: PageTarget }>): () => void {
    const update = () => {
      const blocked = this.#dialogs.size > 0;
      if (this.#mainContext !== undefined) this.#postToPage(this.#mainContext, { blocked });
    };
    this.#dialogs.add(dialog);
    update();
    return () => {
      this.#dialogs.delete(dialog);
      update();
    };
  }

  async #getBounds(): Promise<{ windowId: unknown; bounds: CdpObject }> {
    const { windowId, bounds } = await this.#connection.send('Browser.getWindowForTarget', {
      targetId: this.targetId,
    });
    return { windowId, bounds: bounds as CdpObject };
  }

  async #setState(windowId: unknown, windowState: string): Promise<void> {
    await this.#connection.send('Browser.setWindowBounds', { windowId, bounds: { windowState } });
  }

  async #navigateUnprompted(go: () => Promise<CdpObject>): Promise<CdpObject> {
    this.#navigating = true;
    try {
      return await go();
    } finally {
      this.#navigating = false;
    }
  }

  #onContextCreated({ id, auxData }: CdpObject): void {
    const { frameId, isDefault } = (auxData ?? {}) as CdpObject;
    if (!isDefault) return;
    this.#frames.set(id as number, String(frameId));
    // The main frame's id equals the target id.
    if (frameId === this.targetId) this.#mainContext = id as number;
  }

  #onNavigated(frame: CdpObject): void {
    if (frame.parentId !== undefined) return;
    this.#url = this.#privateUrl(String(frame.url));
    this.#options.events.loading();
  }

  /** Otherwise the mouse's back button would leave the page, and with it a running game or unsaved work. */
  #forgetHistory(): void {
    this.session.send('Page.resetNavigationHistory').catch(() => {});
  }

  #onJavaScriptDialog({ type, hasBrowserHandler }: CdpObject): void {
    // The browser shows `alert` and `confirm` itself, except when headless, where they must be dismissed here.
    if (type !== 'beforeunload' && hasBrowserHandler) return;
    const { mayClose } = this.#options.events;
    const accept = type === 'beforeunload' && (this.#navigating || mayClose === undefined || mayClose());
    this.session.send('Page.handleJavaScriptDialog', { accept }).catch(() => {});
  }

  #guardNavigation({ requestId, request, frameId }: CdpObject): void {
    const url = this.#privateUrl(String((request as CdpObject).url));
    const allowed = frameId !== this.targetId || this.#options.events.mayNavigate(url);
    const [method, how] = allowed
      ? ['Fetch.continueRequest', {}]
      : ['Fetch.failRequest', { errorReason: 'Aborted' }];
    // The request may have been cancelled meanwhile.
    this.session.send(method, { requestId, ...how }).catch(() => {});
  }

  #continue({ requestId }: CdpObject): void {
    this.session.send('Fetch.continueRequest', { requestId }).catch(() => {});
  }

  /**
   * When the computer joins or leaves a network, the browser fails all requests that are waiting, also those to the shell.
   * Without one of its scripts, a page would never start.
   */
  async #answerFailed(failed: CdpObject): Promise<void> {
    const { url, method } = failed.request as { url: string; method: string };
    try {
      const response = await this.#content({ url: this.#privateUrl(url), method });
      await this.session.send('Fetch.fulfillRequest', {
        requestId: failed.requestId,
        responseCode: response.status,
        responseHeaders: [...response.headers].map(([name, value]) => ({ name, value })),
        body: Buffer.from(await response.arrayBuffer()).toString('base64'),
      });
    } catch {
      this.#continue(failed);
    }
  }

  async #onPageMessage(text: string, context: number): Promise<void> {
    const frame = this.#frames.get(context);
    if (frame === undefined) return;
    const message = JSON.parse(text) as PageMessage;
    const { key, close, raiseDialog, gesture, id, payload } = message;
    if (key !== undefined) {
      this.#options.keys[key]?.pressed();
      return;
    }
    if (close) {
      if (frame === this.targetId) await this.close();
      return;
    }
    if (raiseDialog) {
      for (const dialog of this.#dialogs) {
        dialog.then(({ target }) => bringToFront(this.#connection, target)).catch(() => {});
      }
      return;
    }
    if (gesture) {
      await this.session.send('Runtime.evaluate', { expression: '0', userGesture: true });
      return;
    }
    const sender = { mainFrame: frame === this.targetId, url: this.#url };
    try {
      const { name = '', values = [] } = payload === undefined ? message : this.#takeRequest(payload);
      const value = await this.#options.events.request(sender, name, values);
      this.#postToPage(context, { id, ...this.#encodeAnswer(value) });
    } catch (error) {
      this.#postToPage(context, { id, error: error instanceof Error ? error.message : String(error) });
    }
  }

  #takeRequest(address: string): PageMessage {
    const bytes = this.#payloads.take(address);
    assert(bytes, 'The request did not reach the shell');
    return JSON.parse(bytes.toString());
  }

  #encodeAnswer(value: unknown): CdpObject {
    const json = JSON.stringify(value) ?? '';
    return json.length > MAX_INLINE_LENGTH ? { payload: this.#payloads.put(Buffer.from(json)) } : { value };
  }

  #postToPage(context: number, detail: CdpObject): void {
    const sent = this.session.send('Runtime.callFunctionOn', {
      functionDeclaration: '(type, detail) => { dispatchEvent(new CustomEvent(type, { detail })) }',
      arguments: [{ value: this.#channel }, { value: detail }],
      executionContextId: context,
    });
    // Fails if the page has navigated away.
    sent.catch(() => {});
  }
}
