import type { EditorCommand } from '#content/documents/editorCommand.ts';
import { type Authorize, EditorDocument, sharedDocument } from '#content/documents/editorDocument.ts';
import type { MapDocument, Shared } from '#content/documents/mapDocument.ts';
import { SavedDocument } from '#content/documents/savedDocument.ts';
import type { PrepareRuntime, RuntimeOptions, RuntimePatch, StudioRuntime } from './studioRuntime.ts';

interface RuntimeEditorOptions<Runtime extends StudioRuntime> {
  /** Answers true to permit; without it nothing may be edited. */
  readonly authorize?: Authorize;
  readonly prepare: PrepareRuntime<Runtime>;
}

/**
 * Keeps a map document and the world that shows it together. Every change is made on a fork of the document, then
 * brought to the world, and only when the world shows it does the fork take the document's place.
 */
export class RuntimeEditor<Runtime extends StudioRuntime = StudioRuntime> {
  readonly authorize: Authorize;
  readonly prepare: PrepareRuntime<Runtime>;
  #editor: EditorDocument;
  #runtime: Runtime | undefined;
  #busy = false;
  #testing = false;
  #saved: SavedDocument;
  /** Disposed of since the operation in progress began. */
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

  /** The world on the stage. */
  get runtime(): Runtime | undefined {
    return this.#runtime;
  }

  /** A world is being built or changed. */
  get busy(): boolean {
    return this.#busy;
  }

  /** The map is being tried out. */
  get testing(): boolean {
    return this.#testing;
  }

  /** The document as it stands, to be read. */
  get document(): Shared<MapDocument> {
    return sharedDocument(this.#editor);
  }

  /** A copy of the document that the caller may change. */
  snapshot(): MapDocument {
    return this.#editor.snapshot();
  }

  get canUndo(): boolean {
    return this.#isOpen && this.#editor.canUndo;
  }

  get canRedo(): boolean {
    return this.#isOpen && this.#editor.canRedo;
  }

  /** Whether saving would write anything but what was saved last. */
  get dirty(): boolean {
    return this.#saved.differsFrom(this.document);
  }

  /** The text that was last saved or opened. */
  get saved(): string {
    return this.#saved.text;
  }

  /** An empty text makes every document unsaved. */
  markSaved(text: string): void {
    this.#saved = SavedDocument.ofText(text, this.document);
  }

  get #isOpen(): boolean {
    return !this.#busy && !this.#testing;
  }

  initialize(): Promise<Shared<MapDocument>> {
    return this.swap(this.#editor);
  }

  /** Builds a world for a document, puts it in the place of the last one, and takes over the document. */
  swap(candidate: EditorDocument, options: RuntimeOptions = {}): Promise<Shared<MapDocument>> {
    return this.#alone(() => this.#rebuild(candidate, options));
  }

  async execute(command: EditorCommand, context?: unknown): Promise<Shared<MapDocument>> {
    this.#mustBeOpen('Stop playtest and wait before editing');
    const candidate = this.#editor.fork();
    candidate.apply(command, context);
    return this.applyCandidate(candidate);
  }

  /** Answers whether there was anything to undo or redo. */
  async history(direction: 'undo' | 'redo', context?: unknown): Promise<boolean> {
    this.#mustBeOpen('Stop playtest and wait before editing');
    if (direction !== 'undo' && direction !== 'redo') throw new Error('Unknown history action');
    const candidate = this.#editor.fork();
    if (!candidate[direction](context)) return false;
    await this.applyCandidate(candidate);
    return true;
  }

  /** Brings the world to a document, in place where that is possible, and takes over the document. */
  applyCandidate(candidate: EditorDocument): Promise<Shared<MapDocument>> {
    return this.#alone(async () => {
      if (!(await this.#patch(candidate))) await this.#rebuild(candidate, {});
      return this.document;
    });
  }

  /** Replaces the document together with its history. */
  async open(document: MapDocument): Promise<void> {
    this.#mustBeOpen('Stop playtest and wait before opening a map');
    const candidate = new EditorDocument(document, { authorize: this.authorize });
    await this.#alone(async () => {
      await this.#rebuild(candidate, { resetView: true });
      this.#saved = new SavedDocument(this.document);
    });
  }

  /** Lets the map be tried out in a mode. Nothing that happens there reaches the document. */
  async play(mode: string): Promise<void> {
    this.#mustBeOpen('A Studio operation is already active');
    await this.#alone(async () => {
      await this.#rebuild(this.#editor, { playtest: mode });
      this.#testing = true;
    });
  }

  async stop(): Promise<void> {
    if (!this.#testing) return;
    await this.#alone(async () => {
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

  #mustBeOpen(sentence: string): void {
    if (!this.#isOpen) throw new Error(sentence);
  }

  async #alone<Result>(operation: () => Promise<Result>): Promise<Result> {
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
      this.#mustNotBeClosed();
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

  /** Answers whether the running world could be changed in place. */
  async #patch(candidate: EditorDocument): Promise<boolean> {
    const patch = await this.#runtime?.preparePatch?.(sharedDocument(candidate));
    if (!patch) return false;
    try {
      this.#mustNotBeClosed();
      patch.commit();
    } catch (failure) {
      disposeLogged(patch, 'Studio patch cleanup failed');
      throw failure;
    }
    this.#editor = candidate;
    return true;
  }

  #mustNotBeClosed(): void {
    if (this.#closed) throw new Error('The map was closed meanwhile');
  }
}

/** For what must not hide how an operation ended. */
function disposeLogged(thing: RuntimePatch | StudioRuntime, problem: string): void {
  try {
    thing.dispose();
  } catch (failure) {
    console.warn(problem, failure);
  }
}
