import { wheelOf } from './pivots.ts';
import { mountsOf, namesOf, partsOf, type VehicleDraft, wheelsOf } from './vehicleDraft.ts';

/** A motorcycle has no more. */
const MIN_WHEELS = 2;

/** Says how to do without the moving parts for which a model has no objects. */
export function missingPartsAdvice(draft: VehicleDraft): string[] {
  const parts = [...partsOf(draft)];
  const missing = parts.flatMap(([id, { nodes }]) => (namesOf(nodes).length > 0 ? [] : [id]));
  const missingWheels = missing.filter((id) => wheelOf(draft, id));
  const needsWheels = wheelsOf(draft).length - missingWheels.length < MIN_WHEELS;
  const spare = needsWheels ? missing.filter((id) => !missingWheels.includes(id)) : missing;
  const wheels =
    missingWheels.length > 0
      ? ['If the wheels are part of the body, separate them from it in a 3D modelling program.']
      : [];
  if (spare.length === 0) return wheels;

  const carried = parts.flatMap(([id, { parent = '' }]) =>
    spare.includes(parent) && !spare.includes(id) ? [id] : [],
  );
  const mounts = [...mountsOf(draft)].flatMap(([id, { part = '' }]) => (spare.includes(part) ? [id] : []));
  const detach =
    mounts.length > 0 ? `attach these firing points to another part: ${mounts.join(', ')}. Then ` : '';
  const them = spare.length > 1 ? 'them' : 'it';
  const lists = missingWheels.some((id) => spare.includes(id)) ? '"parts", "wheels"' : '"parts"';
  const parents = carried.length > 0 ? `, and the "parent" of ${carried.join(', ')}` : '';
  return [
    ...wheels,
    `If the model has no ${spare.join(', ')}, ${detach}delete ${them} from ${lists} and "requiredParts" under Advanced configuration${parents}.`,
  ];
}
