// One application window: a page of the browser, and what the shell may do with it.
import { randomBytes } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { BINDING, insidePage, type PageSetup } from './page/insidePage.ts';
import type { DesktopWindow, WindowLook, WindowOptions } from './platform.ts';
import { toBrowser } from './privateAddress.ts';
import type { Connection, Session, Values } from './protocol.ts';

/** A page as the browser announces it. */
export interface PageTarget {
  readonly targetId: string;
  readonly sessionId: string;
  readonly session: Session;
}

export interface WindowSurroundings {
  readonly connection: Connection;
  /** Path of the page's side of the link to the shell. */
  readonly pageLink: string;
  readonly developerTools: boolean;
  readonly look: WindowLook;
  /** From the browser's name of an address to its private one. */
  readonly privateUrl: (url: string) => string;
}

interface PageMessage {
  readonly key?: number;
  readonly id?: number;
  readonly name?: string;
  readonly values?: readonly unknown[];
}

export class BrowserWindow implements DesktopWindow {
  readonly #connection: Connection;
  readonly #target: PageTarget;
  readonly #options: WindowOptions;
  readonly #privateUrl: (url: string) => string;
  readonly #channel = randomBytes(16).toString('hex');
  /** Running scripts' contexts → the frame they stand in. */
  readonly #frames = new Map<number, string>();
  #mainContext: number | undefined;
  #url = '';
  /** The shell itself takes the page away: nobody is asked. */
  #leaving = false;

  constructor(surroundings: WindowSurroundings, target: PageTarget, options: WindowOptions) {
    this.#connection = surroundings.connection;
    this.#privateUrl = surroundings.privateUrl;
    this.#target = target;
    this.#options = options;
  }

  get targetId(): string {
    return this.#target.targetId;
  }

  get session(): Session {
    return this.#target.session;
  }

  /** Lays guards and scripts; nothing of the page has run before. */
  async prepare({ pageLink, developerTools, look }: WindowSurroundings): Promise<void> {
    const { session } = this.#target;
    const { events, keys, bridge } = this.#options;
    session.on('Runtime.executionContextCreated', ({ context }) => this.#entered(context as Values));
    session.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
      this.#frames.delete(executionContextId as number);
    });
    session.on('Runtime.executionContextsCleared', () => this.#frames.clear());
    session.on('Runtime.bindingCalled', (call) => {
      if (call.name !== BINDING) return;
      // A page's scripts can garble what it says, and then it gets no answer.
      this.#heard(String(call.payload), call.executionContextId as number).catch(() => {});
    });
    session.on('Page.frameNavigated', ({ frame }) => this.#navigated(frame as Values));
    session.on('Page.windowOpen', ({ url }) => events.wantedWindow(this.#privateUrl(String(url))));
    session.on('Page.javascriptDialogOpening', (question) => this.#asked(question));
    session.on('Fetch.requestPaused', (paused) => this.#guard(paused));
    session.on('Inspector.targetCrashed', () => events.crashed());

    const setup: PageSetup = {
      channel: this.#channel,
      keys: keys.map(({ key, command }) => ({ key, command })),
      developerTools,
      minWidth: look.minWidth,
      minHeight: look.minHeight,
      guardsClosing: events.mayClose !== undefined,
    };
    const [link, script] = await Promise.all([readFile(pageLink, 'utf8'), readFile(bridge, 'utf8')]);
    await Promise.all([
      session.send('Page.enable'),
      session.send('Inspector.enable'),
      session.send('Runtime.enable'),
      session.send('Runtime.addBinding', { name: BINDING }),
      session.send('Page.addScriptToEvaluateOnNewDocument', { source: insidePage(setup, link, script) }),
      // Only documents pause here: everything else a page loads goes straight to its server.
      session.send('Fetch.enable', { patterns: [{ urlPattern: '*', resourceType: 'Document' }] }),
      session.send('Runtime.runIfWaitingForDebugger'),
    ]);
  }

  async load(url: string): Promise<void> {
    const answer = await this.#leave(() => this.session.send('Page.navigate', { url: toBrowser(url) }));
    if (answer.errorText) throw new Error(`${url}: ${answer.errorText}`);
  }

  async reload(): Promise<void> {
    await this.#leave(() => this.session.send('Page.reload', { ignoreCache: true }));
  }

  send(event: string, value: unknown): void {
    if (this.#mainContext !== undefined) this.#tell(this.#mainContext, { event, value });
  }

  async focus(): Promise<void> {
    const { windowId, bounds } = await this.#place();
    if (bounds.windowState === 'minimized') await this.#setState(windowId, 'normal');
    await this.session.send('Page.bringToFront');
  }

  async toggleFullScreen(): Promise<void> {
    const { windowId, bounds } = await this.#place();
    await this.#setState(windowId, bounds.windowState === 'fullscreen' ? 'normal' : 'fullscreen');
  }

  async close(): Promise<void> {
    await this.session.send('Page.close');
  }

  async destroy(): Promise<void> {
    // Unlike `Page.close`, this leaves the page no say.
    await this.#connection.send('Target.closeTarget', { targetId: this.targetId });
  }

  async #place(): Promise<{ windowId: unknown; bounds: Values }> {
    const { windowId, bounds } = await this.#connection.send('Browser.getWindowForTarget', {
      targetId: this.targetId,
    });
    return { windowId, bounds: bounds as Values };
  }

  async #setState(windowId: unknown, windowState: string): Promise<void> {
    await this.#connection.send('Browser.setWindowBounds', { windowId, bounds: { windowState } });
  }

  async #leave(go: () => Promise<Values>): Promise<Values> {
    this.#leaving = true;
    try {
      return await go();
    } finally {
      this.#leaving = false;
    }
  }

  #entered({ id, auxData }: Values): void {
    const { frameId, isDefault } = (auxData ?? {}) as Values;
    if (!isDefault) return;
    this.#frames.set(id as number, String(frameId));
    // The main frame of a page has the page's own id.
    if (frameId === this.targetId) this.#mainContext = id as number;
  }

