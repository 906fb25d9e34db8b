import type { StudioWorld } from './studioWorld.ts';

/** Updates the world's visuals, and what follows the camera: the sun's shadows, the ocean, the underwater fog. */
export function presentWorld(world: StudioWorld, dt: number): void {
  const { stage } = world;
  const { position } = stage.camera;
  world.present(dt);
  stage.setUnderwater(position.y < world.waveHeight(position.x, position.z));
  stage.followSun(position);
  world.presentation.ocean.update(position.x, position.z);
}
