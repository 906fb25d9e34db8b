// The vehicles of a project: presets, imported models, removal.
import { INSTALLED_PACKAGES } from '#content/packages/installedPackages.ts';
import { embedModel } from '#content/projects/embeddedModel.ts';
import { loadVehiclePreset } from '#content/projects/vehicles/newVehicle.ts';
import { VEHICLE_PRESETS } from '#content/projects/vehicles/vehiclePresets.ts';
import { assert } from '#core/checks.ts';
import { MAX_MODEL_BYTES, parseOutsideModel } from '#scene/modelFiles/outsideModel.ts';
import { freeModel } from '#studio/shared/viewport/modelSlot.ts';
import type { VehicleWorkshop } from '../vehicleWorkshop.ts';
import { autoAssign } from './rigEdits.ts';

export const PRESET_UNAVAILABLE = 'Enable this preset’s vehicle package and reload Studio to use it.';

export function isPresetAvailable(presetId: string): boolean {
  const packageId = VEHICLE_PRESETS.find(({ id }) => id === presetId)?.packageId;
  return INSTALLED_PACKAGES.some(({ id }) => id === packageId);
}

export async function showCurrent(workshop: VehicleWorkshop): Promise<void> {
  await workshop.refresh();
  workshop.preview.fit();
}

/** Gives the new project the car's model. It stays clean. */
export async function loadFirstVehicle(workshop: VehicleWorkshop): Promise<void> {
  try {
    if (isPresetAvailable('car'))
      workshop.store.load({ ...workshop.store.project, vehicles: [await loadVehiclePreset('car')] });
  } finally {
    await showCurrent(workshop);
  }
}

export async function addPreset(workshop: VehicleWorkshop, presetId: string): Promise<void> {
  assert(isPresetAvailable(presetId), PRESET_UNAVAILABLE);
  const entry = await loadVehiclePreset(presetId);
  workshop.store.change(({ vehicles }) => {
    let number = vehicles.length + 1;
    while (vehicles.some(({ id }) => id === `vehicle-${number}`)) number++;
    if (vehicles.length === 1 && !vehicles[0]?.model) vehicles.pop();
    workshop.select(vehicles.push({ ...entry, id: `vehicle-${number}` }) - 1);
  });
  await showCurrent(workshop);
}

export async function removeVehicle(workshop: VehicleWorkshop): Promise<void> {
  assert(workshop.store.project.vehicles.length > 1, 'Keep at least one vehicle in the project.');
  workshop.store.change(({ vehicles }) => vehicles.splice(workshop.selected, 1));
  await workshop.refresh();
}

export async function importFile(workshop: VehicleWorkshop, file: File): Promise<void> {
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
    workshop.store.change(() => {
      workshop.current.model = embedModel(name, new Uint8Array(buffer));
      autoAssign(workshop.draft, parsed.scene);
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
