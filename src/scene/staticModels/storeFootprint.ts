import { editGlb } from '../modelFiles/editGlb.ts';
import { readModelMeshes } from '../modelFiles/modelMeshes.ts';
import { Material } from '../three.ts';
import { extractModel } from './extractModel.ts';
import type { ResolvedModelSettings } from './modelSettings.ts';
import { footprintExtras } from './storedFootprint.ts';

/**
 * Works out where the model of a binary glTF file is solid and stores it in the file, so that a map of many
 * models need not do it each time it is built.
 */
export async function storeFootprint(glb: Uint8Array, settings: ResolvedModelSettings): Promise<Uint8Array> {
  if (!settings.collide) return glb;
  const source = await readModelMeshes(glb, settings.file, async () => new Uint8Array());
  const { footprint } = extractModel('', source, settings, () => new Material());
  return editGlb(glb, (description) => {
    description.extras = footprintExtras(footprint, settings);
  });
}
