import { INSTALLED_PACKAGES, readPackageFile } from '#content/packages/installedPackages.ts';
import { assert } from '#core/checks.ts';
import { cloneData, fieldsOf } from '#core/plainData.ts';
import { embedModel } from '../embeddedModel.ts';
import { heli, jet, plane } from './airPresets.ts';
import { motorboat, rowboat } from './boatPresets.ts';
import { apc, briscoTruck, car, pickup, tank } from './groundPresets.ts';
import type { PresetFields } from './presetRig.ts';
import { VEHICLE_PRESETS, type VehiclePresetId } from './vehiclePresets.ts';
import { modelPath, VEHICLE_FORMAT, type VehicleEntry, type VehicleProject } from './vehicleProject.ts';

const PRESET_FIELDS: Readonly<Record<VehiclePresetId, () => PresetFields>> = {
  car,
  pickup,
  apc,
  tank,
  plane,
  jet,
  heli,
  rowboat,
  motorboat,
  'brisco-truck': briscoTruck,
};

const findPreset = (id: string) => VEHICLE_PRESETS.find((preset) => preset.id === id);

export const newVehicleProject = (): VehicleProject => ({
  format: VEHICLE_FORMAT,
  formatVersion: 1,
  id: 'my-vehicles',
  label: 'My Vehicles',
  version: '1.0.0',
  summary: '',
  description: '',
  author: '',
  packageConfigured: false,
  vehicles: [newVehicle()],
});

/** A vehicle with a preset's definition and no model. */
export function newVehicle(presetId = 'car', options: { id?: string; label?: string } = {}): VehicleEntry {
  const preset = findPreset(presetId);
  assert(preset, 'Choose a vehicle preset');
  const { id = presetId, label = preset.label } = options;
  const fields = PRESET_FIELDS[preset.id]();
  const model = { apiVersion: 1, url: modelPath(id), scale: 1, rotation: [0, 0, 0], offset: [0, 0, 0] };
  const definition = {
    kind: preset.kind,
    name: label,
    mass: 1400,
    health: 500,
    bulletMult: 1,
    radius: 2.5,
    reverseSpeed: 5,
    accel: 8,
    turnRate: 1,
    physics: {},
    ...fields,
    model: { ...model, ...fieldsOf(fields.model) },
    requiredParts: Object.keys(fields.rig.parts),
  };
  // The presets share vectors, and the workshop edits a definition in place.
  return { id, label, preset: presetId, model: null, definition: cloneData(definition) };
}

/** A vehicle with a preset's definition and its model, read from the installed addon. */
export async function loadVehiclePreset(presetId: string): Promise<VehicleEntry> {
  const preset = findPreset(presetId);
  assert(preset, 'Unknown vehicle preset');
  const addon = INSTALLED_PACKAGES.find(({ type, id }) => type === 'addon' && id === preset.packageId);
  assert(
    addon,
    'The original vehicle preset package is disabled or unavailable. Enable it or import a model.',
  );
  const bytes = await readPackageFile(addon, preset.modelFile);
  assert(bytes, 'Could not load vehicle preset model');
  return { ...newVehicle(presetId), model: embedModel(`${presetId}.glb`, bytes) };
}
