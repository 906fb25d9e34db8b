import { SpatialHash } from '#core/spatialHash.ts';
import type { Object3D } from '#scene/three.ts';
import { INDEX_CELL_METRES, Kit } from '../kit.ts';
import type { MapRecord } from '../mapRecord.ts';

/** Collision extends this far beyond the map's bounds, for anything that flies or floats there. */
const COLLISION_MARGIN_METRES = 250;

/** Large maps get coarser spatial indexes, since one block may cover every cell. */
const MAX_INDEX_CELLS_PER_SIDE = 256;

/** In metres. */
export const indexCellSize = ({ minX, maxX, minZ, maxZ }: MapRecord['bounds']): number =>
  Math.max(INDEX_CELL_METRES, Math.max(maxX - minX, maxZ - minZ) / MAX_INDEX_CELLS_PER_SIDE);

/** A kit for placing objects on a document's terrain. */
export function documentKit(
  scene: Object3D | undefined,
  { heightAt, bounds }: Pick<MapRecord, 'heightAt' | 'bounds'>,
): Kit {
  const kit = new Kit(scene, undefined, { heightAt });
  const { minX, maxX, minZ, maxZ } = bounds;
  const cell = indexCellSize(bounds);
  kit.solidIndex = new SpatialHash(cell);
  kit.colliderIndex = new SpatialHash(cell);
  kit.platformIndex = new SpatialHash(cell);
  kit.reach = {
    minX: minX - COLLISION_MARGIN_METRES,
    maxX: maxX + COLLISION_MARGIN_METRES,
    minZ: minZ - COLLISION_MARGIN_METRES,
    maxZ: maxZ + COLLISION_MARGIN_METRES,
  };
  return kit;
}
