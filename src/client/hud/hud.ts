import { HUD_DOCUMENT_STATUS } from '#content/definitions/ui/hudStatus.ts';
import type { Events } from '#core/events.ts';
import type { WindowEvents } from '#game/world/eventNames.ts';
import type { Status } from '#game/world/rounds/playerRequests.ts';
import type { Camera } from '#scene/three.ts';
import { addElement } from '#sdk/hud/elements.ts';
import type { ScreenStack } from '#sdk/hud/hudHost.ts';
import { setClass, setHidden, setText } from '#sdk/hud/pageWrites.ts';
import { byId } from './byId.ts';
import { FloatingLabels } from './core/floatingLabels.ts';
import { drawHeldItem, drawNote } from './core/heldItem.ts';
import { HitMarker } from './core/hitMarker.ts';
import { drawMeters } from './core/meters.ts';
import { drawDeathNote, drawModeLine, drawPrompts, drawRespawn, drawToolHint } from './core/prompts.ts';
import { drawTints } from './core/tints.ts';
import { drawFlightAim, drawVehicle } from './core/vehicle.ts';
import { VehicleHints } from './core/vehicleHints.ts';
import { HudDocumentLayers } from './documents/hudDocumentLayers.ts';
import { HudLayout } from './hudLayout.ts';
import { type HudSource, hudSource } from './hudSource.ts';
import type { HudWorld } from './hudWorld.ts';
import { ModePanel } from './modePanel.ts';

const setLine = (text: unknown): void => void setText(byId('statusLine'), text);

/**
 * The game window's HUD: the readouts that every mode has, the mode's own panel, and authored HUD documents. It lives
 * as long as the window, and writes to the page only what has changed.
 */
export class Hud {
  readonly world: HudWorld;
  readonly layout: HudLayout;
  readonly panel: ModePanel;
  readonly source: HudSource;
  /** Created on first need. */
  documents: HudDocumentLayers | undefined;
  readonly #labels = new FloatingLabels();
  readonly #hitMarker = new HitMarker();
  readonly #vehicleHints = new VehicleHints();
  readonly #panelRoot = byId('modeHud') ?? addElement(document.body, 'div');

  constructor(world: HudWorld, screens?: ScreenStack) {
    this.world = world;
    this.source = hudSource(world);
    this.layout = new HudLayout(world);
    this.layout.defaults();
    this.panel = new ModePanel(this.#panelRoot, world, {
      layout: this.layout,
      screens,
      setLine,
      occupied: () => [...this.layout.occupied, ...this.#labels.boxes()],
    });
    const events: Events<WindowEvents> = world.events;
    events.on('hitConfirm', (hit) => {
      if (hit.attacker === world.player) this.#hitMarker.show(hit);
    });
  }

  /** Removes the last mode's panel. Call it after every world reset. */
  setMode(mode: object | undefined): void {
    this.#hitMarker.reset();
    this.#labels.clear();
    this.panel.setMode(mode);
    this.documents?.update([]);
    this.layout.reset();
    this.layout.update();
    setLine('');
  }

  /** Draws one frame. */
  update(camera: Camera, status: Status): void {
    const { world, layout, source } = this;
    const { player } = world;
    // The renderer would update the matrices only after the labels are placed.
    camera.updateWorldMatrix(true, false);
    for (const root of [byId('hud'), layout.root]) setClass(root, 'zb-hud-bodiless', !player);
    setClass(layout.root, 'zb-hud-waiting', !source.hasStatus());
    layout.update();
    this.#hitMarker.expire(performance.now());
    setHidden(byId('spectating'), player || !status.spectating);
    const death = source.death();
    if (player) {
      drawTints(world, player, camera, death?.continued === true && status.respawnIn == null);
      drawMeters(world, player, layout.state);
      drawModeLine(player);
      drawToolHint(world, player, source, layout.viewport);
      drawNote('helpNote', (world.playing && source.help(player)) || '');
      drawPrompts(world, player, source);
      drawVehicle(world, player);
      drawFlightAim(world, player, camera);
      this.#vehicleHints.update(world, player);
      if (!player.inVehicle) drawHeldItem(player);
      this.#labels.update(world, player, camera, layout.viewport, source);
    }
    drawDeathNote(death?.cause, camera);
    drawRespawn(status);
    if (source.hasStatus()) this.updateMode(status);
  }

  /** Draws the mode's panel and the authored HUDs, or hides them behind the death screen. */
  updateMode(status: Status): void {
    const { world, panel, awaitingContinue } = this;
    // A modal dialog would block the death screen's input, even while hidden.
    if (awaitingContinue && panel.hasDialog) panel.closeDialogs();
    setHidden(this.#panelRoot, awaitingContinue);
    const entries = awaitingContinue ? undefined : status[HUD_DOCUMENT_STATUS];
    if (Array.isArray(entries) && entries.length > 0) {
      this.documents ??= new HudDocumentLayers(this.layout.root, world.packages.huds, (...args) =>
        world.command(...args),
      );
    }
    world.guard.run('An authored HUD', () => this.documents?.update(entries), undefined);
    if (awaitingContinue) panel.suspend();
    else panel.update(status);
  }

  /** Offers a named action to the mode's panel. Returns whether it was used. */
  onAction(id: string): boolean {
    return this.#panelTakesInput && this.panel.onAction(id);
  }

  /** @deprecated Offers a device code; `onAction` follows the player's bindings. */
  onKey(code: string): boolean {
    return this.#panelTakesInput && this.panel.onKey(code);
  }

  get #panelTakesInput(): boolean {
    return this.source.hasStatus() && !this.awaitingContinue;
  }

  /** Whether the viewer's death screen is waiting for the player to continue. */
  get awaitingContinue(): boolean {
    const { state } = this.world;
    return (state === 'play' || state === 'paused') && this.source.death()?.continued === false;
  }
}
