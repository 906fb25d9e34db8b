import { nextPaint } from '../../ui/nextPaint.ts';
import type { GameWindow } from '../gameWindow.ts';
import { followPlayer } from './syncView.ts';

/** Compiles the scene's shaders and uploads its meshes in the background, so that no frame of play waits for them. */
export function warmUpShaders(game: GameWindow): void {
  const { world, stage } = game;
  game.warmUp = game.warmUp
    .then(nextPaint)
    .then(() => {
      // The camera first: what is near it decides which characters cast shadows.
      followPlayer(game, 0, game.lastStatus);
      world.shadowT = 0;
      world.present();
      return stage.compile();
    })
    // What is left compiles when it is first drawn.
    .catch((failure) => console.error('The shader warm-up failed', failure));
}
