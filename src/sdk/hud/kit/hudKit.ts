import { type CleanUp, runAll } from '#core/disposal.ts';
import { addElement } from '../elements.ts';
import type { HudLanes, HudState, HudViewport, PageElement, ScreenStack } from '../hudHost.ts';
import { type BaseOptions, type LanePlacement, layoutOptions } from '../layoutOptions.ts';
import { createDialog, type DialogOptions, type HudDialog } from './dialog.ts';
import { assertAlive, type KitContext, type KitOwner, ownCleanUp } from './kitContext.ts';
import { createMarker, type Marker, type MarkerOptions } from './marker.ts';
import { createScreen, type ScreenArgs, type ScreenController, type ScreenOptions } from './screen.ts';
import { applyHudTheme, type HudTheme } from './theme.ts';
import { createWidget, type Widget, type WidgetKind, type WidgetOptions } from './widget.ts';

/** A HUD panel's building blocks. Everything made here is removed with the panel, and shows text only as text. */
export class HudKit implements KitContext {
  readonly owner: KitOwner;
  readonly layout: HudLanes;
  readonly screens: ScreenStack | undefined;
  readonly cleanups: CleanUp[] = [];
  readonly dialogs = new Map<HTMLDialogElement, () => void>();
  readonly registered = new Map<string, ScreenController>();
  disposed = false;

  constructor(owner: KitOwner, layout: HudLanes, screens?: ScreenStack) {
    this.owner = owner;
    this.layout = layout;
    this.screens = screens;
  }

  get #alive(): this {
    assertAlive(this);
    return this;
  }

  get state(): HudState {
    return this.#alive.layout.state;
  }
  get viewport(): HudViewport {
    return this.#alive.layout.viewport;
  }

  /** Hides, shows or moves parts of the core HUD. */
  base(options: BaseOptions): void {
    this.#alive.layout.configure(options);
  }
  theme(options: HudTheme = {}): void {
    applyHudTheme(this.#alive.layout.root, options);
  }
  /** Moves one of the panel's own elements into a lane. */
  dock<Docked extends PageElement>(element: Docked, options?: LanePlacement): Docked {
    ownCleanUp(this, this.#alive.layout.attach(element, options));
    return element;
  }

  widget(kind: WidgetKind, options: WidgetOptions = {}): Widget {
    return createWidget(this.#alive, kind, options);
  }
  panel(options?: WidgetOptions): Widget {
    return this.widget('panel', options);
  }
  counter(options?: WidgetOptions): Widget {
    return this.widget('counter', options);
  }
  bar(options?: WidgetOptions): Widget {
    return this.widget('bar', options);
  }
  list(options?: WidgetOptions): Widget {
    return this.widget('list', options);
  }
  button(options?: WidgetOptions): Widget {
    return this.widget('button', options);
  }
  notice(options?: WidgetOptions): Widget {
    return this.widget('notice', options);
  }

  /** Docks an element inside a collapsible block, which starts closed in a compact viewport. */
  details(
    element: HTMLElement,
    options: LanePlacement & { readonly label?: string } = {},
  ): HTMLDetailsElement {
    const open = !this.viewport.compact;
    const placement = layoutOptions(options);
    const details = addElement(this.owner.root, 'details', 'zb-ui-details', { open });
    addElement(details, 'summary', '', { textContent: options.label ?? 'Details' });
    details.append(element);
    return this.dock(details, placement);
  }

  dialog(options: DialogOptions = {}): HudDialog {
    return createDialog(this.#alive, options);
  }
  marker(options: Partial<MarkerOptions> = {}): Marker {
    return createMarker(this.#alive, options);
  }
  screen(options: ScreenOptions = {}): ScreenController {
    const screen = createScreen(this.#alive, options);
    this.registered.set(screen.id, screen);
    return screen;
  }

  /** Opens or closes a registered screen for the mode. Returns false if there is none. */
  request(id: string, args: ScreenArgs = {}): boolean {
    const screen = this.registered.get(id);
    if (args.action === 'close') screen?.close('mode');
    else screen?.open(args);
    return screen !== undefined;
  }

  /** Whether a dialog is open. */
  get wantsCursor(): boolean {
    return this.dialogs.size > 0;
  }
  closeDialogs(): void {
    runAll([...this.dialogs.values()]);
  }

  destroy(): void {
    if (this.disposed) return;
    const finish = (): void => {
      this.registered.clear();
      this.disposed = true;
    };
    const cleanUp = (): void => runAll(this.cleanups.toReversed());
    // Twice, since a screen's `onClose` may make something new.
    runAll([cleanUp, () => this.screens?.disposeOwner(this), cleanUp, finish]);
  }
}
