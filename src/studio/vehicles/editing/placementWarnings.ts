import { perAxis, V } from '#core/vector.ts';
import type { Box3, Object3D } from '#scene/three.ts';
import { tupleOf } from '#studio/shared/project/draftValues.ts';
import { boundsOf, type ModelObjects, objectsOf } from './modelObjects.ts';
import { lengthOf } from './modelTransform.ts';
import { turnsOnSpot } from './pivots.ts';
import { hullOf, partsOf, type VehicleDraft } from './vehicleDraft.ts';

/** Metres by which a model may miss the ground, and its collision boxes sideways and lengthwise. */
const TOLERANCE = { height: 0.1, side: 0.3, length: 0.5 };
/**
 * Metres below its origin at which a boat's lowest point may lie: a boat that is modelled like a car floats, too. A long one
 * may reach deeper, by a fraction of its length.
 */
const DRAUGHT = { min: -0.2, max: 1, perLength: 0.15 };

function depthOf({ kind }: VehicleDraft, model: Box3): number {
  const depth = -model.min.y;
  const deepest = Math.max(DRAUGHT.max, DRAUGHT.perLength * lengthOf(model));
  const isRight =
    kind === 'boat' ? depth > DRAUGHT.min && depth < deepest : Math.abs(depth) < TOLERANCE.height;
  return isRight ? 0 : depth;
}

/** How far a body lies in front of its hull. One that is only longer or shorter than the hull doesn't. */
function leadOf({ kind }: VehicleDraft, body: Box3, hull: Box3): number {
  const [tail, nose] = [body.min.z - hull.min.z, body.max.z - hull.max.z];
  if (tail * nose < 0 || Math.min(Math.abs(tail), Math.abs(nose)) < TOLERANCE.length) return 0;
  // The boxes of a helicopter are for its cabin, and leave out the tail boom.
  return kind === 'heli' ? nose : (tail + nose) / 2;
}

/** Reports a model that stands below or above the ground, or away from its collision boxes. */
export function placementWarnings(draft: VehicleDraft, model: Object3D, objects: ModelObjects): string[] {
  const hull = hullOf(draft);
  const bounds = boundsOf([model]);
  // Barrels and rotors reach out to one side.
  const moving = [...partsOf(draft)].flatMap(([id, part]) =>
    turnsOnSpot(draft, id) ? objectsOf(part, objects) : [],
  );
  const body = boundsOf([model], moving);
  if (body.isEmpty() || hull.isEmpty()) return [];

  const depth = depthOf(draft, bounds);
  const aside = body.getCenter(new V()).x - hull.getCenter(new V()).x;
  const away = [Math.abs(aside) > TOLERANCE.side ? aside : 0, -depth, leadOf(draft, body, hull)] as const;
  const distance = Math.hypot(away[0], away[2]);
  const faults = [
    depth !== 0 && `${Math.abs(depth).toFixed(2)} m too ${depth > 0 ? 'low' : 'high'}`,
    distance > 0 && `${distance.toFixed(1)} m away from its collision boxes`,
  ].filter(Boolean);
  if (faults.length === 0) return [];
  const offset = tupleOf(draft.model?.offset);
  const right = perAxis((axis) => Number((offset[axis] - away[axis]).toFixed(2)));
  return [`The model is ${faults.join(' and ')}. Change the Model offset to ${right.join(' / ')}.`];
}
