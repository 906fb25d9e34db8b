// The bundled vehicle addons: the workshop's presets with their models, exported like any vehicle project.
import { posix } from 'node:path';
import type { ExportBundle } from '#content/projects/addonFiles.ts';
import { embedModel } from '#content/projects/embeddedModel.ts';
import { exportVehicleFiles } from '#content/projects/vehicles/exportVehicles.ts';
import { newVehicle, newVehicleProject } from '#content/projects/vehicles/newVehicle.ts';
import { VEHICLE_PRESETS, type VehiclePreset } from '#content/projects/vehicles/vehiclePresets.ts';
import type { AssetGenerator } from '../generator.ts';
import { briscoTruckModel } from './briscoTruck.ts';
import { vehiclePresetModel } from './vehiclePresetModel.ts';

const ADDONS = [
  {
    id: 'zembrick-vehicles',
    label: 'Zembrick vehicles',
    summary: 'Cars, armour, aircraft and boats: the presets of the Vehicle Workshop.',
  },
  { id: 'brisco-truck', label: 'Brisco truck', summary: 'A farm pickup with a timber bed.' },
];
const TEXT_FILES = ['manifest.json', 'package.json', 'vehicles.json', 'index.js', 'README.md'];

const modelOf = ({ id }: VehiclePreset) =>
  id === 'brisco-truck' ? briscoTruckModel() : vehiclePresetModel(id);

function addonFiles(details: (typeof ADDONS)[number]): [string, AssetGenerator[string]][] {
  const presets = VEHICLE_PRESETS.filter(({ packageId }) => packageId === details.id);
  const entryOf = async (preset: VehiclePreset) => ({
    ...newVehicle(preset.id, { id: posix.basename(preset.modelFile, '.glb') }),
    model: embedModel(preset.modelFile, await modelOf(preset)),
  });
  let bundle: Promise<ExportBundle> | undefined;
  const textFile = async (path: string): Promise<Uint8Array> => {
    bundle ??= Promise.all(presets.map(entryOf)).then((vehicles) =>
      exportVehicleFiles({
        ...newVehicleProject(),
        ...details,
        author: 'Zembrick',
        packageConfigured: true,
        vehicles,
      }),
    );
    const file = (await bundle).files.find((candidate) => candidate.path === path);
    if (!file || !('text' in file)) throw new Error('The export has no such text');
    return new TextEncoder().encode(file.text);
  };
  const folder = `bundled/addons/${details.id}`;
  return [
    ...TEXT_FILES.map((path): [string, AssetGenerator[string]] => [
      `${folder}/${path}`,
      () => textFile(path),
    ]),
    ...presets.map((preset): [string, AssetGenerator[string]] => [
      `${folder}/${preset.modelFile}`,
      () => modelOf(preset),
    ]),
  ];
}

export default Object.fromEntries(ADDONS.flatMap(addonFiles)) satisfies AssetGenerator;
