import { INSTALLED_PACKAGES } from '#content/packages/installedPackages.ts';
import { loadVehiclePreset } from '#content/projects/vehicles/newVehicle.ts';
import { VEHICLE_PRESETS } from '#content/projects/vehicles/vehiclePresets.ts';
import { assert } from '#core/checks.ts';
import type { VehicleWorkshop } from '../vehicleWorkshop.ts';

export const PRESET_UNAVAILABLE = 'Enable this preset’s vehicle package and reload Studio to use it.';

export function isPresetAvailable(presetId: string): boolean {
  const packageId = VEHICLE_PRESETS.find(({ id }) => id === presetId)?.packageId;
  return INSTALLED_PACKAGES.some(({ id }) => id === packageId);
}

export async function showCurrent(workshop: VehicleWorkshop): Promise<void> {
  await workshop.refresh();
  workshop.preview.fit();
}

export async function selectVehicle(workshop: VehicleWorkshop, index: number): Promise<void> {
  workshop.applyTyped();
  workshop.select(index);
  return showCurrent(workshop);
}

/** Gives the new project the car's model. It stays clean. */
export async function loadFirstVehicle(workshop: VehicleWorkshop): Promise<void> {
  try {
    if (isPresetAvailable('car'))
      workshop.store.load({ ...workshop.project, vehicles: [await loadVehiclePreset('car')] });
  } finally {
    await showCurrent(workshop);
  }
}

export async function addPreset(workshop: VehicleWorkshop, presetId: string): Promise<void> {
  assert(isPresetAvailable(presetId), PRESET_UNAVAILABLE);
  workshop.applyTyped();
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
  if (workshop.project.vehicles.length === 1)
    return workshop.page.note('Keep at least one vehicle in the project.', true);
  workshop.applyTyped();
  workshop.store.change(({ vehicles }) => vehicles.splice(workshop.selected, 1));
  await workshop.refresh();
}
