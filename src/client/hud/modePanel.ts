import type { Status } from '#game/world/rounds/playerRequests.ts';
import type { HudCore } from '#sdk/hud/hudHost.ts';
import type { ScreenArgs } from '#sdk/hud/kit/screen.ts';
import type { ModeHud } from '#sdk/hud/modeHud.ts';
import { actionsForKey } from '../bindings/boundActions.ts';
import type { SandboxPreview } from '../presentation/visuals/sandboxPreview.ts';
import { createModeView } from './createModeView.ts';
import { classOfMode, type HudWorld } from './hudWorld.ts';

/** Hosts the running mode's HUD panel. The panel is package code, so every call into it is guarded. */
export class ModePanel {
  readonly core: HudCore;
  /** Undefined if the mode has no panel, or its constructor failed. */
  current: ModeHud | undefined;
  /** The running mode until its panel is made. */
  #newMode: object | undefined;
  /** Whether the constructor failed while the player had no character. */
  #needsPlayer = false;
  readonly #world: HudWorld;
  readonly #root: HTMLElement;
  readonly #previews = new Set<SandboxPreview>();

  constructor(
    root: HTMLElement,
    world: HudWorld,
    host: Pick<HudCore, 'layout' | 'screens' | 'setLine' | 'occupied'>,
  ) {
    this.#root = root;
    this.#world = world;
    this.core = {
      ...host,
      createView: (isAlive) => createModeView(world, isAlive, this.#previews),
      actionsForKey: (profile, code) => actionsForKey(profile, code, world.preferences),
      cleanUps: [],
    };
  }

  /** Removes the last mode's panel. */
  setMode(mode: object | undefined): void {
    this.destroy();
    this.#newMode = mode;
    this.#needsPlayer = false;
  }

  /**
   * Makes the new mode's panel, if it isn't made yet. Behind the main menu, its dialogs would take the clicks. The player
   * may have to wait for a character; a panel that fails without one is made again when it arrives.
   */
  create(): void {
    const mode = this.#newMode;
    if (!mode || (this.#needsPlayer && !this.#world.player)) return;
    this.#newMode = undefined;
    const Panel = classOfMode(mode).Hud as typeof ModeHud | undefined;
    if (!Panel) return;
    this.current = this.#guarded('constructor', () => new Panel(this.#root, this.#world, this.core));
    if (this.current) return;
    this.destroy();
    if (this.#world.player) return;
    this.#newMode = mode;
    this.#needsPlayer = true;
  }

  destroy(): void {
    this.#guarded('destroy', () => this.current?.destroy());
    for (const cleanUp of this.core.cleanUps.splice(0)) this.#guarded('destroy', cleanUp);
    for (const preview of this.#previews) preview.dispose();
    this.#previews.clear();
    this.current = undefined;
  }

  update(status: Status): void {
    this.#guarded('update', () => this.current?.update(status));
  }
  /** Replaces `update` during the death screen: hides what the panel draws into the world. */
  suspend(): void {
    for (const preview of this.#previews) preview.update(undefined);
  }
  onAction(id: string): boolean {
    return Boolean(this.#guarded('onAction', () => this.current?.onAction(id, this.#world.status())));
  }
  onKey(code: string): boolean {
    return Boolean(this.#guarded('onKey', () => this.current?.onKey(code, this.#world.status())));
  }
  /** The actions of the mode's UI profile that have a touch button now; undefined for all. */
  actions(status: Status): readonly string[] | undefined {
    const allowed = this.#guarded('actions', () => this.current?.actions(status));
    return Array.isArray(allowed) ? allowed : undefined;
  }
  get wantsCursor(): boolean {
    return Boolean(this.#guarded('wantsCursor', () => this.current?.wantsCursor));
  }

  /** Returns whether the panel has a screen with this id. */
  request(id: string, args: ScreenArgs): boolean {
    return this.#guarded('onOpen', () => this.current?.ui?.request(id, args) ?? false) ?? true;
  }
  get hasDialog(): boolean {
    return this.current?.ui?.wantsCursor ?? false;
  }
  closeDialogs(): void {
    this.#guarded('onClose', () => this.current?.ui?.closeDialogs());
  }

  #guarded<Result>(hook: string, call: () => Result): Result | undefined {
    return this.#world.guard.run<Result | undefined>(`The HUD hook ${hook}`, call, undefined);
  }
}
