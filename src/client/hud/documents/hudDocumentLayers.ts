import type { HudDocument } from '#content/definitions/ui/hudDocument.ts';
import { type HudDocumentEntry, type HudOverlayEntry, shownMenu } from '#content/definitions/ui/hudStatus.ts';
import { createChangeTracker } from '#sdk/hud/changeTracker.ts';
import { addElement } from '#sdk/hud/elements.ts';
import { setClass } from '#sdk/hud/pageWrites.ts';
import { type HudDocumentView, mountHudDocument } from './hudDocumentView.ts';
import { type HudOverlayView, mountHudOverlay } from './hudOverlayView.ts';

type Entry = Partial<HudDocumentEntry & HudOverlayEntry> & { readonly id: string };
type Command = (name: string, ...args: readonly unknown[]) => unknown;

interface DocumentSource {
  get(id: string): HudDocument | undefined;
}

/** Keeps one view for each entry of a viewer's list of authored HUDs, and turns clicks into world commands. */
export class HudDocumentLayers {
  readonly #layer: HTMLElement;
  readonly #definitions: DocumentSource;
  readonly #command: Command;
  readonly #views = new Map<string, HudDocumentView | HudOverlayView>();
  readonly #changed = createChangeTracker();

  constructor(parent: HTMLElement, definitions: DocumentSource, command: Command) {
    this.#layer = addElement(parent, 'div', 'zb-authored-hud-layer');
    this.#definitions = definitions;
    this.#command = command;
  }

  update(states: unknown): void {
    const entries: Entry[] = Array.isArray(states) ? states.filter((it) => typeof it?.id === 'string') : [];
    for (const [id, view] of this.#views) {
      if (entries.some((entry) => entry.id === id)) continue;
      view.destroy();
      this.#views.delete(id);
      this.#changed.reset(id);
    }
    const menu = shownMenu(entries);
    for (const entry of entries) {
      const view = this.#views.get(entry.id) ?? this.#mount(entry);
      if (!view) continue;
      this.#views.set(entry.id, view);
      const shown = entry.choice && entry !== menu ? { ...entry, choice: undefined } : entry;
      if (this.#changed(entry.id, shown)) view.update(shown);
    }
    setClass(document.body, 'hud-choice-open', menu !== undefined);
  }

  #mount({ id, notice, choice }: Entry): HudDocumentView | HudOverlayView | undefined {
    const layout = this.#definitions.get(id);
    if (layout) {
      const onPress = (elementId: string) => this.#command('hud.press', id, elementId);
      return mountHudDocument(this.#layer, layout, { imageBase: document.baseURI, onPress });
    }
    if (!notice && !choice) return undefined;
    return mountHudOverlay(this.#layer, (token, index) => this.#command('hud.pick', id, token, index));
  }
}
