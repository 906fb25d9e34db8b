import type { ModelId } from '#content/stock/models.ts';
import type { Cover } from '../../openBuilding/buildingStyle.ts';

/** Shows a model on free ground. */
export const coverModel = (id: ModelId, half: number): Cover => ({
  half,
  draw: (kit, x, y, z, yaw) => void kit.place(id, x, z, yaw, { y }),
});
