// Every map edit goes through here: it is authorized, applied to a draft, validated, and only then committed and
// recorded in the undo history. A rejected edit changes nothing.
import { cloneData, isRecord, plainData } from '#core/plainData.ts';
import { applyDifference, type Difference, difference } from './difference.ts';
import { documentText } from './documentText.ts';
import { applyCommand } from './editorActions.ts';
import type { EditorCommand, SingleCommand } from './editorCommand.ts';
import { validateEnvelope } from './envelopeCheck.ts';
import type { MapDocument, Shared } from './mapDocument.ts';
import { MapDraft } from './mapDraft.ts';
import type { CheckedGeometry } from './objectCheck.ts';

/** Returns true to permit. Called before every command, batch child, undo and redo. */
export type Authorize = (action: string, command: EditorCommand, context: unknown) => boolean;

interface HistoryEntry {
  readonly command: EditorCommand;
  /** From the document on this side of the edit to the one on the other. */
  readonly across: Difference | undefined;
}

interface EditorState {
  readonly document: MapDocument;
  readonly past: readonly HistoryEntry[];
  readonly future: readonly HistoryEntry[];
  readonly revision: number;
}

const MAX_BATCH = 2000;

let documentOf: (editor: EditorDocument) => MapDocument;

/**
 * Returns the editor's current document without copying it. The document is immutable: edits replace it. For engine
 * code only; packages get copies.
 */
export const sharedDocument = (editor: EditorDocument): Shared<MapDocument> => documentOf(editor);

export class EditorDocument {
  static {
    documentOf = (editor) => editor.#state.document;
  }

  readonly historyLimit: number;
  readonly #authorize: Authorize;
  /** Already validated geometry of this editor's immutable documents. */
  readonly #checked: CheckedGeometry;
  /** Immutable, so that forks can share it. */
  #state: EditorState;

  /** Opens a map document, or forks an editor: the fork starts with its document, history and permissions. */
  constructor(
    source: MapDocument | EditorDocument,
    { authorize = () => false, historyLimit = 100 }: { authorize?: Authorize; historyLimit?: number } = {},
  ) {
    if (source instanceof EditorDocument) {
      this.#authorize = source.#authorize;
      this.historyLimit = source.historyLimit;
      this.#checked = source.#checked;
      this.#state = source.#state;
      return;
    }
    if (validateEnvelope(source).kind !== 'map') throw new Error('This editor document expects a map');
    if (!Number.isInteger(historyLimit) || historyLimit < 1 || historyLimit > 1000) {
      throw new Error('Invalid history limit');
    }
    const document = cloneData(source);
    this.#checked = new WeakSet();
    for (const { geometry } of document.data.objects) if (geometry) this.#checked.add(geometry);
    this.#authorize = authorize;
    this.historyLimit = historyLimit;
    this.#state = { document, past: [], future: [], revision: 0 };
  }

  /** Incremented by every commit, undo and redo. */
  get revision(): number {
    return this.#state.revision;
  }

  get canUndo(): boolean {
    return this.#state.past.length > 0;
  }

  get canRedo(): boolean {
    return this.#state.future.length > 0;
  }

  /** A mutable copy of the current document. */
  snapshot(): MapDocument {
    return cloneData(this.#state.document);
  }

  /** A copy for playtesting, so that changes in the playtest don't affect the document. */
  playtestSnapshot(): MapDocument {
    return this.snapshot();
  }

  serialize(): string {
    return documentText(this.#state.document);
  }

  fork(): EditorDocument {
    return new EditorDocument(this);
  }

  execute(command: EditorCommand, context: unknown = {}): MapDocument {
    this.apply(command, context);
    return this.snapshot();
  }

  undo(context: unknown = {}): boolean {
    const entry = this.#state.past.at(-1);
    if (!entry) return false;
    if (this.#authorize('history.undo', entry.command, context) !== true)
      throw new Error('Undo is not permitted');
    const { past, future } = this.#state;
    this.#cross(entry, (back) => ({ past: past.slice(0, -1), future: [...future, back] }));
    return true;
  }

  redo(context: unknown = {}): boolean {
    const entry = this.#state.future.at(-1);
    if (!entry) return false;
    if (this.#authorize('history.redo', entry.command, context) !== true)
      throw new Error('Redo is not permitted');
    const { past, future } = this.#state;
    this.#cross(entry, (back) => ({ past: [...past, back], future: future.slice(0, -1) }));
    return true;
  }

  #permit(command: EditorCommand, context: unknown): void {
    if (!isRecord(command) || typeof command.action !== 'string')
      throw new Error('Expected an editor command');
    if (this.#authorize(command.action, command, context) !== true) {
      throw new Error('Editing operation is not permitted');
    }
  }

  /** Like `execute`, but without the cost of returning a snapshot. */
  apply(given: EditorCommand, context: unknown = {}): void {
    plainData(given as unknown);
    this.#permit(given, context);
    // Clone the command, since the document and the history will share parts of it.
    const command = cloneData(given);
    const draft = new MapDraft(this.#state.document, this.#checked);
    if (command.action === 'batch' && given.action === 'batch') {
      const { commands } = command;
      const isSingle = (child: unknown) => !(isRecord(child) && child.action === 'batch');
      if (
        !Array.isArray(commands) ||
        commands.length < 1 ||
        commands.length > MAX_BATCH ||
        !commands.every(isSingle)
      ) {
        throw new Error('Expected 1–2000 non-nested editor commands');
      }
      commands.forEach((child, index) => {
        this.#permit(given.commands[index] as SingleCommand, context);
        applyCommand(draft, child);
        draft.check();
      });
    } else {
      applyCommand(draft, command as SingleCommand);
      draft.check();
    }
    const { document, past, revision } = this.#state;
    const next = draft.document();
    const entry = { command, across: difference(next, document) };
    this.#state = {
      document: next,
      past: [...past, entry].slice(-this.historyLimit),
      future: [],
      revision: revision + 1,
    };
  }

  #cross(
    { command, across }: HistoryEntry,
    history: (back: HistoryEntry) => Pick<EditorState, 'past' | 'future'>,
  ): void {
    const { document, revision } = this.#state;
    const other = applyDifference(document, across) as MapDocument;
    const back = { command, across: difference(other, document) };
    this.#state = { document: other, revision: revision + 1, ...history(back) };
  }
}
