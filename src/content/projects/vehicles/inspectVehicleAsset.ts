import { hasId } from '#content/definitions/vehicles/fieldChecks.ts';
import { inspectVehicleModel, type ModelReport } from '#content/definitions/vehicles/inspectVehicleModel.ts';
import { isSkinned } from '#content/definitions/vehicles/modelObjects.ts';
import { fieldsOf } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';

interface VehicleAssetReport extends ModelReport {
  /** The definition's part ids. */
  readonly parts: string[];
}

/** Checks a model (glTF JSON or a loaded scene graph) against a project entry or a definition, which may be a draft. */
export function inspectVehicleAsset(asset: object, entryOrDefinition: object): VehicleAssetReport {
  const definition = fieldsOf(fieldsOf(entryOrDefinition).definition ?? entryOrDefinition);
  const { kind, rig, requiredParts, seats, model } = definition;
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
  if (isBackward(parts)) {
    const tilt = (fieldsOf(model).rotation as Vector3Tuple | undefined)?.[0] ?? 0;
    // The rotations apply in the order X, Y, Z, so a model that was tilted upright turns about its own Z axis.
    const turn = Math.abs(Math.sin(tilt)) < 0.5 ? 'Turn Y' : 'Roll Z';
    warnings.push(`The front wheels lie behind the rear wheels: press ${turn} +90° twice.`);
  }
  return { ok: errors.length === 0, errors, warnings, nodes, parts: Object.keys(parts) };
}

function isBackward(parts: object): boolean {
  const positions = (...ids: string[]): number[] =>
    ids.flatMap((id) => (fieldsOf(fieldsOf(parts)[id]).pivot as Vector3Tuple | undefined)?.[2] ?? []);
  const front = positions('wheel_FL', 'wheel_FR');
  const rear = positions('wheel_RL', 'wheel_RR');
  return front.length > 0 && rear.length > 0 && Math.max(...front) < Math.min(...rear);
}
