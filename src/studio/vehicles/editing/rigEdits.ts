// Edits of a draft that change more than one field.
import { V, type Vector3Tuple } from '#core/vector.ts';
import { Box3, type Object3D } from '#scene/three.ts';
import {
  anchorOrigin,
  anchorsOf,
  mountsOf,
  partsOf,
  seatsOf,
  type VehicleDraft,
  wheelsOf,
} from './vehicleDraft.ts';

export const DEFAULT_SEAT_POSITION: Vector3Tuple = [0, 1.5, 0];
export const DEFAULT_SEAT_CAMERA = { dist: 8, height: 3 };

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

/** The parts that turn all the way round, besides wheels. */
const ROTORS: ReadonlySet<string> = new Set(['rotor', 'tailRotor', 'propeller']);

/**
 * Where a part's object turns: at its origin. Modelling programs can move the origins of all objects to that of the scene;
 * a wheel or rotor that is more than its radius away from its origin turns about its middle.
 */
export function turningPoint(draft: VehicleDraft, partId: string, object: Object3D): V {
  const origin = object.getWorldPosition(new V());
  const bounds = new Box3();
  if (wheelOf(draft, partId) || ROTORS.has(partId)) bounds.setFromObject(object, true);
  const isDetached = !bounds.isEmpty() && bounds.distanceToPoint(origin) > heightOf(bounds) / 2;
  return isDetached ? bounds.getCenter(origin) : origin;
}

const heightOf = ({ min, max }: Box3): number => max.y - min.y;

/** The radius in metres of the wheel that an object shows; not positive for an object without a mesh. */
export const wheelRadius = (object: Object3D): number =>
  Number((heightOf(new Box3().setFromObject(object, true)) / 2).toPrecision(6));

/** Moves a part's pivot to where a model object turns, and gives its wheel the object's radius. */
export function setPivotToObject(draft: VehicleDraft, partId: string, object: Object3D): void {
  const wheel = wheelOf(draft, partId);
  setPivot(draft, partId, turningPoint(draft, partId, object).toArray());
  const radius = wheelRadius(object);
  if (wheel && radius > 0) wheel.radius = radius;
}

function setSeatAnchor(draft: VehicleDraft, index: number, position: Vector3Tuple): void {
  const anchors = {
    ...draft.rig?.anchors,
    [`seat${index}`]: { part: 'root', position: [...position] as Vector3Tuple },
  };
  draft.rig = { ...draft.rig, anchors };
}

export function setSeatPosition(draft: VehicleDraft, index: number, position: Vector3Tuple): void {
  const seat = seatsOf(draft)[index];
  if (!seat) return;
  setSeatAnchor(draft, index, position);
  if (draft.kind === 'boat') seat.pos = [...position];
}

/** `point` is in the vehicle's frame. */
export function placeMount(draft: VehicleDraft, mountId: string, point: Vector3Tuple): void {
  const mount = mountsOf(draft).get(mountId);
  if (mount) mount.position = new V(...point).sub(new V(...anchorOrigin(draft, mount))).toArray();
}

/** Returns the new seat's index. */
export function addSeat(draft: VehicleDraft): number {
  const index = seatsOf(draft).length;
  const seat = {
    name: `Passenger ${index}`,
    role: 'passenger',
    weapons: [],
    camera: { ...DEFAULT_SEAT_CAMERA },
  };
  const aboard = draft.kind === 'boat' && {
    pos: [0, 0.5, 0] as Vector3Tuple,
    standSpot: [0, 0, 1] as Vector3Tuple,
    eye: 1,
  };
  draft.seats = [...seatsOf(draft), { ...seat, ...aboard }];
  setSeatAnchor(draft, index, DEFAULT_SEAT_POSITION);
  return index;
}

/** The later seats keep their anchors, under their new indices. */
export function removeSeat(draft: VehicleDraft, index: number): void {
  const anchors = anchorsOf(draft);
  const seats = seatsOf(draft);
  for (let later = index; later < seats.length; later++) {
    const next = anchors.get(`seat${later + 1}`);
    if (next) anchors.set(`seat${later}`, next);
    else anchors.delete(`seat${later}`);
  }
  draft.seats = seats.toSpliced(index, 1);
  draft.rig = { ...draft.rig, anchors: Object.fromEntries(anchors) };
}
