import type { VehicleKind } from '#content/definitions/vehicles/vehicleSchema.ts';
import { freezeData } from '#core/plainData.ts';

export interface VehiclePreset<Id extends string = VehiclePresetId> {
  readonly id: Id;
  readonly label: string;
  readonly kind: VehicleKind;
  /** The addon that holds the model. */
  readonly packageId: string;
  /** The model's path inside that addon, and from the content root. */
  readonly modelFile: string;
  readonly modelUrl: string;
}

const preset = <Id extends string>(
  id: Id,
  label: string,
  kind: VehicleKind,
  packageId = 'zembrick-vehicles',
  modelFile = `models/${id}.glb`,
): VehiclePreset<Id> => ({
  id,
  label,
  kind,
  packageId,
  modelFile,
  modelUrl: `addons/${packageId}/${modelFile}`,
});

/** The vehicles that the Vehicle Workshop starts from. */
export const VEHICLE_PRESETS = freezeData([
  preset('car', 'Car', 'car'),
  preset('pickup', 'Pickup truck', 'car'),
  preset('apc', 'Wheeled APC', 'car'),
  preset('tank', 'Tank', 'tank'),
  preset('plane', 'Propeller plane', 'plane'),
  preset('jet', 'Fighter jet', 'jet'),
  preset('heli', 'Helicopter', 'heli'),
  preset('rowboat', 'Rowboat', 'boat'),
  preset('motorboat', 'Motorboat', 'boat'),
  preset('brisco-truck', 'Brisco truck', 'car', 'brisco-truck', 'models/truck.glb'),
] as const);

export type VehiclePresetId = (typeof VEHICLE_PRESETS)[number]['id'];
