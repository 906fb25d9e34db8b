import type { HudDocument, HudElement } from '#content/definitions/ui/hudDocument.ts';
import { misspellingCheck } from '#content/packages/reportMistake.ts';

interface PlacedElement {
  readonly element: HudElement;
  /** The id of the parent panel. */
  readonly parent: string | undefined;
}

/** A document with its elements indexed by id, parents before children. */
export interface HudDefinition {
  readonly document: HudDocument;
  readonly elements: ReadonlyMap<string, PlacedElement>;
  /** Reports values under a misspelt element id. */
  readonly checkValues: (values: unknown) => void;
}

export function hudDefinition(id: string, document: HudDocument): HudDefinition {
  const elements = new Map<string, PlacedElement>();
  const place = (children: readonly HudElement[], parent: string | undefined): void => {
    for (const element of children) {
      elements.set(element.id, { element, parent });
      place(element.children, element.id);
    }
  };
  place(document.children, undefined);
  return { document, elements, checkValues: misspellingCheck(`The HUD "${id}"`, [...elements.keys()]) };
}
