// A project's content under the ids that a package registers it with.
import type { ObjectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import type { ObjectModelDefinition } from '#content/definitions/objects/objectModels.ts';
import type { AssemblyDefinition } from '#content/documents/assembly.ts';
import { validateAssembly } from '#content/documents/assemblyCheck.ts';
import { assert } from '#core/checks.ts';
import { type EmbeddedObjectModel, modelPlacement } from './objectModel.ts';
import { modelId, type ValidObjectProject } from './objectProject.ts';

interface ObjectPackData {
  readonly objects: Record<string, ObjectDefinition>;
  readonly models: Record<string, ObjectModelDefinition>;
}

/**
 * Builds both tables in one pass. The caller chooses the namespace and how a model's URL is
 * formed, so the same content can be registered from files or from elsewhere.
 */
export function objectPackData(
  project: ValidObjectProject,
  namespace: string,
  modelUrl: (objectId: string, model: EmbeddedObjectModel) => string,
): ObjectPackData {
  const { objects, models }: ObjectPackData = { objects: {}, models: {} };
  for (const { id, definition, model } of project.objects) {
    // The object refers to its model by the same `modelId` that keys the model table below; the
    // two must match for the object to find it.
    objects[`${namespace}.${id}`] = { ...definition, ...(model && { model: modelId(namespace, id) }) };
    if (!model) continue;
    models[modelId(namespace, id)] = { apiVersion: 1, ...modelPlacement(model), url: modelUrl(id, model) };
  }
  return { objects, models };
}

/** Returns a validated copy whose parts' models have moved from one namespace to another. */
export function remapAssembly(value: unknown, from: string, to: string): AssemblyDefinition {
  const assembly = validateAssembly(value);
  const parts = assembly.parts.map((part) => {
    const { model } = part.definition;
    // A part without a model has nothing to rename and is kept as it is.
    if (model === undefined) return part;
    // The dot is part of the test, so with `from` as `box`, a model `boxes.lid` is refused instead
    // of being cut in the wrong place.
    assert(model.startsWith(`${from}.`), 'Save only models imported into this pack');
    // Only the namespace changes: from `box` to `town`, `box.lid` becomes `town.lid`.
    return { ...part, definition: { ...part.definition, model: to + model.slice(from.length) } };
  });
  // The changed names are validated again, as the first check saw only the old ones.
  return validateAssembly({ ...assembly, parts });
}
