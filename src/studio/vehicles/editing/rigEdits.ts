// Edits of a draft that change more than one field.
import { clamp } from '#core/math.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { numberOf } from '#studio/shared/project/draftValues.ts';
import { anchorOrigin, anchorsOf, mountsOf, seatsOf, type VehicleDraft } from './vehicleDraft.ts';

export const DEFAULT_SEAT_POSITION: Vector3Tuple = [0, 1.5, 0];
const BOAT_SEAT_POSITION: Vector3Tuple = [0, 0.5, 0];
/** Metres. */
const STAND_AHEAD = 0.65;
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
  if (draft.kind !== 'boat') return;
  seat.pos = [...position];
  seat.standSpot = standSpotAt(draft, position);
}

/** On a boat's deck in front of a seat. */
function standSpotAt({ deck, deckY }: VehicleDraft, [x, , z]: Vector3Tuple): Vector3Tuple {
  const { minX, maxX, minZ, maxZ } = { ...deck };
  return [
    clamp(x, numberOf(minX, x), numberOf(maxX, x)),
    numberOf(deckY, 0),
    clamp(z + STAND_AHEAD, numberOf(minZ, z), numberOf(maxZ, z)),
  ];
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
  const isBoat = draft.kind === 'boat';
  draft.seats = [...seatsOf(draft), { ...seat, ...(isBoat && { eye: 1 }) }];
  setSeatPosition(draft, index, isBoat ? BOAT_SEAT_POSITION : DEFAULT_SEAT_POSITION);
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
