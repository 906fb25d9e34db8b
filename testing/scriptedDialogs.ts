// Stands in for the user at the shell's dialogs: a test queues the answers, and reads back what was shown.
import type { DesktopWindow, Dialogs, FileDialog, Question } from '#desktop/platform/platform.ts';

export interface ShownDialog extends Partial<FileDialog> {
  readonly kind: 'open' | 'save' | 'folder' | 'question' | 'error';
  readonly suggested?: string;
  readonly start?: string | undefined;
  readonly message?: string;
}

/** A path or a button's label; undefined cancels. A promise keeps the dialog open until it settles. */
export type DialogAnswer = string | undefined | Promise<string | undefined>;

export class ScriptedDialogs implements Dialogs {
  readonly shown: ShownDialog[] = [];
  readonly #answers: DialogAnswer[] = [];

  /** Queues the answers to the next dialogs. A dialog that finds no answer fails its request. */
  answer(...answers: DialogAnswer[]): void {
    this.#answers.push(...answers);
  }

  async error(title: string, message: string): Promise<void> {
    this.shown.push({ kind: 'error', title, message });
  }

  async ask(_: DesktopWindow, { message, buttons, defaultButton }: Question): Promise<number> {
    const label = await this.#show({ kind: 'question', message });
    return label === undefined ? defaultButton : buttons.indexOf(label);
  }

  openFile(_: DesktopWindow, options: FileDialog) {
    return this.#show({ kind: 'open', ...options });
  }

  saveFile(_: DesktopWindow, options: FileDialog & { suggested: string }) {
    return this.#show({ kind: 'save', ...options });
  }

  openFolder(_: DesktopWindow, options: { title: string; start?: string | undefined }) {
    return this.#show({ kind: 'folder', ...options });
  }

  async #show(dialog: ShownDialog): Promise<string | undefined> {
    this.shown.push(dialog);
    if (this.#answers.length === 0) throw new Error(`Unexpected dialog: ${dialog.title ?? dialog.message}`);
    return this.#answers.shift();
  }
}
