import type { CleanUp } from '#core/disposal.ts';
import { reasonOf } from '#core/reasonOf.ts';

/** Values that the page holds until they are applied to the project, such as those typed in a dialog. */
export interface Draft {
  /** Such as "the map lighting". */
  readonly label: string;
  /** Whether the project lacks any of the values. */
  isEdited(): boolean;
  /** Throws if the project refuses the values, and then keeps them. */
  apply(): unknown;
}

/** The drafts of a page. They count as unsaved work, and saving applies them first. */
export class Drafts {
  readonly #drafts = new Set<Draft>();

  add(draft: Draft): CleanUp {
    this.#drafts.add(draft);
    return () => void this.#drafts.delete(draft);
  }

  get edited(): boolean {
    return [...this.#drafts].some((draft) => draft.isEdited());
  }

  /** Resolves to what was refused, and why. */
  async apply(): Promise<string | undefined> {
    const refused: string[] = [];
    for (const draft of [...this.#drafts]) {
      if (!draft.isEdited()) continue;
      try {
        await draft.apply();
      } catch (failure) {
        refused.push(`The file lacks ${draft.label}: ${reasonOf(failure)}`);
      }
    }
    return refused.length > 0 ? refused.join(' ') : undefined;
  }
}
