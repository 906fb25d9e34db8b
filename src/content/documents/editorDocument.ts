// Every map edit goes through here: it is authorized, applied to a draft, validated, and only then committed and
// recorded in the undo history. A rejected edit changes nothing.
import { cloneData, isRecord, plainData } from '#core/plainData.ts';
import { documentText } from './documentText.ts';
import { applyCommand } from './editorActions.ts';
import type { EditorCommand, SingleCommand } from './editorCommand.ts';
import { validateEnvelope } from './envelopeCheck.ts';
import { commitEdit, type History, newHistory, redoEdit, undoEdit } from './history.ts';
import type { MapDocument, Shared } from './mapDocument.ts';
import { MapDraft } from './mapDraft.ts';
import type { CheckedGeometry } from './objectCheck.ts';

/** Returns true to permit. Called before every command, batch child, undo and redo. */
export type Authorize = (action: string, command: EditorCommand, context: unknown) => boolean;

const MAX_BATCH = 2000;

let documentOf: (editor: EditorDocument) => MapDocument;

/**
 * Returns the editor's current document without copying it. The document is immutable: edits replace it. For engine
 * code only; packages get copies.
 */
export const sharedDocument = (editor: EditorDocument): Shared<MapDocument> => documentOf(editor);

export class EditorDocument {
  static {
    documentOf = (editor) => editor.#history.document;
  }

  readonly historyLimit: number;
  readonly #authorize: Authorize;
  /** Already validated geometry of this editor's immutable documents. */
  readonly #checked: CheckedGeometry;
  #history: History;

  /** Opens a map document, or forks an editor: the fork starts with its document, history and permissions. */
  constructor(
    source: MapDocument | EditorDocument,
    { authorize = () => false, historyLimit = 100 }: { authorize?: Authorize; historyLimit?: number } = {},
  ) {
    if (source instanceof EditorDocument) {
      this.#authorize = source.#authorize;
      this.historyLimit = source.historyLimit;
      this.#checked = source.#checked;
      this.#history = source.#history;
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
    this.#history = newHistory(document);
  }

  /** Incremented by every commit, undo and redo. */
  get revision(): number {
    return this.#history.revision;
  }

  get canUndo(): boolean {
    return this.#history.past.length > 0;
  }

  get canRedo(): boolean {
    return this.#history.future.length > 0;
  }

  /** A mutable copy of the current document. */
  snapshot(): MapDocument {
    return cloneData(this.#history.document);
  }

  /** A copy for playtesting, so that changes in the playtest don't affect the document. */
  playtestSnapshot(): MapDocument {
    return this.snapshot();
  }

  serialize(): string {
    return documentText(this.#history.document);
  }

  fork(): EditorDocument {
    return new EditorDocument(this);
  }

  execute(command: EditorCommand, context: unknown = {}): MapDocument {
    this.apply(command, context);
    return this.snapshot();
  }

  undo(context: unknown = {}): boolean {
    const entry = this.#history.past.at(-1);
    if (!entry) return false;
    if (this.#authorize('history.undo', entry.command, context) !== true)
      throw new Error('Undo is not permitted');
    this.#history = undoEdit(this.#history);
    return true;
  }

  redo(context: unknown = {}): boolean {
    const entry = this.#history.future.at(-1);
    if (!entry) return false;
    if (this.#authorize('history.redo', entry.command, context) !== true)
      throw new Error('Redo is not permitted');
    this.#history = redoEdit(this.#history);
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
    const draft = new MapDraft(this.#history.document, this.#checked);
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
    this.#history = commitEdit(this.#history, command, draft.document(), this.historyLimit);
  }
}
