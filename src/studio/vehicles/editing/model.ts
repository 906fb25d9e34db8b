import { embedModel, isOtherVersion, modelBudget } from '#content/projects/embeddedModel.ts';
import { MODELS_TOO_LARGE } from '#content/projects/vehicles/vehicleProject.ts';
import { assert } from '#core/checks.ts';
import { MAX_MODEL_BYTES, parseOutsideModel } from '#scene/modelFiles/outsideModel.ts';
import { freeModel } from '#studio/shared/viewport/modelSlot.ts';
import type { VehicleWorkshop } from '../vehicleWorkshop.ts';
import { autoAssign } from './autoAssign.ts';
import { placedPivots } from './pivots.ts';
import { presetOf } from './vehicleDraft.ts';
import { showCurrent } from './vehicleList.ts';

export async function importModel(workshop: VehicleWorkshop, file: File): Promise<void> {
  assert(file.size <= MAX_MODEL_BYTES, 'Vehicle GLB exceeds 40 MiB.');
  await importBuffer(workshop, await file.arrayBuffer(), file.name);
}

/** Makes a GLB file the current vehicle's model. A file that is refused changes nothing. */
export async function importBuffer(
  workshop: VehicleWorkshop,
  buffer: ArrayBuffer,
  name: string,
): Promise<void> {
  const parsed = await parseOutsideModel(buffer);
  try {
    workshop.applyTyped();
    const model = embedModel(name, new Uint8Array(buffer));
    // With more, the project could no longer be saved.
    const vehicles = workshop.project.vehicles.with(workshop.selected, { ...workshop.current, model });
    vehicles.map(({ model }) => model).forEach(modelBudget(MODELS_TOO_LARGE));
    workshop.restPose();
    workshop.store.change(() => {
      const { current, draft, preview } = workshop;
      const placed = isOtherVersion(current.model, model)
        ? placedPivots(draft, presetOf(current), preview.objects())
        : undefined;
      current.model = model;
      autoAssign(draft, parsed.scene, placed);
    });
  } finally {
    freeModel(parsed);
  }
  await showCurrent(workshop);
  workshop.page.note(
    workshop.report?.ok
      ? 'Vehicle model imported. Check parts, physical points and seats before testing.'
      : 'Model imported for configuration. Resolve missing required parts before testing/export.',
  );
}
