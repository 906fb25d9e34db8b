import type { PlayerChoices } from '#content/definitions/session/playerFields.ts';
import type { UIView } from '#game/presentation/uiViews.ts';
import type { ToolGunStatus } from '#game/sandbox/tools/sandboxHooks.ts';

export interface WorldPoint {
  readonly x: number;
  readonly y: number;
  readonly z: number;
}

export interface Projection {
  /** Percent of the window, from its left and top edges. Mirrored for a point behind the camera. */
  readonly x: number;
  readonly y: number;
  /** Whole metres from the camera. */
  readonly distance: number;
  /** Whether the point is in the window and in front of the camera. */
  readonly visible: boolean;
  readonly behind: boolean;
  /** Radians that the view would have to turn to face the point; negative to the left. */
  readonly bearing: number;
}

/** What a HUD panel can ask about the client. Every member throws once the panel is destroyed. */
export interface ModeView {
  /** The player's saved values of the mode's `playerFields`, with defaults. */
  preferences(): PlayerChoices;
  rememberPreferences(changes: PlayerChoices): PlayerChoices;
  readonly controls: {
    readonly touch: boolean;
    /** The names of the keys bound to an action. */
    keyLabel(profileId: string, id: string): string;
  };
  /** Mounts a registered UI component tree, until the round ends. */
  mount(id: string, root: HTMLElement, options?: { onAction?(action: string): void }): UIView;
  isLocalActor(character: unknown): boolean;
  /** `tool` is the kind of the tool in hand, which can't be used in a seat. */
  readonly player: { readonly alive: boolean; readonly inVehicle: boolean; readonly tool?: string } | null;
  /** Whether a screen has the cursor. */
  readonly menuOpen: boolean;
  readonly playing: boolean;
  /** Whether the round has a result. */
  readonly ended: boolean;
  /**
   * Sends one of the mode's commands as the viewer, such as `command('shop.buy', 'glock', 2)`. A server accepts at
   * most 12 a second, so don't send one every frame.
   */
  command(name: string, ...args: readonly unknown[]): unknown;
  /** Creates the tool gun's placement box and beams. Update it every frame, and dispose it with the panel. */
  sandboxPreview(): { update(status: ToolGunStatus | undefined): void; dispose(): void };
  /** Projects a world point, raised by `height` metres, to the screen; null without a camera. */
  project(point: WorldPoint, options?: { readonly height?: number }): Projection | null;
}
