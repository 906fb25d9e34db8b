import { BoxGeometry, Mesh, MeshStandardMaterial, Texture } from '#scene/three.ts';
import { CLOTH } from '../../models/items/pickups/clothing.ts';
import { nextPaint } from '../../ui/nextPaint.ts';
import type { GameWindow } from '../gameWindow.ts';
import { presentWaiting } from './syncView.ts';

/**
 * Has the shader programs of what players place and drop: plain shapes, installed models and clothes. On a map of bare
 * ground, nothing else has.
 */
const SAMPLE = new Mesh(new BoxGeometry(), [
  new MeshStandardMaterial({ flatShading: true }),
  new MeshStandardMaterial({ map: new Texture() }),
  CLOTH,
]);

/** Compiles the scene's shaders and uploads its meshes in the background, so that no frame of play waits for them. */
export function warmUpShaders(game: GameWindow): void {
  game.warmUp = game.warmUp
    .then(nextPaint)
    .then(() => {
      presentWaiting(game);
      const vehicles = [...game.world.vehicleDefinitions.records.values()];
      return game.stage.compile([SAMPLE, ...vehicles.flatMap(({ template }) => template ?? [])]);
    })
    // What is left compiles when it is first drawn.
    .catch((failure) => console.error('The shader warm-up failed', failure));
}
