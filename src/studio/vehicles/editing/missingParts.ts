import { wheelOf } from './pivots.ts';
import { mountsOf, namesOf, partsOf, type VehicleDraft } from './vehicleDraft.ts';

/** Says how to do without the moving parts for which a model has no objects. */
export function missingPartsAdvice(draft: VehicleDraft): string[] {
  const parts = [...partsOf(draft)];
  const missing = parts.flatMap(([id, { nodes }]) => (namesOf(nodes).length > 0 ? [] : [id]));
  const spare = missing.filter((id) => !wheelOf(draft, id));
  const wheels =
    missing.length > spare.length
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
  const parents = carried.length > 0 ? `, and the "parent" of ${carried.join(', ')}` : '';
  return [
    ...wheels,
    `If the model has no ${spare.join(', ')}, ${detach}delete ${them} from "parts" and "requiredParts" under Advanced configuration${parents}.`,
  ];
}
