import { nextPaint } from '../../ui/nextPaint.ts';
import type { GameWindow } from '../gameWindow.ts';
import { presentWaiting } from './syncView.ts';

/** Compiles the scene's shaders and uploads its meshes in the background, so that no frame of play waits for them. */
export function warmUpShaders(game: GameWindow): void {
  game.warmUp = game.warmUp
    .then(nextPaint)
    .then(() => {
      presentWaiting(game);
      const vehicles = [...game.world.vehicleDefinitions.records.values()];
      return game.stage.compile(vehicles.flatMap(({ template }) => template ?? []));
    })
    // What is left compiles when it is first drawn.
    .catch((failure) => console.error('The shader warm-up failed', failure));
}
