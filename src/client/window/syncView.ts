import { clock } from '#core/clock.ts';
import type { GameWindow } from './gameWindow.ts';

/** Metres: waves that only wet the lens don't count. */
const SUBMERGED = 0.02;

/** Everything that follows the player's eyes, once a picture. */
export function syncView({ stage, world, presentation, hands }: GameWindow, dt = 1 / 60): void {
  const { player, view } = world;
  const { camera } = stage;
  if (!player) return;
  const rig = view.apply(player, camera, dt);
  const { position } = camera;
  stage.setUnderwater(position.y < world.waveHeight(position.x, position.z) - SUBMERGED);
  stage.followSun(position);
  presentation.ocean.update(position.x, position.z);
  hands.update(player, clock.t, rig.showsHands());
}
