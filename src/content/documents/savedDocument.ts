import { sameData } from '#core/plainData.ts';
import { documentText } from './documentText.ts';

/**
 * What stands in the file. Whether a document differs from it is the question whether their texts do, but asking
 * costs only what has changed: neither is written out, and parts that both share are the same.
 */
export class SavedDocument {
  /** The document that has the saved text; some texts are no document's. */
  readonly #document: object | undefined;
  readonly #foreignText: string;
  #last: { readonly document: object; readonly differs: boolean } | undefined;

  constructor(document: object | undefined, foreignText = '') {
    this.#document = document;
    this.#foreignText = foreignText;
  }

  /** `current` is the document that most likely has this text. */
  static ofText(text: string, current: object): SavedDocument {
    if (documentText(current) === text) return new SavedDocument(current);
    try {
      const document: unknown = JSON.parse(text);
      if (documentText(document) === text) return new SavedDocument(document as object);
    } catch {
      // No document reads like this.
    }
    return new SavedDocument(undefined, text);
  }

  get text(): string {
    return this.#document ? documentText(this.#document) : this.#foreignText;
  }

  /** `document` must not have changed since it was last asked about, only have been replaced. */
  differsFrom(document: object): boolean {
    if (this.#last?.document !== document) {
      this.#last = { document, differs: !sameData(this.#document, document, true) };
    }
    return this.#last.differs;
  }
}
