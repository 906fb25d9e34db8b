import { clamp } from '#core/math.ts';
import type { Stage } from '../rendering/stage.ts';

/** The fog keeps the map's distances up to the first height above the ground; each further `step` adds them once more. */
const HEIGHT_METRES = { first: 8, step: 16 };

/** Lets people see farther from above, where the fog of the streets would hide the whole map. */
export function adaptFog(stage: Stage, ground: number): void {
  const { air, camera } = stage;
  const height = camera.position.y - Math.max(0, ground);
  // Nothing is drawn beyond the camera's far plane.
  const most = Math.max(1, camera.far / air.far);
  air.scale = clamp(1 + (height - HEIGHT_METRES.first) / HEIGHT_METRES.step, 1, most);
  stage.setUnderwater(stage.underwater);
}
