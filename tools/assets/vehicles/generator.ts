// The bundled vehicle addons: the workshop's presets with their models, exported like any vehicle project.
import { posix } from 'node:path';
import type { ExportBundle } from '#content/projects/addonFiles.ts';
import { embedModel } from '#content/projects/embeddedModel.ts';
import { exportVehicleFiles } from '#content/projects/vehicles/exportVehicles.ts';
import { newVehicle, newVehicleProject } from '#content/projects/vehicles/newVehicle.ts';
import { VEHICLE_PRESETS, type VehiclePreset } from '#content/projects/vehicles/vehiclePresets.ts';
import type { VehicleEntry } from '#content/projects/vehicles/vehicleProject.ts';
import type { AssetGenerator } from '../generator.ts';
import { briscoTruckModel } from './briscoTruck.ts';
import { HULLS } from './hulls.ts';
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

/** The presets that also come in a colour for each side of a war. */
const PAINTED = ['pickup', 'apc'];
const PAINTS = { Blue: 0x3d6fb3, Red: 0xc8553d };
/** One machine gunner would destroy the preset in seconds, which is too little for a war. */
const ARMOURED = { ids: ['apc-blue', 'apc-red'], bulletMult: 0.3 };

interface Variant {
  readonly presetId: string;
  readonly label: string;
  /** The model's path inside the addon. */
  readonly modelFile: string;
  model(): Promise<Uint8Array>;
}

function variantsOf({ id, label, modelFile }: VehiclePreset): Variant[] {
  const model = id === 'brisco-truck' ? briscoTruckModel : () => vehiclePresetModel(id);
  const painted = PAINTED.includes(id) ? Object.entries(PAINTS) : [];
  return [
    { presetId: id, label, modelFile, model },
    ...painted.map(([name, paint]) => ({
      presetId: id,
      label: `${name} ${label[0]?.toLowerCase()}${label.slice(1)}`,
      modelFile: `models/${id}-${name.toLowerCase()}.glb`,
      model: () => vehiclePresetModel(id, paint),
    })),
  ];
}

async function entryOf({ presetId, label, modelFile, model }: Variant): Promise<VehicleEntry> {
  const id = posix.basename(modelFile, '.glb');
  const entry = newVehicle(presetId, { id, label });
  const hitBoxes = HULLS.get(presetId);
  const { ids, bulletMult } = ARMOURED;
  return {
    ...entry,
    definition: {
      ...entry.definition,
      ...(hitBoxes && { hitBoxes }),
      ...(ids.includes(id) && { bulletMult }),
    },
    model: embedModel(modelFile, await model()),
  };
}

function addonFiles(details: (typeof ADDONS)[number]): [string, AssetGenerator[string]][] {
  const variants = VEHICLE_PRESETS.filter(({ packageId }) => packageId === details.id).flatMap(variantsOf);
  let bundle: Promise<ExportBundle> | undefined;
  const textFile = async (path: string): Promise<Uint8Array> => {
    bundle ??= Promise.all(variants.map(entryOf)).then((vehicles) =>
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
    ...variants.map(({ modelFile, model }): [string, AssetGenerator[string]] => [
      `${folder}/${modelFile}`,
      model,
    ]),
  ];
}

export default Object.fromEntries(ADDONS.flatMap(addonFiles)) satisfies AssetGenerator;
