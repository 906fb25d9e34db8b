// The game's own interface inside the workshop: the inventory screen, and the HUD and screens of a playtest's mode.
import { HudLayout } from '#client/hud/hudLayout.ts';
import { hudState } from '#client/hud/hudState.ts';
import { ModePanel } from '#client/hud/modePanel.ts';
import { input } from '#client/input/deviceInput.ts';
import { InventoryScreen } from '#client/screens/inventory/inventoryScreen.ts';
import { localTransport } from '#client/screens/inventory/inventoryTransport.ts';
import { InventoryView } from '#client/screens/inventory/view/inventoryView.tsx';
import { ScreenManager } from '#client/screens/manager/screenManager.ts';
import { mountView } from '#client/ui/store.ts';
import { addViewHost } from '#client/window/pageElement.ts';
import type { ScreenRequest, StudioWorld } from '../../shared/runtime/studioWorld.ts';
import type { ModeInterface } from '../input/keys.ts';
import { enterWorld, freeCursor } from '../tools/cursor.ts';
import type { MapWorkshop } from '../workshop.ts';

/** Stands for a screen that the mode's panel draws without the screen manager. */
const PANEL_SCREEN = 'engine.package-legacy';

export class GameScreens implements ModeInterface {
  /** Lies over the viewport, and holds the HUD. */
  readonly root = document.createElement('div');
  readonly #workshop: MapWorkshop;
  readonly #screens = new ScreenManager(document, () => this.#followScreens());
  #hud: { readonly layout: HudLayout; readonly panel: ModePanel } | undefined;
  #hadCursor = false;
  #isChangingWorld = false;

  constructor(workshop: MapWorkshop) {
    this.#workshop = workshop;
    this.root.id = 'studio-mode-hud';
    this.#screens.define(PANEL_SCREEN, { label: 'Mode screen' });
    this.#screens.adopt(PANEL_SCREEN, {
      owner: 'package',
      isOpen: () => this.#hud?.panel.wantsCursor || workshop.world?.mode.spawnMenu?.open,
      onBack: () => this.onAction('pause'),
      close: () => this.#dismissModeScreens(),
    });
    workshop.events.on('worldReplaced', (world) => this.#moveTo(world));
  }

  back(): boolean {
    return this.#screens.back().handled;
  }

  onAction(id: string): boolean {
    return this.#hud?.panel.onAction(id) ?? false;
  }

  onKey(code: string): boolean {
    return this.#hud?.panel.onKey(code) ?? false;
  }

  /** Call once per frame. */
  update(): void {
    const { world, inventory } = this.#workshop;
    inventory?.update();
    if (!world || !this.#hud) return;
    const { layout, panel } = this.#hud;
    layout.state = hudState(world.player);
    layout.update();
    panel.update(world.status());
    this.#screens.sync();
  }

  #moveTo(world: StudioWorld): void {
    const workshop = this.#workshop;
    this.#isChangingWorld = true;
    workshop.inventory ??= this.#createInventory(world);
    workshop.inventory.hide();
    workshop.inventory.world = world;
    this.#hud?.panel.destroy();
    this.#hud?.layout.destroy();
    this.#hud = undefined;
    this.root.replaceChildren();
    this.#screens.sync();
    this.#screens.transition('session-end');
    this.#isChangingWorld = false;
    if (!workshop.testing) return;

    const layout = new HudLayout(world);
    this.root.append(layout.root);
    layout.update();
    const panelRoot = this.root.appendChild(document.createElement('div'));
    const panel = new ModePanel(panelRoot, world, { layout, screens: this.#screens, setLine() {} });
    this.#hud = { layout, panel };
    panel.create(world.mode);
    for (const request of workshop.editor.runtime?.screenRequests ?? []) this.#open(world, request);
    world.events.on('screen', (request) => this.#open(world, request));
  }

  #open(world: StudioWorld, { participant, screen, args }: ScreenRequest): void {
    const { inventory } = this.#workshop;
    if (participant !== world.viewer) return;
    if (screen !== 'inventory') this.#hud?.panel.request(screen, args);
    else if (args.action === 'close') inventory?.hide();
    else inventory?.show(args);
  }

  #dismissModeScreens(): void {
    const { world } = this.#workshop;
    const viewer = world?.viewer;
    this.#hud?.panel.closeDialogs();
    if (!viewer) return;
    world.guard.run('The spawn menu', () => world.mode.spawnMenu?.hide(), undefined);
    world.guard.run('The mode hook onDismissUI', () => world.mode.onDismissUI(viewer), undefined);
  }

  /** The first screen that needs the cursor frees it; when the last one closes, the user is back in the world. */
  #followScreens(): void {
    const { cursor } = this.#screens.effective();
    if (cursor && !input.ui) freeCursor();
    else if (!cursor && this.#hadCursor) this.#resume();
    this.#hadCursor = cursor;
  }

  #resume(): void {
    if (!this.#isChangingWorld) enterWorld(this.#workshop);
  }

  #createInventory(world: StudioWorld): InventoryScreen {
    const screen = new InventoryScreen(world, {
      transport: localTransport,
      onOpen: freeCursor,
      onClose: () => this.#resume(),
      now: () => performance.now(),
    });
    mountView(screen, addViewHost(), () => <InventoryView screen={screen} />);
    return screen;
  }
}
