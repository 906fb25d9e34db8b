// The HUD state replicated in a viewer's status. The documents themselves are installed on every peer.

/** The status key that holds all entries. */
export const HUD_DOCUMENT_STATUS = 'ui.huds';

/** The element properties that can be bound to live values. */
export const HUD_BINDINGS = Object.freeze(['value', 'max', 'visible', 'color', 'rows'] as const);

export interface HudElementValues {
  /** Replaces the label of a text or button; the fill level of a bar. */
  readonly value?: string | number | boolean;
  /** Bars only; defaults to 100. */
  readonly max?: string | number | boolean;
  /** False hides the element and its children. */
  readonly visible?: string | number | boolean;
  readonly color?: string | number | boolean;
  /** Lists only. */
  readonly rows?: readonly string[];
}

export interface HudDocumentEntry {
  readonly id: string;
  /** The HUD shows the mouse cursor, and its buttons are clickable. */
  readonly cursor: boolean;
  /** Keyed by element id. */
  readonly values: Readonly<Record<string, HudElementValues>>;
}

/** A multiple-choice prompt. Each prompt has a new token, so stale replies can be rejected. */
export interface HudChoice {
  readonly token: string;
  readonly title: string;
  readonly labels: readonly string[];
}

export interface HudOverlayEntry {
  readonly id: string;
  readonly cursor: boolean;
  readonly notice: string | undefined;
  readonly choice: HudChoice | undefined;
}

export type HudStatusEntry = HudDocumentEntry | HudOverlayEntry;

interface MenuEntry {
  readonly cursor?: boolean;
  readonly choice?: HudChoice;
}

/** The one choice menu that is drawn: the last with a cursor, else the last. */
export const shownMenu = <Entry extends MenuEntry>(entries: readonly Entry[]): Entry | undefined =>
  entries.findLast(({ cursor, choice }) => cursor && choice) ?? entries.findLast(({ choice }) => choice);
