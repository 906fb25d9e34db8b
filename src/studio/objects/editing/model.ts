// The three looks of an object: a simple box, an installed model, an imported GLB.
import type { AuthoredObject } from '#content/definitions/objects/objectDefinition.ts';
import { MAX_MODEL_SCALE } from '#content/definitions/objects/objectModels.ts';
import { inspectSelfContainedGlb, MAX_GLB_BYTES } from '#content/definitions/selfContainedGlb.ts';
import { creatorAsset } from '#content/documents/creatorProps.ts';
import {
  type EmbeddedModel,
  embedModel,
  isInOtherUnits,
  isOtherVersion,
  modelBudget,
} from '#content/projects/embeddedModel.ts';
import {
  type EmbeddedObjectModel,
  hasSkins,
  MODELS_TOO_LARGE,
  modelPlacement,
} from '#content/projects/objects/objectModel.ts';
import type { ObjectEntry } from '#content/projects/objects/objectProject.ts';
import { NOT_EDITING } from '#content/projects/objects/objectWorkflow.ts';
import { usableDefinition } from '#content/projects/objects/usableDefinition.ts';
import { assert } from '#core/checks.ts';
import { QUARTER_TURN } from '#core/math.ts';
import { fieldsOf } from '#core/plainData.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { parseOutsideModel } from '#scene/modelFiles/outsideModel.ts';
import { Box3, type Object3D } from '#scene/three.ts';
import { freeModel } from '#studio/shared/viewport/modelSlot.ts';
import { UP } from '../form/editForm.ts';
import { captureObjectDraftFields, populateObjectFields, usablePlacement } from '../form/objectForm.ts';
import type { ObjectWorkshop } from '../objectWorkshop.ts';
import { apply, assertModelUnused, withChangedObject } from './objectList.ts';

/** Metres: the sides of a collision box. */
const MIN_SIDE = 0.02;
const MAX_SIDE = 32;
/** A model whose longest side is outside this range was made in other units, and is scaled to `RESCALED_SPAN`. */
const SPAN_RANGE = [0.1, MAX_SIDE] as const;
const RESCALED_SPAN = 1.2;
/** How far a box may be from a model's sides and still count as fitted to it, in metres. */
const FIT_TOLERANCE = 0.001;

type Look = Partial<Pick<AuthoredObject, 'asset' | 'assetYaw' | 'size'>>;

const boxSides = (size: V) => size.clone().clampScalar(MIN_SIDE, Number.POSITIVE_INFINITY).toArray();

function measure(model: Object3D): { size: V; centre: V } {
  const box = new Box3().setFromObject(model, true);
  return { size: box.getSize(new V()), centre: box.getCenter(new V()) };
}

/** Replaces the selected object's model as one undo step. Unapplied edits of other fields stay, as draft fields. */
function changeLook(workshop: ObjectWorkshop, look: Look, model?: EmbeddedObjectModel): void {
  const { model: _model, draftFields: _draft, ...kept } = workshop.current;
  const { asset: _asset, assetYaw: _yaw, ...definition } = fieldsOf(kept.definition);
  const entry: ObjectEntry = {
    ...kept,
    definition: { ...definition, ...look } as AuthoredObject,
    ...(model && { model }),
  };
  if (workshop.fieldsDirty) {
    const replaced = Object.entries(populateObjectFields(entry)).filter(
      ([id]) => id.startsWith('model-') || (look.size && id.startsWith('size-')),
    );
    entry.draftFields = { ...captureObjectDraftFields(workshop.form), ...Object.fromEntries(replaced) };
  }
  const project = withChangedObject(workshop, entry);
  // Beyond this limit the project could neither be applied nor, soon after, saved.
  if (model) project.objects.map(({ model }) => model).forEach(modelBudget(MODELS_TOO_LARGE));
  workshop.commit(project);
}

export function removeModel(workshop: ObjectWorkshop): void {
  if (workshop.testing) return;
  assertModelUnused(workshop);
  changeLook(workshop, {});
}

export function chooseInstalledModel(workshop: ObjectWorkshop): void {
  assert(!workshop.testing, NOT_EDITING);
  const { asset } = workshop.choices;
  const { size, defaultScale = 1 } = creatorAsset(asset).creator;
  assertModelUnused(workshop);
  const [x, y, z] = boxSides(new V(...size).multiplyScalar(defaultScale));
  changeLook(
    workshop,
    z > x ? { asset, assetYaw: QUARTER_TURN, size: [z, y, x] } : { asset, assetYaw: 0, size: [x, y, z] },
  );
  workshop.page.note('Installed model selected. Enable Interactive hinged door for door behavior.');
}

