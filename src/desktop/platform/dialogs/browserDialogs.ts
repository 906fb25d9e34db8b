// Shows dialogs in separate windows, so that the requesting page can neither read them nor press their buttons.
import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { setTimeout as sleep } from 'node:timers/promises';
import type { BrowserWindow, PageTarget } from '../browserWindow.ts';
import type { CdpObject, Connection } from '../devToolsProtocol.ts';
import type { DesktopWindow, Dialogs, FileDialog, Question } from '../platform.ts';
import {
  DIALOG_BINDING,
  type DialogReply,
  type DialogRequest,
  type DialogSetup,
  type Place,
} from './dialogSetup.ts';
import { type ChooserOptions, FileChooser } from './fileChooser.ts';

interface OpenPage {
  readonly target: PageTarget;
  readonly closed: Promise<void>;
}

const SIZES = { message: [500, 230], open: [760, 540], save: [760, 540], folder: [760, 540] } as const;

/** Handles a dialog page's request: returns a reply, or the final result, which closes the dialog. */
type DialogHandler<T> = (request: DialogRequest) => Promise<{ reply: DialogReply } | { result: T }>;

export class BrowserDialogs implements Dialogs {
  readonly #connection: Connection;
  readonly #script: string;
  readonly #openPage: () => Promise<OpenPage>;
  readonly #places: readonly Place[];
  /** The folder where the last file was chosen, apart from installed packages. */
  #lastFolder: string | undefined;

  constructor(
    connection: Connection,
    script: string,
    openPage: () => Promise<OpenPage>,
    places: readonly Place[],
  ) {
    this.#connection = connection;
    this.#script = script;
    this.#openPage = openPage;
    this.#places = places;
  }

  async error(title: string, message: string): Promise<void> {
    await this.#message(undefined, {
      kind: 'message',
      title,
      message,
      detail: '',
      buttons: ['OK'],
      defaultButton: 0,
    });
  }

  async ask(window: DesktopWindow, question: Question): Promise<number> {
    return this.#message(window, { kind: 'message', title: '', ...question });
  }

  openFile(window: DesktopWindow, { title, filter }: FileDialog): Promise<string | undefined> {
    return this.#choose(window, { kind: 'open', title, filter, last: this.#lastFolder });
  }

  saveFile(
    window: DesktopWindow,
    { title, filter, suggested }: FileDialog & { suggested: string },
  ): Promise<string | undefined> {
    return this.#choose(window, { kind: 'save', title, filter, suggested, last: this.#lastFolder });
  }

  async openFolder(
    window: DesktopWindow,
    { title, start }: { title: string; start?: string | undefined },
  ): Promise<string | undefined> {
    const last = this.#lastFolder;
    if (start === undefined || !existsSync(start)) {
      return this.#choose(window, { kind: 'folder', title, last });
    }
    const chosen = await this.#choose(window, { kind: 'folder', title, last: start });
    // The user's own files stay where they were.
    this.#lastFolder = last;
    return chosen;
  }

  async #message(
    window: DesktopWindow | undefined,
    setup: DialogSetup & { kind: 'message' },
  ): Promise<number> {
    const pressed = await this.#show<number>(window, setup, async (request) => ({
      result: 'button' in request ? request.button : setup.defaultButton,
    }));
    return pressed ?? setup.defaultButton;
  }

  async #choose(window: DesktopWindow, options: ChooserOptions): Promise<string | undefined> {
    const chooser = new FileChooser(options, this.#places);
    const path = await this.#show<string | undefined>(window, await chooser.setup(), (request) =>
      chooser.handleRequest(request),
    );
    // After a map was saved into its package, the next project would land there, too.
    const isPackage = this.#places.some((place) => chooser.folder.startsWith(place.path));
    if (path !== undefined && !isPackage) this.#lastFolder = chooser.folder;
    return path;
  }

  /** Resolves to the result, or undefined if the window was closed without one. */
  async #show<T>(
    parent: DesktopWindow | undefined,
    setup: DialogSetup,
    handler: DialogHandler<T>,
  ): Promise<T | undefined> {
    const owner = parent as BrowserWindow | undefined;
    const opening = this.#openPage();
    const release = owner?.openModal(opening);
    try {
      const [{ target, closed }, script] = await Promise.all([opening, readFile(this.#script, 'utf8')]);
      const { session, targetId } = target;
      const completed = new Promise<T>((done, failed) => {
        const respond = async (payload: unknown): Promise<void> => {
          const { id, request } = JSON.parse(String(payload)) as { id: number; request: DialogRequest };
          const response = await handler(request);
          if ('result' in response) return done(response.result);
          const text = JSON.stringify({ id, reply: response.reply });
          session
            .send('Runtime.evaluate', {
              expression: `dispatchEvent(new CustomEvent('reply', { detail: ${text} }))`,
            })
            .catch(() => {});
        };
        session.on('Runtime.bindingCalled', ({ payload }) => void respond(payload).catch(failed));
      });
      // The placeholder page may be about to load, loading or loaded: the script runs in it once.
      const source = `if (location.protocol === 'data:' && !globalThis.isDialog) {
        globalThis.isDialog = true;
        const draw = () => { const setup = ${JSON.stringify(setup)};\n${script}\n};
        if (document.readyState === 'loading') addEventListener('DOMContentLoaded', draw);
        else draw();
      }`;
      // Fails if the dialog is answered meanwhile.
      this.#centerOnOwner(owner, targetId, SIZES[setup.kind]).catch(() => {});
      await Promise.all([
        session.send('Page.enable'),
        session.send('Runtime.enable'),
        session.send('Runtime.addBinding', { name: DIALOG_BINDING }),
        session.send('Page.addScriptToEvaluateOnNewDocument', { source }),
        session.send('Runtime.runIfWaitingForDebugger'),
        session.send('Runtime.evaluate', { expression: source }),
      ]);
      const close = () => this.#connection.send('Target.closeTarget', { targetId }).catch(() => {});
      return await Promise.race([completed, closed.then(() => undefined)]).finally(close);
    } finally {
      release?.();
    }
  }

  async #centerOnOwner(
    owner: BrowserWindow | undefined,
    targetId: string,
    size: readonly [number, number],
  ): Promise<void> {
    const { windowId, bounds } = await this.#connection.send('Browser.getWindowForTarget', { targetId });
    const under = owner
      ? (await this.#connection.send('Browser.getWindowForTarget', { targetId: owner.targetId })).bounds
      : bounds;
    const { left = 0, top = 0, width: w = size[0], height: h = size[1] } = under as Record<string, number>;
    // With large text, a laptop's screen is smaller than the dialog, whose buttons would lie below it.
    const [width, height] = [Math.min(size[0], w), Math.min(size[1], h)];
    const place: CdpObject = {
      left: Math.round(left + (w - width) / 2),
      top: Math.round(top + (h - height) / 3),
      width,
      height,
    };
    // A dialog opens as large as a main window, and some window managers maximise what is larger than the screen. The
    // first try only ends that, and the size from before comes back.
    for (let tries = 0; tries < 20; tries++) {
      await this.#connection.send('Browser.setWindowBounds', { windowId, bounds: place });
      await sleep(50);
      const now = await this.#connection.send('Browser.getWindowForTarget', { targetId });
      // Enlarged screens round sizes.
      if (Math.abs(Number((now.bounds as CdpObject).width) - width) < 3) return;
    }
  }
}
