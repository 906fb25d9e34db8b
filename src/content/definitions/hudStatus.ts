// What a viewer's status carries of the HUDs that they are shown. The documents themselves are installed everywhere.

/** The status key of all entries. */
export const HUD_DOCUMENT_STATUS = 'ui.huds';

/** The live values of an element. */
export const HUD_BINDINGS = Object.freeze(['value', 'max', 'visible', 'color', 'rows'] as const);

export interface HudElementValues {
  /** What a text or a button shows in place of its label; how full a bar is. */
  readonly value?: string | number | boolean;
  /** Of a bar; 100 when missing. */
  readonly max?: string | number | boolean;
  /** False hides the element and everything in it. */
  readonly visible?: string | number | boolean;
  readonly color?: string | number | boolean;
  /** Of a list. */
  readonly rows?: readonly string[];
}

export interface HudDocumentEntry {
  readonly id: string;
  /** The HUD wants the mouse cursor, and its buttons can be pressed. */
  readonly cursor: boolean;
  /** By element. */
  readonly values: Readonly<Record<string, HudElementValues>>;
}

/** What somebody may choose from. A new offer has a new token, so that nobody answers the one before. */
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
