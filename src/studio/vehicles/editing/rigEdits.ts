// Edits of a draft that change more than one field.
import { hasMuzzle } from '#content/definitions/vehicles/mountedWeapons.ts';
import { VEHICLE_WEAPONS } from '#content/stock/vehicleWeapons.ts';
import { clamp } from '#core/math.ts';
import { ownValue } from '#core/plainData.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { numberOf } from '#studio/shared/project/draftValues.ts';
import { anchorOrigin, anchorsOf, hullOf, mountsOf, seatsOf, type VehicleDraft } from './vehicleDraft.ts';

export const DEFAULT_SEAT_POSITION: Vector3Tuple = [0, 1.5, 0];
const BOAT_SEAT_POSITION: Vector3Tuple = [0, 0.5, 0];
/** Metres. */
const STAND_AHEAD = 0.65;
export const DEFAULT_SEAT_CAMERA = { dist: 8, height: 3 };

function setAnchor(draft: VehicleDraft, id: string, position: Vector3Tuple): void {
  const anchors = { ...draft.rig?.anchors, [id]: { part: 'root', position: [...position] as Vector3Tuple } };
  draft.rig = { ...draft.rig, anchors };
}

export function setSeatPosition(draft: VehicleDraft, index: number, position: Vector3Tuple): void {
  const seat = seatsOf(draft)[index];
  if (!seat) return;
  setAnchor(draft, `seat${index}`, position);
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

/** A weapon that has no firing point gets one on the vehicle's roof, which the author can move. */
export function armSeat(draft: VehicleDraft, index: number, weapons: readonly string[]): void {
  const seat = seatsOf(draft)[index];
  if (!seat) return;
  seat.weapons = [...weapons];
  const roof = Math.max(0, hullOf(draft).max.y);
  const known = { ...VEHICLE_WEAPONS, ...draft.weapons };
  for (const id of weapons) {
    if (!hasMuzzle(id, ownValue(known, id), draft.rig?.anchors ?? {})) setAnchor(draft, id, [0, roof, 0]);
  }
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
