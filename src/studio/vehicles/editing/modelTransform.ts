// Places a vehicle's model, and keeps the rest of the definition in proportion with it.
import { isRecord, sameData } from '#core/plainData.ts';
import { perAxis, V } from '#core/vector.ts';
import { Box3, type Object3D } from '#scene/three.ts';
import { numberOf, tupleOf } from '#studio/shared/project/draftValues.ts';
import type { ModelObjects } from './modelObjects.ts';
import { keepPivots, wheelOf } from './pivots.ts';
import { anchorsOf, boxesOf, seatsOf, type VehicleDraft } from './vehicleDraft.ts';

export const lengthOf = (model: Box3): number => Math.max(...model.getSize(new V()).toArray());

const scaleOf = ({ model }: VehicleDraft): number => numberOf(model?.scale, 1) || 1;

/** Gives an object the draft's model transform. */
export function placeModel(holder: Object3D, draft: VehicleDraft): void {
  const { model } = draft;
  holder.scale.setScalar(scaleOf(draft));
  holder.rotation.set(...tupleOf(model?.rotation));
  holder.position.set(...tupleOf(model?.offset));
  holder.updateMatrixWorld(true);
}

/** A model that is too large or too small for its collision box by this factor is not in metres yet. */
export const OTHER_UNITS = 10;

/** Drops rounding errors, so that a size that is changed in several steps ends where one step would. */
function rounded(size: number): number {
  const short = Number(size.toPrecision(9));
  return Math.abs(short - size) < 1e-12 * Math.abs(size) ? short : size;
}

function resize<Key extends string>(record: { [key in Key]?: number }, key: Key, factor: number): void {
  const size: unknown = record[key];
  if (typeof size === 'number') record[key] = rounded(size * factor);
}

/**
 * How much longer a model is than the collision box that fits it: tanks have barrels, aircraft wings and rotors. The
 * seats, cameras and exits are made for the size of the box.
 */
const BOX_FITS: Readonly<Record<string, number>> = { tank: 1.3, plane: 1.3, heli: 2.8, boat: 1.15 };
const USUAL_FIT = 1.05;

/** A model's size relative to the one that the collision box is made for; 1 without a box or a model. */
export function relativeSize(draft: VehicleDraft, model: Box3): number {
  const hull = Math.max(...boxesOf(draft).flatMap(({ w, h, l }) => [w, h, l]));
  if (model.isEmpty() || !(hull > 0)) return 1;
  return lengthOf(model) / hull / (BOX_FITS[draft.kind ?? ''] ?? USUAL_FIT);
}

/** Relative sizes from here to 1 are within what the box fits. */
export const SMALLEST_FIT = 0.8;

/** How much larger or smaller than the preset's the surroundings of a model should be; 1 if it fits the box. */
function growthOver(draft: VehicleDraft, holder: Object3D): number {
  const size = relativeSize(draft, new Box3().setFromObject(holder));
  if (size <= 1 / OTHER_UNITS || size >= OTHER_UNITS) return 1;
  return size > 1 ? size : Math.min(1, size / SMALLEST_FIT);
}

/**
 * Keeps the seats and firing points in a model that is larger or smaller than its collision box, and cameras and exits
 * outside both.
 */
function resizeSurroundings(draft: VehicleDraft, preset: VehicleDraft, before: number, after: number): void {
  /** What is still as in the preset fits the box, however large the imported model was. */
  const growth = (value: unknown, original: unknown, least = 0): number =>
    Math.max(least, after) / (sameData(value, original) ? 1 : Math.max(least, before));
  resize(draft, 'radius', growth(draft.radius, preset.radius, 1));
  for (const [index, { camera }] of seatsOf(draft).entries()) {
    if (!isRecord(camera)) continue;
    const factor = growth(camera, seatsOf(preset)[index]?.camera, 1);
    resize(camera, 'dist', factor);
    resize(camera, 'height', factor);
  }
  // A boat's seats stay on its deck.
  if (draft.kind === 'boat') return;
  const originals = anchorsOf(preset);
  for (const [id, anchor] of anchorsOf(draft)) {
    const factor = growth(anchor.position, originals.get(id)?.position);
    const position = tupleOf(anchor.position);
    anchor.position = perAxis((axis) => rounded(position[axis] * factor));
  }
}

/**
 * Changes the transform of the model in `holder`. Pivots that lie where one of their objects turns follow it, with
 * the radii of their wheels. Returns the ids of the parts whose pivots stay, although their objects move. `preset` is what
 * the draft was made from.
 */
export function transformModel(
  draft: VehicleDraft,
  preset: VehicleDraft,
  transform: VehicleDraft['model'],
  holder: Object3D,
  objects: ModelObjects,
): readonly string[] {
  const before = { scale: scaleOf(draft), growth: growthOver(draft, holder) };
  const { followed, left } = keepPivots(draft, objects, () => {
    draft.model = { ...draft.model, ...transform };
    placeModel(holder, draft);
  });
  const growth = scaleOf(draft) / before.scale;
  for (const id of followed) {
    const wheel = wheelOf(draft, id);
    if (wheel) resize(wheel, 'radius', growth);
  }
  if (growth !== 1) resizeSurroundings(draft, preset, before.growth, growthOver(draft, holder));
  return left;
}
