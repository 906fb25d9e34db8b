import { actionsForKey } from '#client/bindings/boundActions.ts';
import { createViewmodel, type Viewmodel } from '#client/camera/heldItem/heldItemView.ts';
import { input } from '#client/input/deviceInput.ts';
import type { MapDocument } from '#content/documents/mapDocument.ts';
import { Disposal } from '#core/disposal.ts';
import type { MovementMode } from '#game/sandbox/workflow/authoringMotion.ts';
import { interfaceProfile } from '#simulation/playerInput/inputProfiles.ts';
import { isDialogOpen } from '../page/shortcuts.ts';
import type { StudioPage } from '../page/studioPage.ts';
import { authoringStep } from '../runtime/authoringStep.ts';
import { prepareStudioWorld } from '../runtime/prepareStudioWorld.ts';
import { presentWorld } from '../runtime/presentWorld.ts';
import type { StudioRuntime } from '../runtime/studioWorld.ts';
import type { PreviewScene } from '../viewport/previewScene.ts';
import type { Viewport } from '../viewport/viewport.tsx';

export interface TestPlan {
  readonly document: MapDocument;
  /** The game mode; without one, the world is an authoring world. */
  readonly playtest?: string;
  /** Installs the preview package in the inactive world. What is added to `owned` is released after the world. */
  setUp(runtime: StudioRuntime, owned: Disposal): unknown;
}

/** Publishes a model's bytes under a local URL until `owned` is disposed. */
export function modelUrl(bytes: Uint8Array<ArrayBuffer>, owned: Disposal): string {
  const url = URL.createObjectURL(new Blob([bytes], { type: 'model/gltf-binary' }));
  owned.add(() => URL.revokeObjectURL(url));
  return url;
}

/** A workshop's test world: at most one, which replaces the preview while it runs. It also owns the device input. */
export class TestSession {
  /** Set from the moment the world is ready until `stop`. */
  runtime: StudioRuntime | undefined;
  readonly hands: Viewmodel;
  readonly #viewport: Viewport;
  readonly #preview: PreviewScene;
  /** Owns the current start or test; a start that finds its own disposed has been overtaken. */
  #owned: Disposal | undefined;

  constructor(viewport: Viewport, preview: PreviewScene) {
    this.#viewport = viewport;
    this.#preview = preview;
    this.hands = createViewmodel(viewport.stage.camera);
    input.worldPlaying = () => this.running;
    input.onDevicePress = (code) => this.#switchView(code);
    input.init(viewport.canvas, { onLockLost: () => Object.assign(input, { ui: true }) });
    input.ui = true;
  }

  get running(): boolean {
    return this.runtime !== undefined;
  }

  /** Resolves to the running world, or to undefined if `stop` or another start came first. A failure leaves nothing. */
  async start({ document, playtest, setUp }: TestPlan): Promise<StudioRuntime | undefined> {
    this.stop();
    const owned = new Disposal();
    this.#owned = owned;
    try {
      const runtime = await prepareStudioWorld(this.#viewport.stage, document, { playtest });
      const extras = owned.own(new Disposal());
      owned.own(runtime);
      if (!owned.disposed) await setUp(runtime, extras);
      if (owned.disposed) return undefined;
      this.#preview.hide();
      runtime.activate();
      this.runtime = runtime;
      return runtime;
    } catch (failure) {
      if (owned.disposed) return undefined;
      this.stop();
      throw failure;
    }
  }

  /** Disposes the world and shows the preview again. Does nothing without a test. */
  stop(): void {
    const owned = this.#owned;
    if (!owned) return;
    this.#owned = undefined;
    this.runtime = undefined;
    this.releaseMouse();
    this.hands.reset();
    this.#viewport.showScope(undefined);
    try {
      owned.dispose();
    } finally {
      this.#preview.show();
    }
  }

  /** Leaves cursor mode. Call it from a click or a key press: browsers refuse the mouse otherwise. */
  captureMouse(): void {
    input.ui = false;
    input.requestLock();
  }

  releaseMouse(): void {
    input.exitLock();
    input.reset();
    input.ui = true;
  }

  /**
   * Connects the usual controls: Escape runs the page's `stop`, and a press on the canvas captures the mouse, or runs its
   * `respawn-player` while the player is dead.
   */
  listen(page: StudioPage): void {
    this.listenForEscape(() => void page.run('stop'));
    this.#viewport.canvas.addEventListener('pointerdown', () => {
      if (this.respawnState()) void page.run('respawn-player');
      else if (this.running && !input.locked) this.captureMouse();
    });
  }

  /** Escape releases the mouse; with the mouse free, it calls `leave`. */
  listenForEscape(leave: () => void): void {
    const onKeyDown = (event: KeyboardEvent): void => {
      if (event.code !== 'Escape' || event.repeat || !this.running || isDialogOpen()) return;
      // The browser would close a question that `leave` opens.
      event.preventDefault();
      if (input.locked) this.releaseMouse();
      else leave();
    };
    window.addEventListener('keydown', onKeyDown);
  }

  /** Whether the dead player may continue; undefined while they live. */
  respawnState(): 'ready' | 'waiting' | undefined {
    const world = this.runtime?.world;
    if (!world?.viewer || world.player?.alive) return undefined;
    return world.mode.game.death.state(world.viewer)?.ready ? 'ready' : 'waiting';
  }

  /** Continues after the player's death, once that is allowed. */
  respawn(): void {
    const world = this.runtime?.world;
    if (!world?.viewer) return;
    const { death } = world.mode.game;
    const state = death.state(world.viewer);
    if (state?.ready) death.continue(world.viewer, state.id);
  }

  /** Steps and draws the world. By default it stands still in cursor mode, unless a dead player waits to continue. */
  frame(dt: number, movement: MovementMode | 'paused' = this.#isResting() ? 'paused' : 'walk'): void {
    if (!this.runtime) return;
    const { world } = this.runtime;
    const { stage } = this.#viewport;
    authoringStep(this.runtime, dt, movement);
    presentWorld(world, dt);
    const { player, view } = world;
    if (player) this.hands.update(player, world.time, view.current(player).showsHands());
    this.#viewport.showScope(player);
    world.presentation.followHands(this.hands.muzzles());
    stage.render();
  }

  /** Switches the view with the game's key for it. Returns whether it did: where there is only one, C can fly down. */
  #switchView(code: string): boolean {
    const world = this.runtime?.world;
    if (!world || input.ui) return false;
    const actions = actionsForKey(interfaceProfile(world), code, world.preferences);
    return actions.includes('view') && world.view.cycle();
  }

  #isResting(): boolean {
    return input.ui && this.respawnState() === undefined;
  }
}
