import { INTERFACE_INPUT } from '#content/definitions/input/builtinInputs.ts';
import type { InputProfile } from '#content/definitions/input/inputProfile.ts';
import { type CleanUp, runAll } from '#core/disposal.ts';
import type { ScriptValue } from '#core/scriptValue.ts';
import { checkSubscription, type WindowEvents } from '#game/world/eventNames.ts';
import type { Status } from '#game/world/rounds/playerRequests.ts';
import type { World } from '#game/world/world.ts';
import type { PackageEvent } from '#game/world/worldEvents.ts';
import { type ChangeTracker, createChangeTracker } from './changeTracker.ts';
import { addClassStyle, addElement } from './elements.ts';
import type { HudCore, PageElement } from './hudHost.ts';
import { HudKit } from './kit/hudKit.ts';
import type { ModeView } from './modeView.ts';
import { setHidden, setHtml, setStyle, setText } from './pageWrites.ts';

/** The base of a mode's HUD panel, which the mode names in `static Hud`. An instance lives for one round. */
export class ModeHud {
  /** Added to the page with the first panel of the class. */
  static readonly css: string = '';
  /** Consulted by `onKey` before the interface profile. */
  declare static readonly inputProfile?: InputProfile;

  readonly root: HTMLElement;
  readonly world: World;
  readonly core: HudCore;
  disposed = false;
  readonly view: ModeView;
  /** Widgets, markers, dialogs and screens; undefined in a host without a layout. */
  readonly ui: HudKit | undefined;
  readonly unsubscribe: CleanUp[] = [];
  changes: ChangeTracker | undefined;

  constructor(root: HTMLElement, world: World, core: HudCore) {
    this.root = root;
    this.world = world;
    this.core = core;
    this.view = core.createView(() => !this.disposed);
    this.ui = core.layout && new HudKit(this, core.layout, core.screens);
    core.cleanUps.push(() => ModeHud.prototype.destroy.call(this));
    addClassStyle(root.ownerDocument, this.#class);
  }

  get #class(): typeof ModeHud {
    return this.constructor as typeof ModeHud;
  }

  /** Called every drawn frame with the mode's status for the viewer, except during the death screen. */
  update(_status: Status): void {}

  /** Is offered a named action before the window handles it. Return true to use it. */
  onAction(_id: string, _status: Status): boolean {
    return false;
  }

  /** The actions of the mode's UI profile that have a touch button now; undefined for all. */
  actions(_status: Status): readonly string[] | undefined {
    return undefined;
  }

  /** Returns the buttons of the pause menu's Game tab: `{ id, label, run }`. */
  pauseMenu(entries: object[], _status: Status): object[] {
    return entries;
  }

  /** While true, the cursor is free and gameplay input is blocked. */
  get wantsCursor(): boolean {
    return false;
  }

  /** @deprecated Override `onAction`, which follows the player's bindings. */
  onKey(code: string, status: Status): boolean {
    return [this.#class.inputProfile, INTERFACE_INPUT].some(
      (profile) => profile && this.core.actionsForKey(profile, code).some((id) => this.onAction(id, status)),
    );
  }

  destroy(): void {
    if (this.disposed) return;
    const finish = (): void => {
      this.disposed = true;
      this.root.replaceChildren();
    };
    runAll([() => this.ui?.destroy(), () => runAll(this.unsubscribe.splice(0)), finish]);
  }

  /** Appends an element. The default class fixes it to the window and makes it ignore the pointer. */
  el<Tag extends keyof HTMLElementTagNameMap>(
    tag: Tag,
    className = 'hud',
    properties: Partial<HTMLElementTagNameMap[Tag]> = {},
    parent: Element = this.root,
  ): HTMLElementTagNameMap[Tag] {
    return addElement(parent, tag, className, properties);
  }

  // These four write only when the value has changed, and return whether they did.
  text(el: PageElement, value: unknown): boolean {
    return setText(el, value);
  }
  show(el: PageElement, visible: unknown): boolean {
    return setHidden(el, !visible);
  }
  style(el: PageElement, prop: string, value: unknown): boolean {
    return setStyle(el, prop, value);
  }
  /** Not escaped: pass names and other outside text through `esc`. */
  html(el: PageElement, html: string): boolean {
    return setHtml(el, html);
  }

  /** Whether plain data differ from those last seen under the name. */
  changed(name: string, value: unknown): boolean {
    this.changes ??= createChangeTracker();
    return this.changes(name, value);
  }

  /** Subscribes to a world event until the panel is destroyed. Whatever else it shows belongs in the mode's status. */
  listen<Name extends keyof WindowEvents>(name: Name, handler: (event: WindowEvents[Name]) => void): void;
  listen(name: PackageEvent, handler: (event: ScriptValue) => void): void;
  listen<Name extends keyof WindowEvents>(name: Name, handler: (event: WindowEvents[Name]) => void): void {
    // A panel may get here after an `await`.
    if (this.disposed) return;
    checkSubscription(name, handler);
    const { events, guard } = this.world;
    this.unsubscribe.push(
      events.on(name, (event) => guard.run(`A HUD listener of "${name}"`, () => handler(event), undefined)),
    );
  }
}
