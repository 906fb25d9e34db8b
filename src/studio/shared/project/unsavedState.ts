import type { StudioPage } from '../page/studioPage.ts';

/**
 * The fields that hand their text to the project, or to a draft, when they lose the focus. Those of the test rooms lie on
 * the viewport.
 */
const PROJECT_FIELDS = ':is(.side-panel, .hud-inspector, dialog) input:is([type=text], [type=number])';

/** Whether a page has unsaved changes. The shell, or else the browser, asks before they are lost. */
export class UnsavedState {
  /** Counts changes, so that an edit made during a save still counts as unsaved. */
  revision = 0;
  /** Whether the project differs from its file. */
  changed = false;
  readonly page: StudioPage;
  #isLeaving = false;
  /** The field with the focus, and its text before and after the typing. */
  #typing: { readonly field: HTMLInputElement; readonly before: string; typed: string } | undefined;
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
    return this.changed || this.page.drafts.edited || this.#isTyping;
  }

  /**
   * Counts typed text as unsaved: it reaches the project later, but the window may close before. Call it after `mountPage`,
   * so that a dialog's draft is gone when this looks.
   */
  listenForTyping(fields = PROJECT_FIELDS): void {
    const update = (): void => {
      if (this.dirty === this.#reported) return;
      this.#report();
      this.page.redraw();
    };
    document.addEventListener('focusin', ({ target }) => {
      const field = target as HTMLInputElement;
      this.#typing = field.matches(fields) ? { field, before: field.value, typed: field.value } : undefined;
    });
    document.addEventListener('input', ({ target }) => {
      if (this.#typing?.field === target) this.#typing.typed = this.#typing.field.value;
      update();
    });
    document.addEventListener('focusout', () => {
      this.#typing = undefined;
      update();
    });
    this.page.subscribe(update);
  }

  /** Whether the focused field holds text that it has not handed over. */
  get #isTyping(): boolean {
    if (!this.#typing) return false;
    const { field, before, typed } = this.#typing;
    return field.isConnected && field.value === typed && typed !== before;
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
    this.#report();
  }

  #report(): void {
    this.#reported = this.dirty;
    globalThis.zembrickStudio?.dirty(this.#reported);
  }
}
