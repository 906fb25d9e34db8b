/*
 * Reads an object project from unknown data at two levels of strictness. The draft reader checks
 * size, format and what the editor needs to open the items, then returns a copy. The full
 * validator clones first and works on that clone: metadata and identity, then objects, then
 * assemblies, whose parts may refer only to models that this project's objects import. The format
 * version is set last because it depends on the normalised content. Both readers take the same two
 * callbacks, which refuse a model or an asset by throwing.
 */
import { objectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import { isListOf } from '#content/definitions/vehicles/fieldChecks.ts';
import { validateAssembly } from '#content/documents/assemblyCheck.ts';
import { creatorAsset } from '#content/documents/creatorProps.ts';
import { versionParts } from '#content/packages/versions.ts';
import { assert } from '#core/checks.ts';
import { cloneData, fieldsOf, isRecord, jsonLength, plainData } from '#core/plainData.ts';
import { type ModelInspector, modelBudget } from '../embeddedModel.ts';
import { validateProjectMetadata, type WorkshopProject } from '../projectMetadata.ts';
import { INVALID_MODEL, inspectObjectModel, MODELS_TOO_LARGE, modelPlacement } from './objectModel.ts';
import {
  type AssemblyEntry,
  allDefinitions,
  localModelId,
  MAX_ENTRIES,
  modelId,
  OBJECT_FORMAT,
  OBJECT_PROJECT_LIMIT,
  type ObjectEntry,
  type ObjectProject,
  type ValidObjectProject,
} from './objectProject.ts';

export interface ReadOptions {
  readonly inspectModel?: ModelInspector;
  /** Looks up an installed model; throws if there is none. Default: this process's asset table. */
  readonly findAsset?: (id: string) => { readonly package?: string };
}

/** What every file has. Fields that are added later need a default, since older files lack them. */
type SavedProject = WorkshopProject & {
  formatVersion: ObjectProject['formatVersion'];
  objects: Pick<ObjectEntry, 'id' | 'definition'>[];
};

const MAX_LABEL_LENGTH = 100;
const MAX_REGISTERED_ID_LENGTH = 128;
const MAX_MODEL_NAME_LENGTH = 128;
const MAX_DRAFT_TEXT_LENGTH = 500_000;
const TOO_MANY_ASSEMBLIES = `A pack supports up to ${MAX_ENTRIES} assemblies`;

/**
 * One letter plus up to 63 more characters, so 64 at most: "a-1" passes, "1a" and "A" do not. Dots
 * are excluded, which leaves the dot free to join a pack ID to an item ID.
 */
const isId = (value: unknown): value is string =>
  typeof value === 'string' && /^[a-z][a-z0-9-]{0,63}$/.test(value);

/**
 * Keys have at most 80 characters. Numbers and nested objects are refused, so a numeric input has
 * to be kept as text.
 */
const isDraftField = ([key, value]: [string, unknown]): boolean =>
  /^[A-Za-z][A-Za-z0-9-]{0,79}$/.test(key) &&
  (typeof value === 'boolean' || (typeof value === 'string' && value.length <= MAX_DRAFT_TEXT_LENGTH));

function checkFormat(value: unknown): void {
  const { format, formatVersion } = fieldsOf(value);
  // The comparison is strict, so the text "2" does not count as version 2.
  assert(
    format === OBJECT_FORMAT && [1, 2, 3].some((version) => version === formatVersion),
    'Unsupported object project version',
  );
}

/** Returns a copy of a project that is fit to be opened and saved. Ids, definitions and details may be incomplete. */
export function readObjectProjectDraft(
  value: unknown,
  { inspectModel = inspectObjectModel, findAsset = creatorAsset }: ReadOptions = {},
): ObjectProject {
  plainData(value);
  assert(jsonLength(value) <= OBJECT_PROJECT_LIMIT, 'Object project exceeds 96 MiB');
  checkFormat(value);
  // A project without assemblies is read as having an empty list. Only undefined gets this
  // default; null goes on to the list check.
  const { objects, assemblies = [] } = fieldsOf(value);
  assert(isListOf(objects, 1, MAX_ENTRIES), `An object project needs 1-${MAX_ENTRIES} items`);
  assert(isListOf(assemblies, 0, MAX_ENTRIES), TOO_MANY_ASSEMBLIES);
  for (const entry of objects) {
    const { definition, model, draftFields = {} } = fieldsOf(entry);
    assert(typeof definition === 'object' && definition, 'Each draft item needs an object definition');
    if (model !== undefined) inspectModel(model, INVALID_MODEL);
    const { asset, model: reference } = fieldsOf(definition);
    // The asset has not been validated in a draft, so it is turned into text for the lookup. An ID
    // that findAsset does not know stops the draft from opening.
    if (asset !== undefined) findAsset(String(asset));
    assert(reference === undefined, 'Draft model references must use an embedded imported GLB');
    assert(
      isRecord(draftFields) && Object.entries(draftFields).every(isDraftField),
      'Invalid draft editor fields',
    );
  }
  // The cast goes to SavedProject instead of ObjectProject on purpose: if ObjectProject gains a
  // required field that SavedProject lacks, this return no longer compiles.
  return cloneData(value) as unknown as SavedProject;
}

/** Returns a normalised copy whose format version follows its content; throws on the first error. */
export function validateObjectProject(value: unknown, options: ReadOptions = {}): ValidObjectProject {
  plainData(value);
  // Later steps overwrite definitions, models and the version on this copy instead of on the
  // caller's value. The cast proves nothing yet, which is why the fields are read again below as
  // unknown.
  const project = cloneData(fieldsOf(value)) as unknown as ValidObjectProject;
  validateProjectMetadata(project);
  checkFormat(project);
  const { id, label, version, objects } = fieldsOf(project);
  assert(
    isId(id) &&
      typeof label === 'string' &&
      label.trim() &&
      label.length <= MAX_LABEL_LENGTH &&
      typeof version === 'string' &&
      /^\d+\.\d+\.\d+$/.test(version) &&
      isListOf(objects, 1, MAX_ENTRIES),
    'Invalid object pack name, version or contents',
  );
  // Stricter than the pattern above: "01.0.0" matches the pattern but is refused here.
  versionParts(version);
  normalizeObjects(project, options);
  if (project.assemblies !== undefined) project.assemblies = validAssemblies(project);
  // The order of these two checks matters. A project with both an imported model and a door is
  // first set to 2 and then to 3, the higher requirement.
  if (project.objects.some(({ model }) => model) || project.assemblies?.length) project.formatVersion = 2;
  if (allDefinitions(project).some(({ components, asset }) => components.door || asset)) {
    project.formatVersion = 3;
  }
  return project;
}

function normalizeObjects(
  project: ValidObjectProject,
  { inspectModel = inspectObjectModel, findAsset = creatorAsset }: ReadOptions,
): void {
  const ids = new Set<string>();
  // One budget is shared by the whole loop, so the size limit applies to the models together and
  // not to each alone.
  const countModel = modelBudget(MODELS_TOO_LARGE);
  for (const entry of project.objects) {
    const { id, model } = fieldsOf(entry);
    // The joined ID can be too long even when both halves are valid: 64 characters, a dot and 64
    // more make 129. With an imported model, the ID built by modelId is measured instead.
    assert(
      isId(id) &&
        !ids.has(id) &&
        (model === undefined ? `${project.id}.${id}` : modelId(project.id, id)).length <=
          MAX_REGISTERED_ID_LENGTH,
      'Each object needs a unique lowercase ID; combined pack/model IDs must fit 128 characters',
    );
    ids.add(id);
    // The normalised definition replaces the raw one first, so the asset and model checks below
    // read the normalised fields.
    entry.definition = objectDefinition(entry.definition);
    if (entry.definition.asset !== undefined) {
      findAsset(entry.definition.asset);
      assert(model === undefined, 'Choose an installed asset or an imported model, not both');
    }
    assert(
      entry.definition.model === undefined,
      'Project model references are generated from the imported model; remove the manual definition.model field',
    );
    if (entry.model === undefined) continue;
    countModel(model);
    inspectModel(model, INVALID_MODEL);
    const { data, name } = entry.model;
    // The model is rebuilt instead of extended, so fields other than data, placement and name are
    // dropped. A long name is cut to 128 characters, and one that is not text is left out.
    entry.model = {
      data,
      ...modelPlacement(model),
      ...(typeof name === 'string' && { name: name.slice(0, MAX_MODEL_NAME_LENGTH) }),
    };
  }
}

function validAssemblies({ id: packId, objects, assemblies }: ValidObjectProject): AssemblyEntry[] {
  assert(isListOf(assemblies, 0, MAX_ENTRIES), TOO_MANY_ASSEMBLIES);
  // Objects without an imported model yield an empty array, which flatMap drops, so a part that
  // refers to such an object fails the check below.
  const models = new Set(objects.flatMap(({ id, model }) => (model ? localModelId(id) : [])));
  const ids = new Set<string>();
  return assemblies.map((entry) => {
    const { id } = fieldsOf(entry);
    assert(
      isId(id) && !ids.has(id) && `${packId}.${id}`.length <= MAX_REGISTERED_ID_LENGTH,
      'Assemblies need unique lowercase IDs fitting the package namespace',
    );
    ids.add(id);
    const definition = validateAssembly(entry.definition);
    for (const part of definition.parts) {
      const { model } = part.definition;
      assert(
        model === undefined || models.has(model),
        `Assembly model is missing from this project: ${model}`,
      );
    }
    return { ...entry, definition };
  });
}
