import { hasId } from '#content/definitions/vehicles/fieldChecks.ts';
import { inspectVehicleModel, type ModelReport } from '#content/definitions/vehicles/inspectVehicleModel.ts';
import { isSkinned } from '#content/definitions/vehicles/modelObjects.ts';
import { fieldsOf } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';

interface VehicleAssetReport extends ModelReport {
  /** The definition's part ids. */
  readonly parts: string[];
}

/** Parts at the nose and the tail, and what the advice calls them. */
const NOSE_AND_TAIL = [
  {
    front: ['wheel_FL', 'wheel_FR'],
    rear: ['wheel_RL', 'wheel_RR'],
    words: ['The front wheels lie', 'the rear wheels'],
  },
  { front: ['rotor'], rear: ['tailRotor'], words: ['The rotor lies', 'the tail rotor'] },
  { front: ['motor'], rear: ['propeller'], words: ['The motor lies', 'the propeller'] },
] as const;
/** Metres between them below which they don't tell where the vehicle faces. */
const MIN_LENGTH = 0.1;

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
  for (const { front, rear, words } of NOSE_AND_TAIL) {
    const facing = facingOf(parts, front, rear);
    if (!facing) continue;
    // One of a boat's two propellers may lie beside the motor, and a plane's is in front of it.
    if (front[0] === 'motor' && (kind !== 'boat' || facing !== 'backward')) continue;
    const tilt = Math.sin((fieldsOf(model).rotation as Vector3Tuple | undefined)?.[0] ?? 0);
    // The rotations apply in the order X, Y, Z, so a model that was tilted upright turns about its own Z axis.
    const button = Math.abs(tilt) < 0.5 ? 'Turn Y' : 'Roll Z';
    const times =
      facing === 'backward' ? 'twice' : (facing === 'right') === tilt < 0.5 ? 'once' : 'three times';
    const place = facing === 'backward' ? 'behind' : 'beside';
    warnings.push(`${words[0]} ${place} ${words[1]}: press ${button} +90° ${times}.`);
  }
  return { ok: errors.length === 0, errors, warnings, nodes, parts: Object.keys(parts) };
}

/** Where a vehicle faces, by the middles of two groups of parts; undefined for forward, and if they don't tell. */
function facingOf(
  parts: object,
  front: readonly string[],
  rear: readonly string[],
): 'backward' | 'left' | 'right' | undefined {
  const middle = (ids: readonly string[], axis: 0 | 2): number =>
    ids.reduce((sum, id) => {
      const pivot = fieldsOf(fieldsOf(parts)[id]).pivot as Vector3Tuple | undefined;
      return sum + (pivot?.[axis] ?? NaN) / ids.length;
    }, 0);
  const [sideways, forward] = [middle(front, 0) - middle(rear, 0), middle(front, 2) - middle(rear, 2)];
  if (!(Math.hypot(sideways, forward) > MIN_LENGTH)) return undefined;
  if (Math.abs(forward) >= Math.abs(sideways)) return forward < 0 ? 'backward' : undefined;
  return sideways > 0 ? 'left' : 'right';
}
