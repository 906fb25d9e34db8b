import type { GameWindow } from './gameWindow.ts';
import type { Playing } from './playing.ts';
import { syncView } from './syncView.ts';

/** Seconds that a world can take at once. */
const LONGEST_STEP = 0.1;

/** Draws the world as it stands. */
function drawStill(game: GameWindow): void {
  game.world.present();
  syncView(game, 0);
  game.stage.render();
}

/** What lies over the picture while somebody plays. */
export interface Overlays {
  prompt(isShown: boolean): void;
  hint(isShown: boolean): void;
}

/** One frame's work. */
export function createStep(
  game: GameWindow,
  { awaitingEntry }: Playing,
  { prompt, hint }: Overlays,
): (dt: number) => void {
  const { world, stage } = game;
  const canvas = stage.renderer.domElement;
  let still: readonly unknown[] = [];
  return (dt) => {
    const isWaiting = awaitingEntry();
    prompt(isWaiting);
    hint(world.state === 'play' && !isWaiting);
    if (world.state === 'menu') {
      // Behind the first card nothing moves: one picture does until the window or the player's choices change.
      const now = [world.preferences, canvas.width, canvas.height];
      if (now.every((value, n) => value === still[n])) return;
      still = now;
      drawStill(game);
      return;
    }
    const passing = Math.min(dt * game.consoleTimeScale, LONGEST_STEP);
    if (world.state !== 'paused' && !isWaiting) world.update(passing);
    syncView(game, dt);
    stage.render();
  };
}
