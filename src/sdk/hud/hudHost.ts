// What a host (the game window, a playtest) provides to a mode's HUD panel.
import type { InputProfile } from '#content/definitions/input/inputProfile.ts';
import type { CleanUp } from '#core/disposal.ts';
import type { BaseOptions, LanePlacement } from './layoutOptions.ts';
import type { ModeView } from './modeView.ts';

export interface HudViewport {
  /** CSS pixels. */
  readonly width: number;
  readonly height: number;
  readonly touch: boolean;
  readonly density: 'comfortable' | 'compact' | 'minimal';
  /** Any density but the comfortable one. */
  readonly compact: boolean;
  readonly scale: number;
}

/** A snapshot of the viewer's character. Without one, it only has `alive`. */
export interface HudState {
  readonly alive: boolean;
  readonly health?: number;
  readonly maxHealth?: number;
  readonly stamina?: number;
  readonly maxStamina?: number;
  readonly armor?: { readonly value: number; readonly max: number };
  readonly weapon?: {
    readonly name: string;
    readonly kind: string;
    readonly ammo: number | null;
    readonly reserve: number;
    readonly reloading: boolean;
  };
  readonly inVehicle?: boolean;
}

/** SVG elements are what a panel draws a radar or a compass with. */
export type PageElement = HTMLElement | SVGElement;

export interface HudLanes {
  readonly root: HTMLElement;
  readonly viewport: HudViewport;
  readonly state: HudState;
  attach(element: PageElement, options?: LanePlacement): CleanUp;
  configure(options: BaseOptions): void;
}

export interface OpenScreen {
  readonly id: string;
  readonly open: boolean;
  close(reason?: string): boolean;
}

export interface ScreenStack {
  define(id: string, settings: object): { readonly id: string };
  open(
    id: string,
    options: {
      readonly owner?: string | object;
      readonly args?: unknown;
      readonly focus?: Pick<HTMLElement, 'isConnected' | 'focus'>;
      onClose?(reason: string): void;
      onBack?(): unknown;
    },
  ): OpenScreen | undefined;
  disposeOwner(owner: object): void;
}

/** In pixels, from the window's top left corner. */
export interface ScreenBox {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

export interface HudCore {
  /** Without it, the panel has no kit. */
  readonly layout?: HudLanes;
  readonly screens?: ScreenStack;
  /** What a panel's own markers should not cover: the lanes, the prompts, the chat and the names over characters. */
  occupied?(): readonly ScreenBox[];
  /** Shows one or two lines of text above the meters. */
  setLine(text: unknown): void;
  createView(isAlive: () => boolean): ModeView;
  /** The button actions that the player has bound to a device code. */
  actionsForKey(profile: InputProfile, code: string): readonly string[];
  /** Run when the panel ends, even if its constructor or `destroy` fails. */
  readonly cleanUps: CleanUp[];
}
