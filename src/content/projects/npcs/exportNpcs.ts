// An NPC project as a package: one body and one role for each NPC, and a character for each embedded model.
import { CHARACTER_MODELS, type CharacterDefinition } from '#content/characters/characterModels.ts';
import { fieldsOf } from '#core/plainData.ts';
import { addonBundle, type ExportBundle, jsonFile } from '../addonFiles.ts';
import { cachedModelInspector } from '../embeddedModel.ts';
import { installedItemOwner } from '../itemOwners.ts';
import { checkProjectDetails } from '../packageDetails.ts';
import { type InstalledPacks, packRequirements } from '../packRequirements.ts';
import { type NpcEntry, type NpcProject, orientationRadians, requiredActions } from './npcProject.ts';
import { type NpcReadOptions, validateNpcProject } from './readNpcProject.ts';

export interface NpcExportOptions extends NpcReadOptions {
  /** Default: this process's installed packages. */
  readonly packages?: InstalledPacks | undefined;
}

/** Each table is keyed by registered id. */
interface NpcPackData {
  readonly id: string;
  readonly label: string;
  readonly version: string;
  readonly requires: string[];
  readonly characters: Record<string, CharacterDefinition>;
  readonly bodies: Record<string, { health: number }>;
  readonly roles: Record<string, ReturnType<typeof roleOf>>;
  readonly provides: { readonly bodies: string[]; readonly roles: string[] };
}

interface Registry<Definition> {
  define(id: string, definition: Definition): unknown;
}

export interface NpcPackage extends NpcPackData {
  /** Defines no characters: those must be installed before the roles that name them. */
  install(api: {
    readonly bodies: Registry<NpcPackData['bodies'][string]>;
    readonly npc: { readonly roles: Registry<NpcPackData['roles'][string]> };
  }): void;
}

type ModelUrl = (entry: NpcEntry) => string;

const ENTRY_SCRIPT = `// Generated NPCs use the public body and role APIs. Their models are declared in the manifest.
import data from './npcs.json' with { type: 'json' };

export default {
  ...data,
  install(api) {
    for (const [id, body] of Object.entries(data.bodies)) api.bodies.define(id, body);
    for (const [id, role] of Object.entries(data.roles)) api.npc.roles.define(id, role);
  },
};
`;

const README = [
  "Install this whole folder in the game's `installed/addons/` folder and restart the game.",
  'In a source checkout, run `npm run build` to rebuild the content catalogue.',
  "The NPCs appear in Free Mode under Creator Tool → Spawn → Tab → NPCs, with this pack's name.",
  'Keep all models and JSON files together.',
  'Imported models carry none of the scripted behaviour of the game whose addons they came from.',
  'The behaviour None makes no autonomous decisions; game modes can assign teams, orders or another role through the public API.',
].join(' ');

const modelPath: ModelUrl = ({ id }) => `models/${id}.glb`;

/** The character definition of one entry. */
export function npcDefinition(entry: NpcEntry, { id = entry.id, url = '' } = {}): CharacterDefinition {
  const base = entry.model ? undefined : CHARACTER_MODELS[entry.modelId];
  const { scale, floorOffset, headHeight } = entry.fit ?? {};
  return {
    ...base,
    id,
    label: entry.label,
    url: url || (base?.url ?? ''),
    ...(entry.model && {
      rig: 'humanoid-v1',
      bones: { ...entry.bones },
      ...(entry.fit && { scale, floorOffset }),
      ...(headHeight !== undefined && { headHeight }),
    }),
    animations: { ...base?.animations, ...entry.animations },
    required: [...requiredActions(entry)],
    animationSource: entry.animationSource,
    ...orientationRadians(entry),
  };
}

const roleOf = ({ behavior, label, speed, equipment }: NpcEntry, body: string, model: string) => ({
  ...(behavior === 'none' ? { behaviors: [], reaction: 'flee' as const } : { extends: behavior }),
  label,
  body,
  speed,
  look: { model, outfit: [] },
  loadout: [...equipment],
});

/** The manifest's requirements: the built-in roles, and the addons that the equipment comes from. */
function requirementsOf(
  { npcs }: NpcProject,
  { itemOwner = installedItemOwner, packages }: NpcExportOptions,
) {
  const owners = npcs.flatMap(({ equipment }) => equipment.map((item) => itemOwner(item) ?? ''));
  return [
    ...(npcs.some(({ behavior }) => behavior !== 'none') ? ['addon:npc'] : []),
    ...packRequirements('addon', owners.filter(Boolean), packages),
  ];
}

function packData(
  { id, label, version, npcs }: NpcProject,
  requirements: readonly string[],
  modelURL = modelPath,
): NpcPackData {
  const { characters, bodies, roles }: Pick<NpcPackData, 'characters' | 'bodies' | 'roles'> = {
    characters: {},
    bodies: {},
    roles: {},
  };
  for (const entry of npcs) {
    const role = `${id}.${entry.id}`;
    const model = entry.model ? `${role}.model` : entry.modelId;
    if (entry.model) characters[model] = npcDefinition(entry, { id: model, url: modelURL(entry) });
    bodies[`${role}.body`] = { health: entry.health };
    roles[role] = roleOf(entry, `${role}.body`, model);
  }
  const requires = requirements.map((requirement) => requirement.replace('addon:', ''));
  const provides = { bodies: Object.keys(bodies), roles: Object.keys(roles) };
  return { id, label, version, requires, characters, bodies, roles, provides };
}

/** A project as an installable package. */
export function npcPackage(
  value: unknown,
  { modelURL, inspectModel = cachedModelInspector() }: NpcReadOptions & { readonly modelURL?: ModelUrl } = {},
): NpcPackage {
  checkProjectDetails(fieldsOf(value) as unknown as NpcProject, { forExport: true });
  const project = validateNpcProject(value, { inspectModel });
  const data = packData(project, requirementsOf(project, {}), modelURL);
  return {
    ...data,
    install(api) {
      for (const [id, body] of Object.entries(data.bodies)) api.bodies.define(id, body);
      for (const [id, role] of Object.entries(data.roles)) api.npc.roles.define(id, role);
    },
  };
}

/** The files of a project's addon folder. */
export function exportNpcFiles(value: unknown, options: NpcExportOptions = {}): ExportBundle {
  const project = validateNpcProject(value, { inspectModel: cachedModelInspector(), ...options });
  checkProjectDetails(project, { forExport: true });
  const requirements = requirementsOf(project, options);
  const { id, label, version, requires, characters, bodies, roles, provides } = packData(
    project,
    requirements,
  );
  const manifest = {
    engine: '0.1.7',
    apis: { npcAuthoring: 1 },
    requires: requirements,
    characterModels: 'characters.json',
  };
  return addonBundle(project, manifest, [
    jsonFile('characters.json', characters),
    jsonFile('npcs.json', { id, label, version, requires, provides, bodies, roles }),
    { path: 'index.js', text: ENTRY_SCRIPT },
    { path: 'README.md', text: `# ${label}\n\n${README}\n` },
    ...project.npcs.flatMap((entry) =>
      entry.model ? { path: modelPath(entry), base64: entry.model.data } : [],
    ),
  ]);
}
