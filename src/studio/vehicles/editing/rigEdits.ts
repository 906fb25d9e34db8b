// Edits of a draft that change more than one field.
import { V, type Vector3Tuple } from '#core/vector.ts';
import { anchorOrigin, anchorsOf, mountsOf, seatsOf, type VehicleDraft } from './vehicleDraft.ts';

export const DEFAULT_SEAT_POSITION: Vector3Tuple = [0, 1.5, 0];
export const DEFAULT_SEAT_CAMERA = { dist: 8, height: 3 };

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
