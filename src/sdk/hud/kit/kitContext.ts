import type { CleanUp } from '#core/disposal.ts';
import type { Status } from '#game/world/rounds/playerRequests.ts';
import type { HudLanes, ScreenStack } from '../hudHost.ts';
import type { ModeView } from '../modeView.ts';

/** What the kit needs of its panel. */
export interface KitOwner {
  readonly root: HTMLElement;
  readonly world: { status(): Status };
  readonly view: ModeView;
  onAction(id: string, status: Status): boolean;
}

/** What the kit's building blocks share. */
export interface KitContext {
  readonly owner: KitOwner;
  readonly layout: HudLanes;
  readonly screens: ScreenStack | undefined;
  /** Run in reverse order when the kit is destroyed. */
  readonly cleanups: CleanUp[];
  /** The open dialogs, each with the function that closes it. */
  readonly dialogs: Map<HTMLDialogElement, () => void>;
  readonly disposed: boolean;
}

export function assertAlive({ disposed }: KitContext): void {
  if (disposed) throw new Error('HUD UI has been destroyed');
}

/** Registers a clean-up with the kit. The returned function runs it early, at most once. */
export function ownCleanUp({ cleanups }: KitContext, cleanUp: CleanUp): CleanUp {
  const run = (): void => {
    const index = cleanups.indexOf(run);
    if (index < 0) return;
    cleanups.splice(index, 1);
    cleanUp();
  };
  cleanups.push(run);
  return run;
}

let lastScreenNumber = 0;

/** Unique within the window. */
export const nextScreenId = (kind: 'dialog' | 'screen'): string => `hud.${kind}-${++lastScreenNumber}`;
