import type { HudDocument, HudElement } from '#content/definitions/hudDocument.ts';

export interface PlacedElement {
  readonly element: HudElement;
  /** The id of the panel that it is in. */
  readonly parent: string | undefined;
}

/** A defined document with its elements by their ids, parents before their children. */
export interface HudDefinition {
  readonly document: HudDocument;
  readonly elements: ReadonlyMap<string, PlacedElement>;
}

export function hudDefinition(document: HudDocument): HudDefinition {
  const elements = new Map<string, PlacedElement>();
  const place = (children: readonly HudElement[], parent: string | undefined): void => {
    for (const element of children) {
      elements.set(element.id, { element, parent });
      place(element.children, element.id);
    }
  };
  place(document.children, undefined);
  return { document, elements };
}
