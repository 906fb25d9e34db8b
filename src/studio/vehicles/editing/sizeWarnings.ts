import { V } from '#core/vector.ts';
import type { Box3 } from '#scene/three.ts';
import { hitBoxExtent } from '#simulation/vehicles/base/hitBoxes.ts';
import { type ModelObjects, wheelRadius } from './modelObjects.ts';
import { lengthOf, OTHER_UNITS, relativeSize, SMALLEST_FIT } from './modelTransform.ts';
import { boxesOf, hullOf, type VehicleDraft, wheelsOf } from './vehicleDraft.ts';

/** Metres by which a model may reach beyond its boxes along each axis: tanks have turrets and barrels. */
const MAX_OVERHANG = { car: new V(0.6, 1.8, 1), tank: new V(0.6, 1.8, 1.8) };
/** Metres by which a box may reach beyond a small model. */
const MAX_GAP = 0.5;
/** Metres by which boxes may reach beyond the first, whose outline is all that people walk around. */
const MAX_PASSABLE = new V(0.3, Infinity, 0.3);

/** The factor by which aircraft and boats may be larger or smaller than what the boxes are made for. */
const USUAL_SIZES = 1.5;
/** A wheel whose radius differs from the model's by this factor visibly floats or sinks. */
const MAX_WHEEL_RATIO = 1.25;

/** How far one box reaches beyond another along each axis; negative where it doesn't. */
const overhang = (inner: Box3, outer: Box3): V =>
  inner.min.clone().sub(outer.min).max(outer.max.clone().sub(inner.max));

const largest = (lengths: V): number => Math.max(...lengths.toArray());

/** Reports a model in other units than metres. */
export function unitWarnings(draft: VehicleDraft, model: Box3): string[] {
  const size = relativeSize(draft, model);
  if (size < OTHER_UNITS && size > 1 / OTHER_UNITS) return [];
  return [`The model is ${lengthOf(model).toPrecision(3)} m long. Set the Model scale before anything else.`];
}

/** Reports a model of which people, walls and bullets would meet only the middle, or the air around it. */
export function sizeWarnings(draft: VehicleDraft, model: Box3): string[] {
  const size = relativeSize(draft, model);
  if (draft.kind !== 'car' && draft.kind !== 'tank') {
    if (size > 1 / USUAL_SIZES && size < USUAL_SIZES) return [];
    const [what, where] =
      draft.kind === 'boat'
        ? ['deck, the hull and the collision boxes', 'them under Advanced configuration']
        : ['collision boxes', 'them under Collision shape'];
    const [length, fitting] = [lengthOf(model), lengthOf(model) / size].map((metres) => metres.toFixed(1));
    return [
      `The ${what} fit a model ${fitting} m long, but it is ${length} m long. Change the Model scale, or ${where}.`,
    ];
  }
  const hull = hullOf(draft);
  if (hull.isEmpty()) return [];
  const beyond = overhang(hull, model);
  if (largest(beyond.clone().sub(MAX_OVERHANG[draft.kind])) > 0)
    return [
      `The model reaches ${largest(beyond).toFixed(1)} m beyond its collision boxes. Reduce the Model scale, or enlarge them under Collision shape.`,
    ];
  const outline = hitBoxExtent(boxesOf(draft).slice(0, 1));
  if (largest(overhang(outline, hull).sub(MAX_PASSABLE)) > 0)
    return [
      'People walk through collision boxes beyond Box 1. Make Box 1 as long and wide as all of them together; it may be flat.',
    ];
  const gap = largest(overhang(model, hull));
  if (size < SMALLEST_FIT && gap > MAX_GAP)
    return [
      `The collision boxes reach ${gap.toFixed(1)} m beyond the model. Increase the Model scale, or reduce them under Collision shape.`,
    ];
  return [];
}

/** Reports wheels that drive with another radius than the model shows. */
export function wheelWarnings(draft: VehicleDraft, objects: ModelObjects): string[] {
  const wrong = wheelsOf(draft).flatMap(({ visualPart = '', radius = 0 }) => {
    const shown = wheelRadius(draft, visualPart, objects);
    const isRight = Math.max(radius / shown, shown / radius) <= MAX_WHEEL_RATIO;
    return shown > 0 && !isRight ? `${visualPart} ${shown.toFixed(2)} m` : [];
  });
  if (wrong.length === 0) return [];
  return [`The wheels have other radii in the model than under Movement and physics: ${wrong.join(', ')}.`];
}
