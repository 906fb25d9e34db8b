import { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import { Box3 } from '#scene/three.ts';
import { hitBoxExtent } from '#simulation/vehicles/base/hitBoxes.ts';
import type { SpawnEntry } from '../catalog/spawnEntry.ts';

const UP = new V(0, 1, 0);

/** The box around an entry's vehicle or boat at `base`, from the ground or the water up. Undefined for other entries. */
export function outlineOf(
  world: World,
  entry: SpawnEntry,
  base: V,
  yaw: number,
): { centre: V; size: V } | undefined {
  const extent = extentOf(world, entry);
  if (!extent) return undefined;
  extent.min.y = 0;
  return {
    centre: extent.getCenter(new V()).applyAxisAngle(UP, yaw).add(base),
    size: extent.getSize(new V()),
  };
}

function extentOf({ vehicleDefinitions }: World, { kind, content }: SpawnEntry): Box3 | undefined {
  if ((kind !== 'vehicle' && kind !== 'boat') || !vehicleDefinitions.has(content)) return undefined;
  const definition = vehicleDefinitions.get(content);
  if (definition.kind === 'boat') {
    const { hull, floatOffset } = definition;
    return new Box3(new V(hull.minX, 0, hull.minZ), new V(hull.maxX, hull.maxY + floatOffset, hull.maxZ));
  }
  return hitBoxExtent(definition.hitBoxes);
}
