/*
 * Turns a vehicle project into an addon in two forms: a package object that can be installed at
 * once, and the files of an addon folder. Both validate the project first and then take their data
 * from packData, so IDs and definitions are built the same way. They differ in the model URLs: the
 * exported script resolves relative paths when it runs, while the package object uses the URLs it
 * was given.
 */
import { vehicleDefinition } from '#content/definitions/vehicles/vehicleDefinition.ts';
import type { VehicleDefinition } from '#content/definitions/vehicles/vehicleSchema.ts';
import { addonBundle, type ExportBundle, jsonFile } from '../addonFiles.ts';
import {
  modelPath,
  type ValidVehicleEntry,
  type VehicleProject,
  validateVehicleProject,
} from './vehicleProject.ts';

interface VehiclePackData {
  readonly id: string;
  readonly label: string;
  readonly version: string;
  readonly provides: { readonly vehicles: string[] };
  /** By registered id. */
  readonly vehicles: Record<string, VehicleDefinition>;
}

interface VehiclePackage extends VehiclePackData {
  install(api: { readonly vehicles: { define(id: string, definition: object): unknown } }): void;
}

type ModelUrl = (entry: ValidVehicleEntry) => string;

/**
 * This text becomes the addon's index.js, so it can use only what that folder and the install API
 * provide. Each vehicle is cloned before its URL is made absolute, which leaves the imported JSON
 * data unchanged.
 */
const ENTRY_SCRIPT = `// Vehicle content uses the public API. Paths are relative to this addon.
import data from './vehicles.json' with { type: 'json' };

export default {
  ...data,
  install(api) {
    for (const [id, vehicle] of Object.entries(data.vehicles)) {
      const definition = structuredClone(vehicle);
      definition.model.url = new URL(definition.model.url, import.meta.url).href;
      api.vehicles.define(id, definition);
    }
  },
};
`;

const README = [
  "Install this whole folder in the game's `installed/addons/` folder and restart the game.",
  'In a source checkout, run `npm run build` to rebuild the content catalogue.',
  'The Addons page of the main menu then lists the package; it need not be enabled.',
  'The vehicles appear in Free Mode under Creator Tool → Spawn → Vehicles.',
  'Keep the models and `vehicles.json` together.',
  'The package uses only the public vehicle API and changes nothing in the engine.',
].join(' ');

/**
 * Registered IDs join the pack and the vehicle: pack "cars" with vehicle "van" gives "cars.van".
 * The list in provides is taken from the same keys, so the two cannot differ.
 */
function packData(
  { id, label, version, vehicles: entries }: VehicleProject<ValidVehicleEntry>,
  modelURL: ModelUrl = (entry) => modelPath(entry.id),
): VehiclePackData {
  const vehicles = Object.fromEntries(
    entries.map((entry) => {
      // The URL is set before vehicleDefinition runs, so the definition is checked with the URL it
      // will have.
      const model = { ...entry.definition.model, url: modelURL(entry) };
      return [`${id}.${entry.id}`, vehicleDefinition({ ...entry.definition, model })];
    }),
  );
  return { id, label, version, provides: { vehicles: Object.keys(vehicles) }, vehicles };
}

/** A project as an installable package, for test drives: its package details need not be configured. */
export function vehiclePackage(
  value: unknown,
  { modelURL }: { readonly modelURL?: ModelUrl } = {},
): VehiclePackage {
  // If modelURL is undefined, packData uses its own default, the relative path inside the addon.
  const data = packData(validateVehicleProject(value, { metadata: false }), modelURL);
  return {
    ...data,
    install(api) {
      for (const [id, definition] of Object.entries(data.vehicles)) api.vehicles.define(id, definition);
    },
  };
}

/** The files of a project's addon folder. */
export function exportVehicleFiles(value: unknown): ExportBundle {
  const project = validateVehicleProject(value);
  // The model files use the same modelPath as the URLs in vehicles.json. Changing one without the
  // other would leave the vehicles pointing at files that do not exist.
  return addonBundle(project, { engine: '0.1.7', apis: { vehicleAuthoring: 1 } }, [
    jsonFile('vehicles.json', packData(project)),
    { path: 'index.js', text: ENTRY_SCRIPT },
    { path: 'README.md', text: `# ${project.label}\n\n${README}\n` },
    ...project.vehicles.map((entry) => ({ path: modelPath(entry.id), base64: entry.model.data })),
  ]);
}
