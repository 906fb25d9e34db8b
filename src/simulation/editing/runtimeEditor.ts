import type { EditorCommand } from '#content/documents/editorCommand.ts';
import { type Authorize, EditorDocument, sharedDocument } from '#content/documents/editorDocument.ts';
import type { MapDocument, Shared } from '#content/documents/mapDocument.ts';
import { SavedDocument } from '#content/documents/savedDocument.ts';
import { sameData } from '#core/plainData.ts';
import type { PrepareRuntime, RuntimeOptions, RuntimePatch, StudioRuntime } from './studioRuntime.ts';

interface RuntimeEditorOptions<Runtime extends StudioRuntime> {
  /** Returns true to permit an edit; without it every edit is refused. */
  readonly authorize?: Authorize;
  readonly prepare: PrepareRuntime<Runtime>;
}

/**
 * Keeps a map document and its running world in sync. Each change is applied to a fork of the document, then to the
 * world; only if that succeeds does the fork replace the document.
 */
export class RuntimeEditor<Runtime extends StudioRuntime = StudioRuntime> {
  readonly authorize: Authorize;
  readonly prepare: PrepareRuntime<Runtime>;
  #editor: EditorDocument;
  #runtime: Runtime | undefined;
  #busy = false;
  #testing = false;
  #saved: SavedDocument;
  /** Whether `dispose` was called during the current operation. */
  #closed = false;

  constructor(document: MapDocument, { authorize = () => false, prepare }: RuntimeEditorOptions<Runtime>) {
    this.authorize = authorize;
    this.prepare = prepare;
    this.#editor = new EditorDocument(document, { authorize });
    this.#saved = new SavedDocument(this.document);
  }

  get editor(): EditorDocument {
    return this.#editor;
  }

  /** The active world. */
  get runtime(): Runtime | undefined {
    return this.#runtime;
  }

  /** Whether a world is being built or patched. */
  get busy(): boolean {
    return this.#busy;
  }

  /** Whether a playtest is running. */
  get testing(): boolean {
    return this.#testing;
  }

  /** The current document, read-only. */
  get document(): Shared<MapDocument> {
    return sharedDocument(this.#editor);
  }

  /** A mutable copy of the document. */
  snapshot(): MapDocument {
    return this.#editor.snapshot();
  }

  get canUndo(): boolean {
    return this.#isEditable && this.#editor.canUndo;
  }

  get canRedo(): boolean {
    return this.#isEditable && this.#editor.canRedo;
  }

  /** Whether the document differs from the last saved text. */
  get dirty(): boolean {
    return this.#saved.differsFrom(this.document);
  }

  /** The text that was last saved or opened. */
  get saved(): string {
    return this.#saved.text;
  }

  /** An empty text marks any document as dirty. */
  markSaved(text: string): void {
    this.#saved = SavedDocument.ofText(text, this.document);
  }

  get #isEditable(): boolean {
    return !this.#busy && !this.#testing;
  }

  initialize(): Promise<Shared<MapDocument>> {
    return this.swap(this.#editor);
  }

  /** Builds a world for the candidate, then replaces the active world and document. */
  swap(candidate: EditorDocument, options: RuntimeOptions = {}): Promise<Shared<MapDocument>> {
    return this.#runExclusive(() => this.#rebuild(candidate, options));
  }

  async execute(command: EditorCommand, context?: unknown): Promise<Shared<MapDocument>> {
    return this.applyCandidate(this.#edited(command, context));
  }

  /** Like `execute`, but a command that changes nothing leaves the world, the history and what can be redone. */
  async executeChange(command: EditorCommand): Promise<void> {
    const candidate = this.#edited(command);
    if (!sameData(sharedDocument(candidate), this.document)) await this.applyCandidate(candidate);
  }

  /** Returns whether there was anything to undo or redo. */
  async history(direction: 'undo' | 'redo', context?: unknown): Promise<boolean> {
    this.#assertEditable('Stop playtest and wait before editing');
    if (direction !== 'undo' && direction !== 'redo') throw new Error('Unknown history action');
    const candidate = this.#editor.fork();
    if (!candidate[direction](context)) return false;
    await this.applyCandidate(candidate);
    return true;
  }

  /** Patches the world to match the candidate, or else rebuilds it, then adopts the candidate. */
  applyCandidate(candidate: EditorDocument): Promise<Shared<MapDocument>> {
    return this.#runExclusive(async () => {
      if (!(await this.#patch(candidate))) await this.#rebuild(candidate, {});
      return this.document;
    });
  }

  /** Replaces the document together with its history. */
  async open(document: MapDocument): Promise<void> {
    this.#assertEditable('Stop playtest and wait before opening a map');
    const candidate = new EditorDocument(document, { authorize: this.authorize });
    await this.#runExclusive(async () => {
      await this.#rebuild(candidate, { resetView: true });
      this.#saved = new SavedDocument(this.document);
    });
  }

  /** Starts a playtest in the given mode. It never modifies the document. */
  async play(mode: string): Promise<void> {
    this.#assertEditable('A Studio operation is already active');
    await this.#runExclusive(async () => {
      await this.#rebuild(this.#editor, { playtest: mode });
      this.#testing = true;
    });
  }

  async stop(): Promise<void> {
    if (!this.#testing) return;
    await this.#runExclusive(async () => {
      await this.#rebuild(this.#editor, {});
      this.#testing = false;
    });
  }

  dispose(): void {
    this.#closed = true;
    const runtime = this.#runtime;
    this.#runtime = undefined;
    this.#testing = false;
    runtime?.dispose();
  }

  #edited(command: EditorCommand, context?: unknown): EditorDocument {
    this.#assertEditable('Stop playtest and wait before editing');
    const candidate = this.#editor.fork();
    candidate.apply(command, context);
    return candidate;
  }

  #assertEditable(message: string): void {
    if (!this.#isEditable) throw new Error(message);
  }

  async #runExclusive<Result>(operation: () => Promise<Result>): Promise<Result> {
    if (this.#busy) throw new Error('Wait for the current Studio operation');
    this.#busy = true;
    this.#closed = false;
    try {
      return await operation();
    } finally {
      this.#busy = false;
    }
  }

  async #rebuild(candidate: EditorDocument, options: RuntimeOptions): Promise<Shared<MapDocument>> {
    const next = await this.prepare(candidate.snapshot(), options);
    try {
      this.#assertNotClosed();
      next.activate();
    } catch (failure) {
      disposeLogged(next, 'New Studio runtime cleanup failed');
      throw failure;
    }
    const previous = this.#runtime;
    this.#runtime = next;
    this.#editor = candidate;
    if (previous) disposeLogged(previous, 'Previous Studio runtime cleanup failed');
    return this.document;
  }

  /** Returns whether the running world could be patched in place. */
  async #patch(candidate: EditorDocument): Promise<boolean> {
    const patch = await this.#runtime?.preparePatch?.(sharedDocument(candidate));
    if (!patch) return false;
    try {
      this.#assertNotClosed();
      patch.commit();
    } catch (failure) {
      disposeLogged(patch, 'Studio patch cleanup failed');
      throw failure;
    }
    this.#editor = candidate;
    return true;
  }

  #assertNotClosed(): void {
    if (this.#closed) throw new Error('The map was closed meanwhile');
  }
}

/** Logs disposal errors, so that they don't mask the operation's outcome. */
function disposeLogged(resource: RuntimePatch | StudioRuntime, problem: string): void {
  try {
    resource.dispose();
  } catch (failure) {
    console.warn(problem, failure);
  }
}
