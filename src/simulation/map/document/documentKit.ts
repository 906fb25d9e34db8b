import type { Object3D } from '#scene/three.ts';
import { Kit } from '../kit.ts';
import type { MapRecord } from '../mapRecord.ts';

/** Metres around the map in which things can still be met, by whoever flies or floats out there. */
const BEYOND = 250;

/** The workbench for what stands on a document's ground. */
export function documentKit(
  scene: Object3D | undefined,
  { heightAt, bounds: { minX, maxX, minZ, maxZ } }: Pick<MapRecord, 'heightAt' | 'bounds'>,
): Kit {
  const kit = new Kit(scene, undefined, { heightAt });
  kit.reach = { minX: minX - BEYOND, maxX: maxX + BEYOND, minZ: minZ - BEYOND, maxZ: maxZ + BEYOND };
  return kit;
}
