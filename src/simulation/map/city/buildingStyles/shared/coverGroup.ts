import type { ModelId } from '#content/stock/models.ts';
import { localToWorld } from '../../localToWorld.ts';
import type { Cover } from '../../openBuilding/buildingStyle.ts';

interface CoverPart {
  readonly id: ModelId;
  /** In metres from the middle of the group, and above the ground. */
  readonly across?: number;
  readonly along?: number;
  readonly base?: number;
  readonly turn?: number;
}

/** Shows several models together on free ground. */
export const coverGroup = (half: number, parts: readonly CoverPart[]): Cover => ({
  half,
  draw(kit, x, y, z, yaw) {
    const at = localToWorld(x, z, yaw);
    for (const { id, across = 0, along = 0, base = 0, turn = 0 } of parts) {
      const point = at(across, along);
      kit.place(id, point.x, point.z, yaw + turn, { y: y + base });
    }
  },
});
