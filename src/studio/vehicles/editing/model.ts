import { embedModel, isOtherVersion } from '#content/projects/embeddedModel.ts';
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

/** Makes a GLB file the current vehicle's model. A file that doesn't parse changes nothing. */
export async function importBuffer(
  workshop: VehicleWorkshop,
  buffer: ArrayBuffer,
  name: string,
): Promise<void> {
  const parsed = await parseOutsideModel(buffer);
  try {
    workshop.applyTyped();
    workshop.restPose();
    workshop.store.change(() => {
      const { current, draft, preview } = workshop;
      const model = embedModel(name, new Uint8Array(buffer));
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
