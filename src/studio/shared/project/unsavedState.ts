import type { StudioPage } from '../page/studioPage.ts';

/** The fields where text of the project is typed; those of the test rooms lie on the viewport. */
const PROJECT_TEXT =
  ':is(.side-panel, .hud-inspector, dialog) :is(textarea, input[type=text], input[type=number])';

/** Whether a page has unsaved changes. The shell, or else the browser, asks before they are lost. */
export class UnsavedState {
  dirty = false;
  /** Counts changes, so that an edit made during a save still counts as unsaved. */
  revision = 0;
  readonly #page: StudioPage;
  #isLeaving = false;
  /** The field that was typed in last, and what the focused field held when it was entered. */
  #typedField: HTMLInputElement | undefined;
  #enteredText = '';

  constructor(page: StudioPage) {
    this.#page = page;
    if (globalThis.zembrickStudio) return;
    window.addEventListener('beforeunload', (event) => {
      if (this.dirty && !this.#isLeaving) event.preventDefault();
    });
  }

  /** Counts typed text as a change: it reaches the project when its field is left, but the window may close before. */
  listenForTyping(fields = PROJECT_TEXT): void {
    document.addEventListener('focusin', ({ target }) => {
      this.#enteredText = (target as HTMLInputElement).value;
    });
    document.addEventListener('input', ({ target }) => {
      if (!(target as Element).matches(fields)) return;
      this.#typedField = target as HTMLInputElement;
      const wasDirty = this.dirty;
      this.mark();
      if (!wasDirty || !this.isTyping) this.#page.redraw();
    });
  }

  /** Whether the focused field holds other text than when it was entered. */
  get isTyping(): boolean {
    const field = this.#typedField;
    return field !== undefined && field === document.activeElement && field.value !== this.#enteredText;
  }

  /** Records a change, which outdates a shown failure. It doesn't redraw: the guards of `StudioPage` do. */
  mark(): void {
    this.revision++;
    this.#page.forgetFailure();
    this.#setDirty(true);
  }

  markClean(): void {
    this.revision++;
    this.#setDirty(false);
  }

  /** Call when a save of the text taken at `revision` has finished. */
  markSaved(revision: number): void {
    if (revision === this.revision) this.#setDirty(false);
  }

  /** True if nothing is unsaved, or the user agrees to lose it. */
  async mayDiscard(question: string): Promise<boolean> {
    return !this.dirty || this.#page.confirm(question);
  }

  /** Opens the workspace chooser, after `mayDiscard`. */
  async leave(question: string): Promise<void> {
    if (!(await this.mayDiscard(question))) return;
    this.#isLeaving = true;
    globalThis.zembrickStudio?.dirty(false);
    location.assign(location.pathname);
  }

  #setDirty(dirty: boolean): void {
    this.dirty = dirty;
    globalThis.zembrickStudio?.dirty(dirty);
  }
}
