/*
 * Adds a preset's objects, and its assembly if it has one, to a project. Free ids are chosen for
 * the objects first, because the assembly's parts refer to their models by those final ids. The
 * merged project is then validated as a whole, and the result tells the caller what was added and
 * where. The given project is left as it was.
 */
import { ASSEMBLY_FORMAT } from '#content/documents/assembly.ts';
import { assert } from '#core/checks.ts';
import { fieldsOf } from '#core/plainData.ts';
import { OBJECT_PRESETS, type ObjectPreset, type ObjectPresetId } from './objectPresets.ts';
import {
  localModelId,
  MAX_ENTRIES,
  type ObjectEntry,
  type ObjectProject,
  type ValidObjectProject,
} from './objectProject.ts';
import { objectPresetModel } from './presetModels.ts';
import { type ReadOptions, validateObjectProject } from './readObjectProject.ts';

interface AddedPreset {
  readonly project: ValidObjectProject;
  /** The index of the first added object. */
  readonly selected: number;
  /** The ids of what was added. */
  readonly objects: string[];
  /**
   * The id of the added assembly, or null if the preset has none.
   */
  readonly assembly: string | null;
}

/** Returns the first free id of `wanted`, `wanted-2`, `wanted-3`…, and adds it to `taken`. */
export function uniqueId(taken: Set<unknown>, wanted: string): string {
  let id = wanted;
  // With `crate` and `crate-2` taken, the loop tries `crate-2`, then stops at `crate-3`. Numbering
  // starts at 2 because the plain name counts as the first.
  for (let number = 2; taken.has(id); number++) id = `${wanted}-${number}`;
  taken.add(id);
  return id;
}

const idsOf = (entries: readonly unknown[]): Set<unknown> =>
  new Set(entries.map((entry) => fieldsOf(entry).id));

/** `entries` are the added objects, by their ids in the preset. */
function assemblyOf(
  { id, label, parts, connections }: NonNullable<ObjectPreset['assembly']>,
  entries: ReadonlyMap<string, ObjectEntry>,
  taken: Set<unknown>,
) {
  // A part carries a full copy of its object's definition. If the object has a model, the copy
  // names it by the object's new id, not by its id in the preset.
  const definitionOf = (object: string) => {
    const entry = entries.get(object);
    return { ...entry?.definition, ...(entry?.model && { model: localModelId(entry.id) }) };
  };
  return {
    id: uniqueId(taken, id),
    definition: {
      format: ASSEMBLY_FORMAT,
      formatVersion: 1,
      label,
      connections,
      joints: [],
      parts: parts.map(({ object, ...part }) => ({
        ...part,
        definition: definitionOf(object),
        rotation: [0, 0, 0],
      })),
    },
  };
}

/** Returns a validated copy of the project with the preset's objects and assembly added. */
export function addObjectPreset(
  project: ObjectProject,
  presetId: string,
  options?: ReadOptions,
): AddedPreset {
  // An own-property check keeps inherited names such as `toString` from passing as presets.
  assert(Object.hasOwn(OBJECT_PRESETS, presetId), `Unknown object preset: ${presetId}`);
  const preset = OBJECT_PRESETS[presetId as ObjectPresetId];
  const taken = idsOf(project.objects);
  const entries = new Map<string, ObjectEntry>();
  for (const { id, definition, modelKind } of preset.objects) {
    // The key stays the preset's id, which the assembly's parts use, while the entry gets the free
    // one. `taken` grows with each call, so two added objects cannot share an id either.
    entries.set(id, {
      id: uniqueId(taken, id),
      definition,
      ...(modelKind && { model: objectPresetModel(modelKind) }),
    });
  }
  const { assemblies = [] } = project;
  const assembly = preset.assembly && assemblyOf(preset.assembly, entries, idsOf(assemblies));
  const objects = [...project.objects, ...entries.values()];
  assert(objects.length <= MAX_ENTRIES, `A pack supports up to ${MAX_ENTRIES} objects`);
  return {
    project: validateObjectProject(
      { ...project, objects, ...(assembly && { assemblies: [...assemblies, assembly] }) },
      options,
    ),
    selected: project.objects.length,
    objects: Array.from(entries.values(), ({ id }) => id),
    assembly: assembly?.id ?? null,
  };
}
