// The game's own interface inside the workshop: the inventory screen, and a playtest's HUD, screens and death screen.
import { input } from '#client/input/deviceInput.ts';
import { DeathPresentation } from '#client/screens/death/deathPresentation.ts';
import { InventoryScreen } from '#client/screens/inventory/inventoryScreen.ts';
import { localTransport } from '#client/screens/inventory/inventoryTransport.ts';
import { InventoryView } from '#client/screens/inventory/view/inventoryView.tsx';
import { ScreenManager } from '#client/screens/manager/screenManager.ts';
import { mountView } from '#client/ui/store.ts';
import { addViewHost } from '#client/window/pageElement.ts';
import { defineEngineScreens, menuOwner, SCREENS } from '#client/window/routing/engineScreens.ts';
import { type ActorWatch, watchActor } from '#client/window/session/watchActor.ts';
import { endScreenFor } from '#game/modes/endScreenFor.ts';
import type { ScreenRequest, StudioWorld } from '#studio/shared/runtime/studioWorld.ts';
import type { ModeInterface } from '../input/keys.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';
import { enterWorld, freeCursor } from '../tools/cursor.ts';
import { PlaytestHud } from './playtestHud.ts';

export class GameScreens implements ModeInterface {
  /** Lies over the viewport, and holds the HUD. */
  readonly root = document.createElement('div');
  readonly death: DeathPresentation;
  readonly #workshop: MapWorkshop;
  readonly #screens = new ScreenManager(document, () => this.#followScreens());
  #playtest: { readonly hud: PlaytestHud; readonly actor: ActorWatch } | undefined;
  #hadCursor = false;
  #isChangingWorld = false;

  constructor(workshop: MapWorkshop) {
    this.#workshop = workshop;
    this.root.id = 'studio-mode-hud';
    this.death = createDeathPresentation(workshop);
    defineEngineScreens(this.#screens);
    this.#screens.adopt(SCREENS.legacy, {
      owner: 'package',
      isOpen: () => this.#hud && (this.#hud.wantsCursor || workshop.world?.mode.spawnMenu?.open),
      onBack: () => this.onAction('pause'),
      dismissible: () => !this.#hud?.requiresChoice,
      close: () => this.#dismissModeScreens(),
    });
    this.#screens.adopt(SCREENS.authoredHud, {
      owner: 'package',
      shown: () => menuOwner(this.#hud?.documents),
      isOpen: () => this.#hud?.documentWantsCursor,
      close: () => void workshop.world?.command('hud.dismiss'),
    });
    workshop.events.on('worldReplaced', (world) => this.#moveTo(world));
  }

  /** The playtest's HUD, unless the death screen hides it. */
  get #hud(): PlaytestHud | undefined {
    return this.death.current ? undefined : this.#playtest?.hud;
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
    this.#workshop.inventory?.update();
    if (!this.#playtest) return;
    watchActor(this.#playtest.actor);
    this.#updateDeath();
    this.#playtest.hud.update(this.death.current !== undefined);
    this.#screens.sync();
  }

  #updateDeath(): void {
    const { death } = this;
    const wasShown = death.current !== undefined;
    death.update();
    if (!death.current) return;
    // An open screen would cover the death screen.
    if (!wasShown) this.#closeModeMenus();
    // The pointer stays locked, so the click goes to the canvas and not to the death screen.
    else if (input.clicked || (input.looking && input.wasPressed('Enter'))) void death.continue();
  }

  #moveTo(world: StudioWorld): void {
    const workshop = this.#workshop;
    this.#isChangingWorld = true;
    workshop.inventory ??= this.#createInventory(world);
    workshop.inventory.hide();
    workshop.inventory.world = world;
    this.#playtest?.hud.destroy();
    this.#playtest = undefined;
    this.death.reset();
    this.#screens.sync();
    this.#screens.transition('session-end');
    this.#isChangingWorld = false;
    if (workshop.testing) this.#startPlaytest(world);
  }

  #startPlaytest(world: StudioWorld): void {
    const workshop = this.#workshop;
    const screens = this.#screens;
    this.#playtest = {
      hud: new PlaytestHud(this.root, world, screens),
      actor: { world, screens, watchedActor: world.player, watchedAlive: world.player?.alive ?? false },
    };
    for (const request of workshop.editor.runtime?.screenRequests ?? []) this.#open(world, request);
    world.events.on('screen', (request) => this.#open(world, request));
    world.onEnd = () => {
      screens.transition('round-end');
      freeCursor();
      // Without the end screen's text, which names the keys of the game's menu.
      workshop.note(`${endScreenFor(world, world.viewer).title} · Stop restores your map.`);
    };
  }

  #open(world: StudioWorld, { participant, screen, args }: ScreenRequest): void {
    const { inventory } = this.#workshop;
    if (participant !== world.viewer) return;
    if (screen !== 'inventory') this.#playtest?.hud.panel.request(screen, args);
    else if (args.action === 'close') inventory?.hide();
    else inventory?.show(args);
  }

  #closeModeMenus(): void {
    const { world } = this.#workshop;
    this.#playtest?.hud.panel.closeDialogs();
    world?.guard.run('The spawn menu', () => world.mode.spawnMenu?.hide(), undefined);
  }

  #dismissModeScreens(): void {
    const { world } = this.#workshop;
    const viewer = world?.viewer;
    this.#closeModeMenus();
    if (viewer) world.guard.run('The mode hook onDismissUI', () => world.mode.onDismissUI(viewer), undefined);
  }

  /** The first screen that needs the cursor frees it; when the last one closes, the user is back in the world. */
  #followScreens(): void {
    const capture = this.#screens.effective();
    input.screenCapture = capture;
    if (capture.cursor && !input.ui) freeCursor();
    else if (!capture.cursor && this.#hadCursor) this.#resume();
    this.#hadCursor = capture.cursor;
  }

  #resume(): void {
    if (!this.#isChangingWorld && this.#workshop.world?.state === 'play') enterWorld(this.#workshop);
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

/** Follows whichever world is active. */
function createDeathPresentation(workshop: MapWorkshop): DeathPresentation {
  const activeWorld = {
    get state() {
      return workshop.world?.state ?? 'menu';
    },
    get modeClass() {
      return workshop.world?.modeClass;
    },
  };
  return new DeathPresentation(activeWorld, {
    state() {
      const { world } = workshop;
      return world?.viewer && world.corpses.deathState(world.viewer);
    },
    sendContinue(id) {
      const { world } = workshop;
      return world?.viewer ? world.corpses.continue(world.viewer, id) : { ok: false };
    },
  });
}
