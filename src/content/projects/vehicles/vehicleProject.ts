// The Vehicle Workshop's document: a pack of vehicles with embedded models, saved as a `.zbvehicles` file.
import { isListOf } from '#content/definitions/vehicles/fieldChecks.ts';
import { vehicleDefinition } from '#content/definitions/vehicles/vehicleDefinition.ts';
import type { VehicleDefinition } from '#content/definitions/vehicles/vehicleSchema.ts';
import { assert } from '#core/checks.ts';
import { cloneData, fieldsOf, isRecord, jsonLength, plainData } from '#core/plainData.ts';
import {
  type EmbeddedModel,
  inspectEmbeddedModel,
  type ModelInspector,
  modelBudget,
  readEmbeddedModel,
} from '../embeddedModel.ts';
import { checkProjectDetails, packageJsonValue } from '../packageDetails.ts';
import type { WorkshopProject } from '../projectMetadata.ts';
import { inspectVehicleAsset } from './inspectVehicleAsset.ts';

export interface VehicleEntry<Definition = Record<string, unknown>, Model = EmbeddedModel | null> {
  /** Names the model file and, after the pack's id and a dot, the registered vehicle. */
  id: string;
  label: string;
  /** The preset that the entry was made from. */
  preset: string;
  model: Model;
  definition: Definition;
}

export interface VehicleProject<Entry = VehicleEntry> extends WorkshopProject {
  formatVersion: 1;
  vehicles: Entry[];
}

export type ValidVehicleEntry = VehicleEntry<VehicleDefinition, EmbeddedModel>;

/** What every file has. Fields that are added later need a default, since older files lack them. */
type SavedProject = WorkshopProject & {
  formatVersion: 1;
  vehicles: Pick<VehicleEntry, 'id' | 'label' | 'preset' | 'model' | 'definition'>[];
};

export const VEHICLE_FORMAT = 'zembrick.vehicles';
/** In characters of compact JSON. */
export const VEHICLE_PROJECT_LIMIT = 96 * 1024 * 1024;
export const MODELS_TOO_LARGE = 'Vehicle models exceed 80 MiB';
const MAX_LABEL_LENGTH = 100;

/** A vehicle's model file inside the exported addon. */
export const modelPath = (entryId: string): string => `models/${entryId}.glb`;

/** An entry's definition, whose model is the entry's own. A draft may say only how that is placed, or nothing of it. */
export function withOwnModel(id: string, definition: unknown): Record<string, unknown> {
  const draft = fieldsOf(definition);
  return { ...draft, model: { apiVersion: 1, ...fieldsOf(draft.model), url: modelPath(id) } };
}

const INVALID_MODEL = 'Choose a self-contained vehicle GLB up to 40 MiB';

interface ReadOptions {
  readonly inspectModel?: ModelInspector;
}

/** Decodes and checks an entry's model. */
export const vehicleModelBytes = (model: unknown): Uint8Array<ArrayBuffer> =>
  readEmbeddedModel(model, INVALID_MODEL).bytes;

/** Returns a copy of a project that is fit to be opened and saved. Ids, definitions and details may be incomplete. */
export function readVehicleProjectDraft(
  value: unknown,
  { inspectModel = inspectEmbeddedModel }: ReadOptions = {},
): VehicleProject {
  plainData(value);
  const { format, formatVersion, vehicles } = fieldsOf(value);
  assert(format === VEHICLE_FORMAT && formatVersion === 1, 'Choose a Zembrick vehicle project (version 1)');
  assert(jsonLength(value) <= VEHICLE_PROJECT_LIMIT, 'Vehicle project exceeds 96 MiB');
  assert(isListOf(vehicles, 1, 32), 'A vehicle project needs 1–32 vehicles');
  const countModel = modelBudget(MODELS_TOO_LARGE);
  for (const entry of vehicles) {
    assert(isRecord(entry), 'Invalid vehicle entry');
    if (!entry.model) continue;
    countModel(entry.model);
    inspectModel(entry.model, INVALID_MODEL);
  }
  return cloneData(value) as unknown as SavedProject;
}

/** Returns a copy with normalised definitions; throws on the first error. A test drive needs no `metadata`. */
export function validateVehicleProject(
  value: unknown,
  {
    metadata = true,
    inspectModel = inspectEmbeddedModel,
  }: ReadOptions & { readonly metadata?: boolean } = {},
): VehicleProject<ValidVehicleEntry> {
  const project = readVehicleProjectDraft(value, { inspectModel });
  checkProjectDetails(project, { forExport: metadata });
  const ids = new Set<string>();
  const vehicles = project.vehicles.map((entry) => {
    assert(
      typeof entry.id === 'string' && /^[a-z][a-z0-9-]{0,31}$/.test(entry.id) && !ids.has(entry.id),
      'Vehicle IDs must be unique lowercase names up to 32 characters',
    );
    ids.add(entry.id);
    return validateEntry(entry, inspectModel);
  });
  // The details are valid without a version, but a package is not.
  const { version } = packageJsonValue(project);
  return { ...project, version, vehicles };
}

function validateEntry(entry: VehicleEntry, inspectModel: ModelInspector): ValidVehicleEntry {
  const { id, label } = entry;
  assert(
    typeof label === 'string' && label.trim() && label.length <= MAX_LABEL_LENGTH,
    'Give each vehicle a name',
  );
  const definition = vehicleDefinition({ ...withOwnModel(id, entry.definition), name: label });
  const { ok, errors } = inspectVehicleAsset(inspectModel(entry.model, INVALID_MODEL), definition);
  assert(ok, `${label}: ${errors.join(' ')}`);
  return { ...entry, model: entry.model as EmbeddedModel, definition };
}
