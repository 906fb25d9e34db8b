// The points about which moving parts turn, and the physics wheels that lie there.
import { sameData } from '#core/plainData.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import { tupleOf } from '#studio/shared/project/draftValues.ts';
import { boundsOf, type ModelObjects, meanOf, objectsOf, otherPartsOf, wheelRadius } from './modelObjects.ts';
import { partsOf, type VehicleDraft, wheelsOf } from './vehicleDraft.ts';

/** How far a pivot may be from where its object turns to count as lying there, in metres. */
const ORIGIN_TOLERANCE = 0.001;
const DECIMALS = 6;

/** The physics wheel that a part shows. */
export const wheelOf = (draft: VehicleDraft, partId: string) =>
  wheelsOf(draft).find(({ visualPart }) => visualPart === partId);

/** Moves a part's pivot, and with it the physics wheel that the part shows. */
export function setPivot(draft: VehicleDraft, partId: string, pivot: Vector3Tuple): void {
  const part = partsOf(draft).get(partId);
  if (!part) return;
  part.pivot = [...pivot];
  const wheel = wheelOf(draft, partId);
  if (wheel) wheel.position = [...pivot];
}

const ROTORS: ReadonlySet<string> = new Set(['rotor', 'tailRotor', 'propeller']);
const MOUNTED: ReadonlySet<string> = new Set(['turret', 'barrel', 'mg', 'chin', 'motor', 'oarL', 'oarR']);
/** The fraction of a part's length by which its origin may always lie outside it, such as below a rotor. */
const MOUNT_LENGTH = 0.05;

/** Whether a part turns on the spot, and so about a point that is within its reach. */
export const turnsOnSpot = (draft: VehicleDraft, partId: string): boolean =>
  ROTORS.has(partId) || MOUNTED.has(partId) || partId.startsWith('wheel') || !!wheelOf(draft, partId);

/**
 * Where a part's objects turn: at the origin of the first. Modelling programs can move the origins of all objects to that
 * of the scene; a part that is too far away from its origin to turn about it turns about its middle, and a barrel about
 * its rear end.
 */
function turningPoint(
  draft: VehicleDraft,
  partId: string,
  nodes: readonly [Object3D, ...Object3D[]],
  objects: ModelObjects,
): V {
  const origin = nodes[0].getWorldPosition(new V());
  if (!turnsOnSpot(draft, partId)) return origin;
  const others = otherPartsOf(draft, partId, objects);
  const bounds = boundsOf(nodes, others);
  if (bounds.isEmpty()) return origin;
  const size = bounds.getSize(new V());
  const middle = ROTORS.has(partId) ? meanOf(nodes, others) : bounds.getCenter(new V());
  if (partId === 'barrel') {
    middle.z = bounds.min.z;
    // Its trunnions may lie inside the turret.
    bounds.min.z -= size.z;
  }
  const reach = Math.max(size.y / 2, MOUNT_LENGTH * Math.max(size.x, size.y, size.z));
  return bounds.distanceToPoint(origin) > reach ? middle : origin;
}

function moveTo(draft: VehicleDraft, partId: string, point: V): void {
  const [x, y, z] = point.toArray().map((value) => Number(value.toFixed(DECIMALS)));
  setPivot(draft, partId, [x ?? 0, y ?? 0, z ?? 0]);
}

/** Moves a part's pivot to where its objects turn, and gives its wheel their radius. */
export function setPivotToObjects(draft: VehicleDraft, partId: string, objects: ModelObjects): void {
  const [first, ...more] = objectsOf(partsOf(draft).get(partId), objects);
  if (!first) return;
  moveTo(draft, partId, turningPoint(draft, partId, [first, ...more], objects));
  const wheel = wheelOf(draft, partId);
  const radius = wheel ? wheelRadius(draft, partId, objects) : 0;
  if (wheel && radius > 0) wheel.radius = radius;
}

/**
 * Makes an edit of the draft or its model, after which the pivots that lay where one of their objects turns still do.
 * Returns the ids of the parts that have objects, by whether their pivots followed.
 */
export function keepPivots(
  draft: VehicleDraft,
  objects: ModelObjects,
  edit: () => void,
): Readonly<Record<'followed' | 'left', readonly string[]>> {
  const parts = [...partsOf(draft)].flatMap(([id, part]) => {
    const [first, ...more] = objectsOf(part, objects);
    if (!first) return [];
    const pivot = new V(...tupleOf(part.pivot));
    const groups = [[first, ...more] as const, ...more.map((node) => [node] as const)];
    const places = groups.flatMap((nodes) => [
      () => turningPoint(draft, id, nodes, objects),
      // A gun may stand on its pivot, out of its own reach.
      () => nodes[0].getWorldPosition(new V()),
    ]);
    const follows = places.find((place) => place().distanceTo(pivot) < ORIGIN_TOLERANCE);
    return [{ id, follows }];
  });
  edit();
  for (const { id, follows } of parts) if (follows) moveTo(draft, id, follows());
  const idsOf = (followed: boolean) =>
    parts.filter(({ follows }) => !follows !== followed).map(({ id }) => id);
  return { followed: idsOf(true), left: idsOf(false) };
}

/** The parts whose pivots the author has placed elsewhere than the preset or the objects do. */
export const placedPivots = (draft: VehicleDraft, preset: VehicleDraft, objects: ModelObjects) =>
  keepPivots(draft, objects, () => {}).left.filter(
    (id) => !sameData(partsOf(draft).get(id)?.pivot, partsOf(preset).get(id)?.pivot),
  );

/** Gives a part other objects, and moves its pivot to where they turn. */
export function assignObjects(
  draft: VehicleDraft,
  partId: string,
  nodes: readonly string[],
  objects: ModelObjects,
): void {
  // What is assigned to one part no longer counts for the middle of another that carries it.
  keepPivots(draft, objects, () => Object.assign(partsOf(draft).get(partId) ?? {}, { nodes: [...nodes] }));
  setPivotToObjects(draft, partId, objects);
}
