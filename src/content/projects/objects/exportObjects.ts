/*
 * Turns an object project into the files of an installable addon. The raw value is first checked
 * for unfinished editing, then validated, and only the validated project feeds the rest. From it
 * come tables of objects, models and assemblies under the package's namespace, a manifest with the
 * interfaces and packages they need, and a script that registers the tables when the addon is
 * installed.
 */
import type { ObjectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import { creatorAsset } from '#content/documents/creatorProps.ts';
import { assert } from '#core/checks.ts';
import { fieldsOf } from '#core/plainData.ts';
import { addonBundle, type ExportBundle, jsonFile, type ManifestOptions } from '../addonFiles.ts';
import { type InstalledPacks, packRequirements } from '../packRequirements.ts';
import { objectPackData, remapAssembly } from './objectPackage.ts';
import { allDefinitions, LOCAL_NAMESPACE, type ValidObjectProject } from './objectProject.ts';
import { type ReadOptions, validateObjectProject } from './readObjectProject.ts';

export interface ExportOptions extends ReadOptions {
  /** Default: this process's installed packages. */
  readonly packages?: InstalledPacks;
}

const README = [
  'The Object Workshop of Zembrick generated this folder.',
  'To install it, put it into `installed/addons/` and restart the game.',
  'Its objects then appear under Objects in the spawn menu.',
  'Keep the model and JSON files with the package: its registrations use them.',
].join(' ');

/**
 * Used for both the URL in the model table and the path of the written file, so the two cannot
 * drift apart.
 */
const modelPath = (objectId: string): string => `models/${objectId}.glb`;

/**
 * Values equal to the defaults do not count: friction 0.7 and restitution 0 need no interface, nor
 * does health with only a maximum. A door alone does not count either, but a door beside another
 * component does.
 */
function usesBehavior({ behavior, components, physics }: ObjectDefinition): boolean {
  const { timer, explosion, interaction, health, door } = components;
  const { friction = 0.7, restitution = 0, collision } = physics;
  return (
    Boolean(behavior || timer || explosion || interaction) ||
    health?.initial !== undefined ||
    health?.sources !== undefined ||
    friction !== 0.7 ||
    restitution !== 0 ||
    collision === false ||
    (door !== undefined && Object.keys(components).length > 1)
  );
}

/** Whether the pack requires the `objectBehavior` interface. */
export const needsObjectBehavior = (project: ValidObjectProject): boolean =>
  allDefinitions(project).some(usesBehavior);

/** The installed models that an object shows, at first or after a rule has replaced its model. */
const assetsOf = ({ asset, behavior }: ObjectDefinition): string[] =>
  [
    asset,
    ...(behavior?.rules ?? [])
      .flatMap(({ actions }) => actions)
      .map((action) => (action.type === 'replaceModel' ? action.asset : undefined)),
  ].filter((id) => id !== undefined);

/**
 * Names an interface only if the content uses it, apart from `objectRuntime`, which is always
 * listed. Definitions come from `allDefinitions`, but `objectModels` depends on the project's own
 * objects, as they hold the imported files.
 */
function manifestOf(
  project: ValidObjectProject,
  { findAsset = creatorAsset, packages }: ExportOptions,
): ManifestOptions {
  const { objects, assemblies = [] } = project;
  const definitions = allDefinitions(project);
  const assets = definitions.flatMap(assetsOf);
  // Stock models belong to no pack, and need none.
  const packs = assets.flatMap((id) => findAsset(id).package ?? []);
  const requires = packRequirements('assets', packs, packages);
  const apis = {
    objectRuntime: 1,
    ...(needsObjectBehavior(project) && { objectBehavior: 1 }),
    ...(definitions.some(({ components }) => components.door) && { modelDoors: 1 }),
    ...(assets.length > 0 && { objectAssets: 1 }),
    ...(objects.some(({ model }) => model) && { objectModels: 1 }),
    ...(assemblies.length > 0 && { assemblies: 1 }),
  };
  return { engine: '0.1.5', apis, requires, detailsFirst: true };
}

/**
 * An absent table becomes an empty object, so the script's loops and `Object.keys` calls work
 * without a JSON file to import.
 */
const tableLine = (name: string, exists: boolean): string =>
  exists ? `import ${name} from './${name}.json' with { type: 'json' };` : `const ${name} = {};`;

/** Models are registered first, because objects and assemblies name them. */
function entryScript(
  { id, label, version }: ValidObjectProject,
  hasModels: boolean,
  hasAssemblies: boolean,
): string {
  // JSON quoting turns the texts into valid string literals, so a quote or line break in a label
  // cannot end the literal early.
  const text = JSON.stringify;
  // Each model URL is relative to the script, and `import.meta.url` makes it absolute at install
  // time. The pieces are joined by spaces, so none may end in a line comment.
  const definition = [
    `export default { id: ${text(id)}, label: ${text(label)}, version: ${text(version)},`,
    'provides: { objects: Object.keys(objects), objectModels: Object.keys(models), assemblies: Object.keys(assemblies) },',
    'install(api) {',
    'for (const [id, model] of Object.entries(models)) api.objectModels.define(id, { ...model, url: new URL(model.url, import.meta.url).href });',
    'for (const [id, object] of Object.entries(objects)) api.objects.define(id, object);',
    'for (const [id, assembly] of Object.entries(assemblies)) api.assemblies.define(id, assembly);',
    '} };',
  ];
  const tables = [
    tableLine('objects', true),
    tableLine('models', hasModels),
    tableLine('assemblies', hasAssemblies),
  ];
  return `${tables.join('\n')}\n${definition.join(' ')}\n`;
}

/** The files of a project's addon folder. */
export function exportObjectFiles(value: unknown, options: ExportOptions = {}): ExportBundle {
  const { packageConfigured, objects: entries } = fieldsOf(value);
  // Only an explicit false is refused; a value without this field goes on to validation.
  assert(
    packageConfigured !== false,
    'Open File > Edit package JSON and save package details before exporting',
  );
  // The list check comes first because the value is still unvalidated here; anything but a list is
  // left for validation to judge.
  assert(
    !(Array.isArray(entries) && entries.some((entry) => fieldsOf(entry).draftFields)),
    'Apply or correct unfinished object settings before exporting',
  );
  const project = validateObjectProject(value, options);
  const { objects, models } = objectPackData(project, project.id, modelPath);
  // Inside the project, parts name models under the local namespace. The exported copy must use
  // the package's id, under which the script registers those models.
  const assemblies = (project.assemblies ?? []).map(({ id, definition }) => [
    `${project.id}.${id}`,
    remapAssembly(definition, LOCAL_NAMESPACE, project.id),
  ]);
  // Objects without an imported model yield an empty list, which `flatMap` drops.
  const modelFiles = project.objects.flatMap(({ id, model }) =>
    model ? { path: modelPath(id), base64: model.data } : [],
  );
  // The optional JSON files are written under the same conditions as those passed to
  // `entryScript`. If they differed, the script would import a missing file or ignore a present
  // one.
  return addonBundle(project, manifestOf(project, options), [
    jsonFile('objects.json', objects),
    { path: 'index.js', text: entryScript(project, modelFiles.length > 0, assemblies.length > 0) },
    { path: 'README.md', text: `# ${project.label}\n\n${README}\n` },
    ...(modelFiles.length > 0 ? [jsonFile('models.json', models), ...modelFiles] : []),
    ...(assemblies.length > 0 ? [jsonFile('assemblies.json', Object.fromEntries(assemblies))] : []),
  ]);
}
