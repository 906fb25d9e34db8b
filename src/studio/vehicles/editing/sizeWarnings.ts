import { V } from '#core/vector.ts';
import { Box3 } from '#scene/three.ts';
import { lengthOf, OTHER_UNITS, relativeSize } from './modelTransform.ts';
import { boxesOf, type VehicleDraft } from './vehicleDraft.ts';

/** Metres. The barrel of the preset's tank reaches out 1.7 m. */
const MAX_OVERHANG = 1.8;

/**
 * Reports a model in other units than metres, and a ground vehicle of which people, walls and bullets would meet only the
 * middle.
 */
export function sizeWarnings(draft: VehicleDraft, model: Box3): string[] {
  const size = relativeSize(draft, model);
  if (size >= OTHER_UNITS || size <= 1 / OTHER_UNITS)
    return [
      `The model is ${lengthOf(model).toPrecision(3)} m long. Set the Model scale before anything else.`,
    ];
  if (draft.kind !== 'car' && draft.kind !== 'tank') return [];
  const hull = new Box3();
  for (const { x, y, z, w, h, l } of boxesOf(draft))
    hull.union(new Box3().setFromCenterAndSize(new V(x, y, z), new V(w, h, l)));
  const overhang = Math.max(...hull.min.sub(model.min).toArray(), ...model.max.sub(hull.max).toArray());
  if (overhang <= MAX_OVERHANG) return [];
  return [
    `The model reaches ${overhang.toFixed(1)} m beyond its collision boxes. Reduce the Model scale, or enlarge them under Collision shape.`,
  ];
}
