import type { GameMode } from '#game/modes/gameMode.ts';
import type { RoundOptions } from '#game/world/rounds/runningMode.ts';
import type { World } from '#game/world/world.ts';
import { addClassStyle } from './elements.ts';

export interface ModeMenuHost {
  readonly world: World;
  readonly Mode: typeof GameMode;
  /** Starts a round; the options reach the new mode instance. */
  start(options?: RoundOptions): unknown;
}

/**
 * The base of a mode's extra launcher options, which the mode names in `static Menu`.
 * @deprecated The main menu doesn't show it. Declare `sessionFields` and `playerFields` instead.
 */
export class ModeMenu {
  /** Added to the page with the first menu of the class. */
  static readonly css: string = '';

  readonly root: HTMLElement;
  readonly world: World;
  readonly Mode: typeof GameMode;
  readonly start: ModeMenuHost['start'];
  /** Set by a menu that starts the round itself, so that its host shows no Play button. */
  ownStart = false;

  constructor(root: HTMLElement, { world, Mode, start }: ModeMenuHost) {
    this.root = root;
    this.world = world;
    this.Mode = Mode;
    this.start = start;
    addClassStyle(root.ownerDocument, this.constructor as typeof ModeMenu);
  }

  /** Called when the player selects another mode. */
  destroy(): void {
    this.root.replaceChildren();
  }
}
