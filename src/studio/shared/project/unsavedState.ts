import type { StudioPage } from '../page/studioPage.ts';

/** The fields where text of the project is typed; those of the test rooms lie on the viewport. */
const PROJECT_TEXT =
  ':is(.side-panel, .hud-inspector, dialog) :is(textarea, input[type=text], input[type=number])';

/** These fields hold their text until it is applied. The others hand it over when they lose the focus. */
const KEPT_TEXT = 'textarea, dialog input';

type TextControl = HTMLInputElement | HTMLTextAreaElement;

/** Whether a page has unsaved changes. The shell, or else the browser, asks before they are lost. */
export class UnsavedState {
  /** Counts changes, so that an edit made during a save still counts as unsaved. */
  revision = 0;
  /** Whether the project differs from its file. */
  changed = false;
  protected readonly page: StudioPage;
  #isLeaving = false;
  /** The text of each entered field, before and after the typing. */
  readonly #entered = new Map<TextControl, { readonly before: string; typed: string }>();
  /** What the shell was told. */
  #reported = false;

  constructor(page: StudioPage) {
    this.page = page;
    if (globalThis.zembrickStudio) return;
    window.addEventListener('beforeunload', (event) => {
      if (this.dirty && !this.#isLeaving) event.preventDefault();
    });
  }

  /** Whether closing the window would lose anything. */
  get dirty(): boolean {
    return this.changed || [...this.#entered.keys()].some((field) => this.#holdsTyping(field));
  }

  /** Counts typed text as unsaved: it reaches the project later, but the window may close before. */
  listenForTyping(fields = PROJECT_TEXT): void {
    const update = (): void => {
      if (this.dirty === this.#reported) return;
      this.#report();
      this.page.redraw();
    };
    document.addEventListener('focusin', ({ target }) => {
      const field = target as TextControl;
      if (!field.matches(fields) || (field.matches(KEPT_TEXT) && this.#holdsTyping(field))) return;
      this.#entered.set(field, { before: field.value, typed: field.value });
    });
    document.addEventListener('input', ({ target }) => {
      const field = target as TextControl;
      const text = this.#entered.get(field);
      if (text) text.typed = field.value;
      update();
    });
    document.addEventListener('focusout', update);
    // A dialog may have closed.
    this.page.subscribe(update);
  }

  /** Whether a field still holds typed text that the project has not. */
  #holdsTyping(field: TextControl): boolean {
    const text = this.#entered.get(field);
    const isKept = field === document.activeElement || field.matches(KEPT_TEXT);
    return isKept && field.isConnected && field.value === text?.typed && text.typed !== text.before;
  }

  /** Records a change, which outdates a shown failure. It doesn't redraw: the guards of `StudioPage` do. */
  mark(): void {
    this.revision++;
    this.page.forgetFailure();
    this.#setChanged(true);
  }

  markClean(): void {
    this.revision++;
    this.#setChanged(false);
  }

  /** Call when a save of the text taken at `revision` has finished. */
  markSaved(revision: number): void {
    if (revision === this.revision) this.#setChanged(false);
  }

  /** True if nothing is unsaved, or the user agrees to lose it. */
  async mayDiscard(question: string): Promise<boolean> {
    return !this.dirty || this.page.confirm(question);
  }

  /** Opens the workspace chooser, after `mayDiscard`. */
  async leave(question: string): Promise<void> {
    if (!(await this.mayDiscard(question))) return;
    this.#isLeaving = true;
    globalThis.zembrickStudio?.dirty(false);
    location.assign(location.pathname);
  }

  #setChanged(changed: boolean): void {
    this.changed = changed;
    if (!changed) {
      for (const field of this.#entered.keys())
        if (field !== document.activeElement) this.#entered.delete(field);
    }
    this.#report();
  }

  #report(): void {
    this.#reported = this.dirty;
    globalThis.zembrickStudio?.dirty(this.#reported);
  }
}
