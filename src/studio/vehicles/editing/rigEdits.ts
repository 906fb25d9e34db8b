// Edits of a draft that change more than one field.
import { sceneObjects } from '#content/definitions/vehicles/modelObjects.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { Object3D } from '#scene/three.ts';
import { numberOf, tupleOf } from '#studio/shared/project/draftValues.ts';
import {
  anchorOrigin,
  anchorsOf,
  mountsOf,
  namesOf,
  partsOf,
  seatsOf,
  type VehicleDraft,
  wheelsOf,
} from './vehicleDraft.ts';

export const DEFAULT_SEAT_POSITION: Vector3Tuple = [0, 1.5, 0];
export const DEFAULT_SEAT_CAMERA = { dist: 8, height: 3 };

/** Moves a part's pivot, and with it the physics wheel that the part shows. */
export function setPivot(draft: VehicleDraft, partId: string, pivot: Vector3Tuple): void {
  const part = partsOf(draft).get(partId);
  if (!part) return;
  part.pivot = [...pivot];
  const wheel = wheelsOf(draft).find(({ visualPart }) => visualPart === partId);
  if (wheel) wheel.position = [...pivot];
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

/** Gives an object the draft's model transform. */
export function placeModel(holder: Object3D, { model }: VehicleDraft): void {
  holder.scale.setScalar(numberOf(model?.scale, 1) || 1);
  holder.rotation.set(...tupleOf(model?.rotation));
  holder.position.set(...tupleOf(model?.offset));
  holder.updateMatrixWorld(true);
}

/** How far a pivot may be from its object's origin to count as lying there, in metres. */
const ORIGIN_TOLERANCE = 0.001;
const DECIMALS = 6;

/**
 * Changes the transform of the model in `holder`. Pivots that lie at the origin of one of their objects follow it.
 * Returns the ids of the parts whose pivots stay, although their objects move.
 */
export function transformModel(
  draft: VehicleDraft,
  transform: VehicleDraft['model'],
  holder: Object3D,
  objects: ReadonlyMap<string, Object3D>,
): string[] {
  const parts = [...partsOf(draft)].map(([id, part]) => {
    const nodes = namesOf(part.nodes).flatMap((name) => objects.get(name) ?? []);
    const pivot = new V(...tupleOf(part.pivot));
    const isAtPivot = (node: Object3D) => node.getWorldPosition(new V()).distanceTo(pivot) < ORIGIN_TOLERANCE;
    return { id, isMoved: nodes.length > 0, origin: nodes.find(isAtPivot) };
  });
  draft.model = { ...draft.model, ...transform };
  placeModel(holder, draft);
  for (const { id, origin } of parts) {
    if (!origin) continue;
    const { x, y, z } = origin.getWorldPosition(new V());
    const round = (value: number): number => Number(value.toFixed(DECIMALS));
    setPivot(draft, id, [round(x), round(y), round(z)]);
  }
  return parts.filter(({ isMoved, origin }) => isMoved && !origin).map(({ id }) => id);
}

const normalise = (name: string): string => name.toLowerCase().replace(/[^a-z0-9]/g, '');

/** Further names of a part's object, by normalised part id. */
const ALIASES = new Map([
  ['wheelfl', ['wheelfrontleft', 'frontleftwheel']],
  ['wheelfr', ['wheelfrontright', 'frontrightwheel']],
  ['wheelrl', ['wheelbackleft', 'wheelrearleft']],
  ['wheelrr', ['wheelbackright', 'wheelrearright']],
]);

/** Assigns each part the first object of the model that has its name, and takes that object's origin as its pivot. */
export function autoAssign(draft: VehicleDraft, model: Object3D): void {
  const holder = new Object3D();
  placeModel(holder, draft);
  const objects = sceneObjects(model).filter(({ name }) => name);
  for (const [id, part] of partsOf(draft)) {
    const accepted = [id, ...namesOf(part.nodes), ...(ALIASES.get(normalise(id)) ?? [])].map(normalise);
    // A name without Latin letters normalises to nothing, and matches only itself.
    const match = objects.find(({ name }) =>
      normalise(name) ? accepted.includes(normalise(name)) : namesOf(part.nodes).includes(name),
    );
    part.nodes = match ? [match.name] : [];
    if (match) setPivot(draft, id, holder.localToWorld(match.node.getWorldPosition(new V())).toArray());
  }
}
