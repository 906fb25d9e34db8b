// The vehicles of a project: presets, imported models, removal.
import { INSTALLED_PACKAGES } from '#content/packages/installedPackages.ts';
import { embedModel } from '#content/projects/embeddedModel.ts';
import { loadVehiclePreset } from '#content/projects/vehicles/newVehicle.ts';
import { VEHICLE_PRESETS } from '#content/projects/vehicles/vehiclePresets.ts';
import { assert } from '#core/checks.ts';
import { MAX_MODEL_BYTES, parseOutsideModel } from '#scene/modelFiles/outsideModel.ts';
import { freeModel } from '#studio/shared/viewport/modelSlot.ts';
import type { VehicleState } from '../vehicleWorkshop.ts';
import { autoAssign } from './rigEdits.ts';

export const PRESET_UNAVAILABLE = 'Enable this preset’s vehicle package and reload Studio to use it.';

export function isPresetAvailable(presetId: string): boolean {
  const packageId = VEHICLE_PRESETS.find(({ id }) => id === presetId)?.packageId;
  return INSTALLED_PACKAGES.some(({ id }) => id === packageId);
}

export async function showCurrent(state: VehicleState): Promise<void> {
  await state.refresh();
  state.preview.fit();
}

/** Gives the new project the car's model. It stays clean. */
export async function loadFirstVehicle(state: VehicleState): Promise<void> {
  try {
    if (isPresetAvailable('car'))
      state.store.load({ ...state.store.project, vehicles: [await loadVehiclePreset('car')] });
  } finally {
    await showCurrent(state);
  }
}

export async function addPreset(state: VehicleState, presetId: string): Promise<void> {
  assert(isPresetAvailable(presetId), PRESET_UNAVAILABLE);
  const entry = await loadVehiclePreset(presetId);
  state.store.edit(({ vehicles }) => {
    let number = vehicles.length + 1;
    while (vehicles.some(({ id }) => id === `vehicle-${number}`)) number++;
    if (vehicles.length === 1 && !vehicles[0]?.model) vehicles.pop();
    state.select(vehicles.push({ ...entry, id: `vehicle-${number}` }) - 1);
  });
  await showCurrent(state);
}

export async function removeVehicle(state: VehicleState): Promise<void> {
  assert(state.store.project.vehicles.length > 1, 'Keep at least one vehicle in the project.');
  state.store.edit(({ vehicles }) => vehicles.splice(state.selected, 1));
  await state.refresh();
}

export async function importFile(state: VehicleState, file: File): Promise<void> {
  assert(file.size <= MAX_MODEL_BYTES, 'Vehicle GLB exceeds 40 MiB.');
  await importBuffer(state, await file.arrayBuffer(), file.name);
}

/** Makes a GLB file the current vehicle's model. A file that doesn't parse changes nothing. */
export async function importBuffer(state: VehicleState, buffer: ArrayBuffer, name: string): Promise<void> {
  const parsed = await parseOutsideModel(buffer);
  try {
    state.store.edit(() => {
      state.current.model = embedModel(name, new Uint8Array(buffer));
      autoAssign(state.draft, parsed.scene);
    });
  } finally {
    freeModel(parsed);
  }
  await showCurrent(state);
  state.page.note(
    state.report?.ok
      ? 'Vehicle model imported. Check parts, physical points and seats before testing.'
      : 'Model imported for configuration. Resolve missing required parts before testing/export.',
  );
}
