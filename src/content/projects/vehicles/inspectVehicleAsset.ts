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
  const facing = facingOf(parts);
  if (facing) {
    const tilt = Math.sin((fieldsOf(model).rotation as Vector3Tuple | undefined)?.[0] ?? 0);
    // The rotations apply in the order X, Y, Z, so a model that was tilted upright turns about its own Z axis.
    const button = Math.abs(tilt) < 0.5 ? 'Turn Y' : 'Roll Z';
    const times =
      facing === 'backward' ? 'twice' : (facing === 'right') === tilt < 0.5 ? 'once' : 'three times';
    const place = facing === 'backward' ? 'behind' : 'beside';
    warnings.push(`The front wheels lie ${place} the rear wheels: press ${button} +90° ${times}.`);
  }
  return { ok: errors.length === 0, errors, warnings, nodes, parts: Object.keys(parts) };
}

/** Where a car on four wheels faces; undefined for forward, and if its wheels don't tell. */
function facingOf(parts: object): 'backward' | 'left' | 'right' | undefined {
  const positions = (axis: 0 | 2, ...ids: string[]): number[] =>
    ids.flatMap((id) => (fieldsOf(fieldsOf(parts)[id]).pivot as Vector3Tuple | undefined)?.[axis] ?? []);
  /** 1 if all front wheels are further along the axis than the rear wheels, −1 if all are less far. */
  const order = (axis: 0 | 2): number => {
    const front = positions(axis, 'wheel_FL', 'wheel_FR');
    const rear = positions(axis, 'wheel_RL', 'wheel_RR');
    if (front.length === 0 || rear.length === 0) return 0;
    return Number(Math.min(...front) > Math.max(...rear)) - Number(Math.max(...front) < Math.min(...rear));
  };
  const [sideways, forward] = [order(0), order(2)];
  if (forward !== 0) return forward < 0 ? 'backward' : undefined;
  if (sideways !== 0) return sideways > 0 ? 'left' : 'right';
  return undefined;
}