/**
 * Places another version of the current model like the old one, and fits the collision box again if it was fitted.
 * Undefined for other models, and for a version in other units.
 */
async function updatedLook(
  { current, preview }: ObjectWorkshop,
  embedded: EmbeddedModel,
  scene: Object3D,
): Promise<{ size: Vector3Tuple; model: EmbeddedObjectModel } | undefined> {
  const { model: old } = current;
  if (!old || !isOtherVersion(old, embedded)) return undefined;
  await preview.show(current).catch(() => {});
  const before = measure(preview.model ?? scene);
  const { scale, rotation, offset } = usablePlacement(old);
  scene.scale.setScalar(scale);
  scene.rotation.set(...rotation);
  scene.position.set(...offset);
  const { size, centre } = measure(scene);
  const longest = Math.max(...size.toArray());
  const growth = longest / Math.max(...before.size.toArray());
  if (longest > MAX_SIDE || isInOtherUnits(growth)) return undefined;
  const { size: chosen } = usableDefinition(current.definition);
  const unfitted = new V(...boxSides(before.size)).sub(new V(...chosen)).length() + before.centre.length();
  if (!(unfitted < FIT_TOLERANCE)) return { size: [...chosen], model: { ...old, ...embedded } };
  const moved = new V(...offset).sub(centre).toArray();
  return { size: boxSides(size), model: { ...embedded, scale, rotation, offset: moved } };
}

export async function importModel(workshop: ObjectWorkshop, file: File): Promise<void> {
  assert(!workshop.testing, NOT_EDITING);
  assert(file.size <= MAX_GLB_BYTES, 'Choose a GLB up to 40 MiB');
  const buffer = await file.arrayBuffer();
  const description = inspectSelfContainedGlb(buffer);
  assert(!hasSkins(description), 'Choose a rigid GLB without character skins');
  const embedded = embedModel(file.name, new Uint8Array(buffer));
  const parsed = await parseOutsideModel(buffer);
  const { size, centre } = measure(parsed.scene);
  const update = await updatedLook(workshop, embedded, parsed.scene);
  freeModel(parsed);

  const span = Math.max(size.x, size.y, size.z);
  assert(Number.isFinite(span) && span >= 0.00001, 'The model contains no visible geometry');
  const scale =
    span < SPAN_RANGE[0] || span > SPAN_RANGE[1] ? Math.min(RESCALED_SPAN / span, MAX_MODEL_SCALE) : 1;
  // A door leaf's width lies along X.
  const turn = workshop.form['has-door'] && size.z > size.x ? QUARTER_TURN : 0;
  if (turn) size.set(size.z, size.y, size.x);
  const offset = centre.applyAxisAngle(UP, turn).multiplyScalar(-scale).toArray();
  const model: EmbeddedObjectModel = {
    ...embedded,
    ...modelPlacement({ scale, rotation: [0, turn, 0], offset }),
  };
  if (update) changeLook(workshop, { size: update.size }, update.model);
  else changeLook(workshop, { size: boxSides(size.multiplyScalar(scale)) }, model);
  await workshop.preview.show(workshop.current);
  workshop.page.note(
    parsed.animations.length > 0
      ? 'Model imported. Embedded animation clips are not played; door motion uses engine hinge settings.'
      : 'Model imported. Adjust its scale/rotation, then Apply or Fit collision.',
  );
}

export async function fitCollision(workshop: ObjectWorkshop): Promise<void> {
  const { preview } = workshop;
  apply(workshop);
  const { model } = workshop.current;
  await preview.show(workshop.current).catch(() => {});
  assert(model && preview.model, 'Import a model first');
  const { size, centre } = measure(preview.model);
  assert(
    size.toArray().every((side) => side <= MAX_SIDE),
    'Reduce the model scale: collision boxes support up to 32 meters per axis',
  );
  changeLook(
    workshop,
    { size: boxSides(size) },
    { ...model, offset: new V(...model.offset).sub(centre).toArray() },
  );
  workshop.page.note('Collision box fitted and model centered.');
}
