import { HudDocumentLayers } from '#client/hud/documents/hudDocumentLayers.ts';
import { HudLayout } from '#client/hud/hudLayout.ts';
import { ModePanel } from '#client/hud/modePanel.ts';
import type { ScreenManager } from '#client/screens/manager/screenManager.ts';
import { isChoiceRequired } from '#client/window/routing/engineScreens.ts';
import { HUD_DOCUMENT_STATUS } from '#content/definitions/ui/hudStatus.ts';
import type { Status } from '#game/world/rounds/playerRequests.ts';
import { addElement } from '#sdk/hud/elements.ts';
import { setHidden } from '#sdk/hud/pageWrites.ts';
import type { StudioWorld } from '#studio/shared/runtime/studioWorld.ts';

/** The HUD of the mode under test: its own panel, and its authored HUD documents. */
export class PlaytestHud {
  readonly panel: ModePanel;
  readonly #root: HTMLElement;
  readonly #world: StudioWorld;
  readonly #layout: HudLayout;
  readonly #documents: HudDocumentLayers;
  #status: Status = {};

  constructor(root: HTMLElement, world: StudioWorld, screens: ScreenManager) {
    this.#root = root;
    this.#world = world;
    // As in the game's page: styles go by these ids, for what the panel adds itself.
    const hud = addElement(root, 'div', '', { id: 'hud' });
    const panelRoot = addElement(hud, 'div', '', { id: 'modeHud' });
    const layout = new HudLayout(world);
    this.#layout = layout;
    root.prepend(layout.root);
    layout.update();
    this.#documents = new HudDocumentLayers(layout.root, world.packages.huds, (...args) =>
      world.command(...args),
    );
    this.panel = new ModePanel(panelRoot, world, { layout, screens, setLine() {} });
    this.panel.setMode(world.mode);
    this.panel.create();
  }

  /** Whether the mode waits for a choice, such as a class, that can't be dismissed. */
  get requiresChoice(): boolean {
    return isChoiceRequired({ world: this.#world, lastStatus: this.#status });
  }

  get wantsCursor(): boolean {
    return this.panel.wantsCursor || Boolean(this.#status.shop) || this.requiresChoice;
  }

  /** The entries of authored HUD documents. */
  get documents(): unknown {
    return this.#status[HUD_DOCUMENT_STATUS];
  }

  get documentWantsCursor(): boolean {
    return Array.isArray(this.documents) && this.documents.some((entry) => entry?.cursor);
  }

  /** Call once per frame. Behind the death screen the HUD is hidden. */
  update(isDead: boolean): void {
    const world = this.#world;
    setHidden(this.#root, isDead);
    if (isDead) {
      this.panel.suspend();
      return;
    }
    const status = world.status();
    this.#status = status;
    this.#layout.update();
    world.guard.run('An authored HUD', () => this.#documents.update(status[HUD_DOCUMENT_STATUS]), undefined);
    this.panel.create();
    this.panel.update(status);
  }

  destroy(): void {
    this.panel.destroy();
    this.#documents.update([]);
    this.#layout.destroy();
    this.#root.replaceChildren();
    setHidden(this.#root, false);
  }
}
