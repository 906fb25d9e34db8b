import { hasId } from '#content/definitions/vehicles/fieldChecks.ts';
import { inspectVehicleModel, type ModelReport } from '#content/definitions/vehicles/inspectVehicleModel.ts';
import { isSkinned } from '#content/definitions/vehicles/modelObjects.ts';
import { fieldsOf } from '#core/plainData.ts';

interface VehicleAssetReport extends ModelReport {
  /** The definition's part ids. */
  readonly parts: string[];
}

/** Checks a model (glTF JSON or a loaded scene graph) against a project entry or a definition, which may be a draft. */
export function inspectVehicleAsset(asset: object, entryOrDefinition: object): VehicleAssetReport {
  const definition = fieldsOf(fieldsOf(entryOrDefinition).definition ?? entryOrDefinition);
  const { kind, rig, requiredParts, seats } = definition;
  const parts = fieldsOf(fieldsOf(rig).parts);
  const anchors = fieldsOf(fieldsOf(rig).anchors);
  const { errors, warnings, nodes } = inspectVehicleModel(asset, definition);
  if (isSkinned(asset)) {
    errors.push('Use a rigid vehicle model with separate moving objects, not a skinned character.');
  }
  for (const id of Array.isArray(requiredParts) ? requiredParts : []) {
    if (!hasId(parts, id)) errors.push(`Assign the required moving part: ${id}`);
  }
  for (const index of kind !== 'boat' && Array.isArray(seats) ? seats.keys() : []) {
    if (!anchors[`seat${index}`]) errors.push(`Place seat ${index + 1} in the model.`);
  }
  return { ok: errors.length === 0, errors, warnings, nodes, parts: Object.keys(parts) };
}
