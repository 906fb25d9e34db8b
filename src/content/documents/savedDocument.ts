import { sameData } from '#core/plainData.ts';
import { documentText } from './documentText.ts';

/**
 * The last saved state, for dirty tracking. The result equals comparing the serialized texts, but nothing is serialized
 * and shared subtrees are skipped, so the cost depends only on what changed.
 */
export class SavedDocument {
  /** The document that serializes to the saved text; undefined if there is none. */
  readonly #document: object | undefined;
  readonly #foreignText: string;
  #last: { readonly document: object; readonly differs: boolean } | undefined;

  constructor(document: object | undefined, foreignText = '') {
    this.#document = document;
    this.#foreignText = foreignText;
  }

  /** `current` is tried first, as the likeliest match. */
  static ofText(text: string, current: object): SavedDocument {
    if (documentText(current) === text) return new SavedDocument(current);
    try {
      const document: unknown = JSON.parse(text);
      if (documentText(document) === text) return new SavedDocument(document as object);
    } catch {
      // Not JSON, so no document serializes to it.
    }
    return new SavedDocument(undefined, text);
  }

  get text(): string {
    return this.#document ? documentText(this.#document) : this.#foreignText;
  }

  /** The result is cached by identity, so `document` must be immutable. */
  differsFrom(document: object): boolean {
    if (this.#last?.document !== document) {
      this.#last = { document, differs: !sameData(this.#document, document, true) };
    }
    return this.#last.differs;
  }
}
