import { V } from '#core/vector.ts';
import { Box3 } from '#scene/three.ts';
import { type ModelObjects, objectsOf, wheelRadius } from './modelObjects.ts';
import { lengthOf, OTHER_UNITS, relativeSize, SMALLEST_FIT } from './modelTransform.ts';
import { boxesOf, partsOf, type VehicleDraft, wheelsOf } from './vehicleDraft.ts';

/** Metres. The barrel of the preset's tank reaches out 1.7 m. */
const MAX_OVERHANG = 1.8;
/** Metres by which a box may reach beyond a small model. */
const MAX_GAP = 0.5;

/** The factor by which aircraft and boats may be larger or smaller than what the boxes are made for. */
const USUAL_SIZES = 1.5;
/** A wheel whose radius differs from the model's by this factor visibly floats or sinks. */
const MAX_WHEEL_RATIO = 1.25;

/** How far one box reaches beyond another. */
const overhang = (inner: Box3, outer: Box3): number =>
  Math.max(...inner.min.clone().sub(outer.min).toArray(), ...outer.max.clone().sub(inner.max).toArray());

/**
 * Reports a model in other units than metres, and one of which people, walls and bullets would meet only the middle, or
 * the air around it.
 */
export function sizeWarnings(draft: VehicleDraft, model: Box3): string[] {
  const size = relativeSize(draft, model);
  if (size >= OTHER_UNITS || size <= 1 / OTHER_UNITS)
    return [
      `The model is ${lengthOf(model).toPrecision(3)} m long. Set the Model scale before anything else.`,
    ];
  if (draft.kind !== 'car' && draft.kind !== 'tank') {
    if (size > 1 / USUAL_SIZES && size < USUAL_SIZES) return [];
    const [what, where] =
      draft.kind === 'boat'
        ? ['deck and the collision boxes', 'them under Advanced configuration']
        : ['collision boxes', 'them under Collision shape'];
    const [length, fitting] = [lengthOf(model), lengthOf(model) / size].map((metres) => metres.toFixed(1));
    return [
      `The ${what} fit a model ${fitting} m long, but it is ${length} m long. Change the Model scale, or ${where}.`,
    ];
  }
  const hull = new Box3();
  for (const { x, y, z, w, h, l } of boxesOf(draft))
    hull.union(new Box3().setFromCenterAndSize(new V(x, y, z), new V(w, h, l)));
  const beyond = overhang(hull, model);
  if (beyond > MAX_OVERHANG)
    return [
      `The model reaches ${beyond.toFixed(1)} m beyond its collision boxes. Reduce the Model scale, or enlarge them under Collision shape.`,
    ];
  const gap = overhang(model, hull);
  if (size < SMALLEST_FIT && gap > MAX_GAP)
    return [
      `The collision boxes reach ${gap.toFixed(1)} m beyond the model. Increase the Model scale, or reduce them under Collision shape.`,
    ];
  return [];
}

/** Reports wheels that drive with another radius than the model shows. */
export function wheelWarnings(draft: VehicleDraft, objects: ModelObjects): string[] {
  const parts = partsOf(draft);
  const wrong = wheelsOf(draft).flatMap(({ visualPart = '', radius = 0 }) => {
    const shown = wheelRadius(objectsOf(parts.get(visualPart), objects));
    const isRight = Math.max(radius / shown, shown / radius) <= MAX_WHEEL_RATIO;
    return shown > 0 && !isRight ? `${visualPart} ${shown.toFixed(2)} m` : [];
  });
  if (wrong.length === 0) return [];
  return [`The wheels have other radii in the model than under Movement and physics: ${wrong.join(', ')}.`];
}
