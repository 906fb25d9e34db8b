import { cloneData, sameData } from '#core/plainData.ts';
import { isKeyRepeating } from '../page/shortcuts.ts';
import type { StudioPage } from '../page/studioPage.ts';
import { UndoHistory, type UndoLimits } from './undoHistory.ts';
import { UnsavedState } from './unsavedState.ts';

/** The project that a workshop edits, with its undo history and unsaved state. */
export class ProjectStore<Project> extends UnsavedState {
  project: Project;
  readonly history: UndoHistory<Project>;
  #derived = new WeakMap<object, unknown>();

  constructor(page: StudioPage, project: Project, limits: UndoLimits) {
    super(page);
    this.project = project;
    this.history = new UndoHistory(limits);
  }

  /** Records an undo step, except while a held key repeats. Call it before changing the project, and `mark` after. */
  checkpoint(before = this.project): void {
    if (!isKeyRepeating()) this.history.checkpoint(before);
  }

  /** Changes the project in place, as one undo step. */
  change(edit: (project: Project) => void): void {
    const before = cloneData(this.project);
    try {
      edit(this.project);
    } finally {
      this.#record(before);
    }
  }

  /** Takes another project, as one undo step. */
  replace(project: Project): void {
    const before = this.project;
    this.project = project;
    this.#record(before);
  }

  /** What changed nothing is no undo step, and leaves what can be redone. */
  #record(before: Project): void {
    if (sameData(before, this.project)) {
      this.invalidate();
      this.page.forgetFailure();
      return;
    }
    this.checkpoint(before);
    this.mark();
  }

  /** Takes a new or opened project: nothing to undo, nothing unsaved. */
  load(project: Project): void {
    this.project = project;
    this.history.clear();
    this.invalidate();
    this.markClean();
  }

  /** Returns whether there was a step to undo. */
  undo(): boolean {
    return this.#restore(this.history.undo(this.project));
  }

  redo(): boolean {
    return this.#restore(this.history.redo(this.project));
  }

  override mark(): void {
    this.invalidate();
    super.mark();
  }

  /** Forgets the derived results. Call it after a change that is no edit, such as a measurement stored in the project. */
  invalidate(): void {
    this.#derived = new WeakMap();
  }

  /** The result of a pure function of the project, such as its validation; computed once for each change. */
  derived<Result>(compute: (project: Project) => Result): Result {
    if (!this.#derived.has(compute)) this.#derived.set(compute, compute(this.project));
    return this.#derived.get(compute) as Result;
  }

  #restore(project: Project | undefined): boolean {
    if (project === undefined) return false;
    this.project = project;
    this.mark();
    this.page.forgetStatus();
    return true;
  }
}
