import type { Object3D } from '#scene/three.ts';
import { Kit } from '../kit.ts';
import type { MapRecord } from '../mapRecord.ts';

/** Collision extends this far beyond the map's bounds, for anything that flies or floats there. */
const COLLISION_MARGIN_METRES = 250;

/** A kit for placing objects on a document's terrain. */
export function documentKit(
  scene: Object3D | undefined,
  { heightAt, bounds: { minX, maxX, minZ, maxZ } }: Pick<MapRecord, 'heightAt' | 'bounds'>,
): Kit {
  const kit = new Kit(scene, undefined, { heightAt });
  kit.reach = {
    minX: minX - COLLISION_MARGIN_METRES,
    maxX: maxX + COLLISION_MARGIN_METRES,
    minZ: minZ - COLLISION_MARGIN_METRES,
    maxZ: maxZ + COLLISION_MARGIN_METRES,
  };
  return kit;
}
