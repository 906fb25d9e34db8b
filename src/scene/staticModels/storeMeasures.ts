/*
 * Measures a model and writes the result into its own file. The meshes are read once;
 * `extractModel` derives the footprint from them and `placedParts` the box, both under the same
 * settings, and `editGlb` puts the two into the description.
 */
import { editGlb } from '../modelFiles/editGlb.ts';
import { readModelMeshes } from '../modelFiles/modelMeshes.ts';
import { Material } from '../three.ts';
import { extractModel } from './extractModel.ts';
import { measuresExtras } from './modelMeasures.ts';
import { placedParts } from './modelParts.ts';
import type { ResolvedModelSettings } from './modelSettings.ts';

/** Takes the measures of the model in a binary glTF file and stores them in it. */
export async function storeMeasures(glb: Uint8Array, settings: ResolvedModelSettings): Promise<Uint8Array> {
  const source = await readModelMeshes(glb, settings.file, async () => new Uint8Array());
  const material = new Material();
  const { footprint } = extractModel('', { meshes: source.meshes }, settings, () => material);
  const { box } = placedParts(new Map([[material, source.meshes]]), settings.scale);
  return editGlb(glb, (description) => {
    // Replaces the extras as a whole, so whatever they held before is gone.
    description.extras = measuresExtras({ box, footprint }, settings);
  });
}