  #navigated(frame: Values): void {
    if (frame.parentId !== undefined) return;
    this.#url = this.#privateUrl(String(frame.url));
    this.#options.events.loading();
  }

  #asked({ type, hasBrowserHandler }: Values): void {
    // The browser shows a page's own boxes itself; without a screen somebody has to dismiss them.
    if (type !== 'beforeunload' && hasBrowserHandler) return;
    const { mayClose } = this.#options.events;
    const accept = type === 'beforeunload' && (this.#leaving || mayClose === undefined || mayClose());
    this.session.send('Page.handleJavaScriptDialog', { accept }).catch(() => {});
  }

  #guard({ requestId, request, frameId }: Values): void {
    const url = this.#privateUrl(String((request as Values).url));
    const allowed = frameId !== this.targetId || this.#options.events.mayNavigate(url);
    const [method, how] = allowed
      ? ['Fetch.continueRequest', {}]
      : ['Fetch.failRequest', { errorReason: 'Aborted' }];
    // The page may have gone elsewhere meanwhile.
    this.session.send(method, { requestId, ...how }).catch(() => {});
  }

  async #heard(payload: string, context: number): Promise<void> {
    const frame = this.#frames.get(context);
    if (frame === undefined) return;
    const { key, id, name = '', values = [] } = JSON.parse(payload) as PageMessage;
    if (key !== undefined) {
      this.#options.keys[key]?.pressed();
      return;
    }
    const sender = { mainFrame: frame === this.targetId, url: this.#url };
    try {
      this.#tell(context, { id, value: await this.#options.events.request(sender, name, values) });
    } catch (error) {
      this.#tell(context, { id, error: error instanceof Error ? error.message : String(error) });
    }
  }

  #tell(context: number, detail: Values): void {
    const sent = this.session.send('Runtime.callFunctionOn', {
      functionDeclaration: '(type, detail) => { dispatchEvent(new CustomEvent(type, { detail })) }',
      arguments: [{ value: this.#channel }, { value: detail }],
      executionContextId: context,
    });
    // A page that was left hears no answers.
    sent.catch(() => {});
  }
}
