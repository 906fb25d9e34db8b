import { clamp } from '#core/math.ts';
import type { V } from '#core/vector.ts';
import type { Stage } from '../rendering/stage.ts';

type HeightAt = (x: number, z: number) => number;

/** The fog keeps the map's distances up to the first height above the ground; each further `step` adds them once more. */
const HEIGHT_METRES = { first: 8, step: 16 };
const DIRECTIONS = 8;

/** Lets people see farther from above, where the fog of the streets would hide the whole map. */
export function adaptFog(stage: Stage, heightAt: HeightAt): void {
  const { air, camera } = stage;
  const { x, y, z } = camera.position;
  const ground = Math.max(0, heightAt(x, z));
  const height = y - Math.min(ground, groundAround(camera.position, air.far, heightAt));
  // Nothing is drawn beyond the camera's far plane.
  const most = Math.max(1, camera.far / air.far);
  air.scale = clamp(1 + (height - HEIGHT_METRES.first) / HEIGHT_METRES.step, 1, most);
  stage.setUnderwater(stage.underwater);
}

/** The mean height of the land at this distance, which people on a mountain look down on. */
function groundAround({ x, z }: V, distance: number, heightAt: HeightAt): number {
  let sum = 0;
  for (let n = 0; n < DIRECTIONS; n++) {
    const angle = (2 * Math.PI * n) / DIRECTIONS;
    sum += Math.max(0, heightAt(x + distance * Math.cos(angle), z + distance * Math.sin(angle)));
  }
  return sum / DIRECTIONS;
}
