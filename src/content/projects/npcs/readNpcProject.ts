// The two readers of an NPC project: a lenient one to open and save unfinished work, a strict one to test and export.
import { isListOf } from '#content/definitions/vehicles/fieldChecks.ts';
import { assert } from '#core/checks.ts';
import { cloneData, fieldsOf, isRecord, jsonLength, plainData } from '#core/plainData.ts';
import { inspectEmbeddedModel, type ModelInspector, modelBudget } from '../embeddedModel.ts';
import { type ItemOwner, installedItemOwner } from '../itemOwners.ts';
import { checkProjectDetails, packageJsonValue } from '../packageDetails.ts';
import type { WorkshopProject } from '../projectMetadata.ts';
import { readNpcModel } from './npcModel.ts';
import {
  MAX_NPCS,
  NPC_FORMAT,
  NPC_PROJECT_LIMIT,
  type NpcEntry,
  type NpcProject,
  newNpc,
} from './npcProject.ts';
import { validateNpcEntry } from './validateNpcEntry.ts';

export interface NpcReadOptions {
  /** An editor passes one that caches. */
  readonly inspectModel?: ModelInspector;
  /** Default: the items installed in this process. */
  readonly itemOwner?: ItemOwner;
}

/** What every file has. Fields that are added later need a default, since older files lack them. */
type SavedProject = WorkshopProject & {
  readonly formatVersion: 1;
  readonly npcs: readonly Partial<NpcEntry>[];
};

export const NPC_COUNT_RULE = `An NPC project needs between 1 and ${MAX_NPCS} characters`;

/** Returns a copy of a project that is fit to be opened and saved. Apart from its model, an entry may hold anything. */
export function readNpcProjectDraft(
  value: unknown,
  { inspectModel = inspectEmbeddedModel }: NpcReadOptions = {},
): NpcProject {
  plainData(value);
  const { format, formatVersion, npcs } = fieldsOf(value);
  assert(format === NPC_FORMAT && formatVersion === 1, 'Choose a Zembrick NPC project (version 1)');
  assert(jsonLength(value) <= NPC_PROJECT_LIMIT, 'NPC project exceeds 96 MiB');
  assert(isListOf(npcs, 1, MAX_NPCS), NPC_COUNT_RULE);
  const countModel = modelBudget('NPC model data exceeds 80 MiB');
  for (const entry of npcs) {
    assert(isRecord(entry), 'Invalid NPC entry');
    if (!entry.model) continue;
    countModel(entry.model);
    readNpcModel(entry.model, inspectModel);
  }
  const project = cloneData(value) as unknown as SavedProject;
  const withDefaults = (entry: Partial<NpcEntry>, index: number): NpcEntry => ({
    ...newNpc({ id: `character-${index + 1}` }),
    ...entry,
  });
  return { ...project, npcs: project.npcs.map(withDefaults) };
}

/** Returns a copy whose bones and animations are resolved; throws on the first error. */
export function validateNpcProject(
  value: unknown,
  { inspectModel = inspectEmbeddedModel, itemOwner = installedItemOwner }: NpcReadOptions = {},
): NpcProject {
  const project = readNpcProjectDraft(value, { inspectModel });
  checkProjectDetails(project, { forExport: false });
  const ids = new Set<string>();
  const npcs = project.npcs.map((entry) => {
    assert(!ids.has(entry.id), 'Each NPC needs a unique ID');
    ids.add(entry.id);
    return validateNpcEntry(entry, project.id, inspectModel, itemOwner);
  });
  // The details are valid without a version, but a package is not.
  const { version } = packageJsonValue(project);
  return { ...project, version, npcs };
}
