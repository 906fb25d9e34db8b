// Dialogs as small windows of their own: the page that asked for one can neither see it nor press its buttons.
import { readFile } from 'node:fs/promises';
import type { BrowserWindow, PageTarget } from '../browserWindow.ts';
import type { DesktopWindow, Dialogs, FileDialog, Question } from '../platform.ts';
import type { Connection, Values } from '../protocol.ts';
import { DIALOG_BINDING, type DialogReply, type DialogRequest, type DialogSetup } from './dialogSetup.ts';
import { FileChooser } from './fileChooser.ts';

interface OpenPage {
  readonly target: PageTarget;
  readonly closed: Promise<void>;
}

const SIZES = { message: [500, 230], open: [760, 540], save: [760, 540], folder: [760, 540] } as const;

/** Answers what the page asks for while it is open; gives the dialog's result once there is one. */
type Talk<T> = (request: DialogRequest) => Promise<{ reply: DialogReply } | { result: T }>;

export class BrowserDialogs implements Dialogs {
  readonly #connection: Connection;
  readonly #script: string;
  readonly #openPage: () => Promise<OpenPage>;
  /** The folder where the last file was chosen. */
  #lastFolder: string | undefined;

  constructor(connection: Connection, script: string, openPage: () => Promise<OpenPage>) {
    this.#connection = connection;
    this.#script = script;
    this.#openPage = openPage;
  }

  async error(title: string, message: string): Promise<void> {
    await this.#message(undefined, {
      kind: 'message',
      title,
      message,
      detail: '',
      buttons: ['OK'],
      standard: 0,
    });
  }

  async ask(window: DesktopWindow, question: Question): Promise<number> {
    return this.#message(window, { kind: 'message', title: '', ...question });
  }

  openFile(window: DesktopWindow, { title, filter }: FileDialog): Promise<string | undefined> {
    return this.#choose(window, new FileChooser({ kind: 'open', title, filter, last: this.#lastFolder }));
  }

  saveFile(
    window: DesktopWindow,
    { title, filter, suggested }: FileDialog & { suggested: string },
  ): Promise<string | undefined> {
    return this.#choose(
      window,
      new FileChooser({ kind: 'save', title, filter, suggested, last: this.#lastFolder }),
    );
  }

  openFolder(window: DesktopWindow, { title }: { title: string }): Promise<string | undefined> {
    return this.#choose(window, new FileChooser({ kind: 'folder', title, last: this.#lastFolder }));
  }

  async #message(
    window: DesktopWindow | undefined,
    setup: DialogSetup & { kind: 'message' },
  ): Promise<number> {
    const pressed = await this.#show<number>(window, setup, async (request) => ({
      result: 'button' in request ? request.button : setup.standard,
    }));
    return pressed ?? setup.standard;
  }

  async #choose(window: DesktopWindow, chooser: FileChooser): Promise<string | undefined> {
    const path = await this.#show<string | undefined>(window, chooser.setup(), (request) =>
      chooser.answer(request),
    );
    if (path !== undefined) this.#lastFolder = chooser.folder;
    return path;
  }

  /** The result, or nothing when the window was closed without one. */
  async #show<T>(
    parent: DesktopWindow | undefined,
    setup: DialogSetup,
    talk: Talk<T>,
  ): Promise<T | undefined> {
    const owner = parent as BrowserWindow | undefined;
    const release = await this.#block(owner);
    try {
      const [{ target, closed }, script] = await Promise.all([
        this.#openPage(),
        readFile(this.#script, 'utf8'),
      ]);
      const { session, targetId } = target;
      const answered = new Promise<T>((done) => {
        session.on('Runtime.bindingCalled', async ({ payload }) => {
          const { id, request } = JSON.parse(String(payload)) as { id: number; request: DialogRequest };
          const answer = await talk(request);
          if ('result' in answer) return done(answer.result);
          const text = JSON.stringify({ id, reply: answer.reply });
          session
            .send('Runtime.evaluate', {
              expression: `dispatchEvent(new CustomEvent('reply', { detail: ${text} }))`,
            })
            .catch(() => {});
        });
      });
      const draw = `() => { const setup = ${JSON.stringify(setup)};\n${script}\n}`;
      await Promise.all([
        session.send('Page.enable'),
        session.send('Runtime.enable'),
        session.send('Runtime.addBinding', { name: DIALOG_BINDING }),
        session.send('Page.addScriptToEvaluateOnNewDocument', {
          source: `addEventListener('DOMContentLoaded', ${draw})`,
        }),
        session.send('Runtime.runIfWaitingForDebugger'),
        this.#place(owner, targetId, SIZES[setup.kind]),
      ]);
      // A new page of its own: the window's empty one may stand there already, or may not yet.
      await session.send('Page.navigate', { url: 'data:text/html,<!doctype html>' });
      const result = await Promise.race([answered, closed.then(() => undefined)]);
      await this.#connection.send('Target.closeTarget', { targetId }).catch(() => {});
      return result;
    } finally {
      release();
    }
  }

  /** The window underneath takes no keys and clicks until the dialog is gone. */
  async #block(owner: BrowserWindow | undefined): Promise<() => void> {
    if (!owner) return () => {};
    const ignore = (on: boolean) => owner.session.send('Input.setIgnoreInputEvents', { ignore: on });
    await ignore(true);
    return () => {
      ignore(false).catch(() => {});
    };
  }

  async #place(
    owner: BrowserWindow | undefined,
    targetId: string,
    [width, height]: readonly [number, number],
  ): Promise<void> {
    const { windowId, bounds } = await this.#connection.send('Browser.getWindowForTarget', { targetId });
    const under = owner
      ? (await this.#connection.send('Browser.getWindowForTarget', { targetId: owner.targetId })).bounds
      : bounds;
    const { left = 0, top = 0, width: w = width, height: h = height } = under as Record<string, number>;
    await this.#connection.send('Browser.setWindowBounds', {
      windowId,
      bounds: {
        left: Math.round(left + (w - width) / 2),
        top: Math.round(top + (h - height) / 3),
        width,
        height,
      } satisfies Values,
    });
  }
}
