import { describedObjects, isSceneGraph, type ModelObject, sceneObjects } from './modelObjects.ts';

export interface ModelReport {
  readonly ok: boolean;
  readonly errors: string[];
  readonly warnings: string[];
  /** The names of the model's objects, each once. */
  readonly nodes: string[];
}

interface Rigged {
  readonly rig?: { readonly parts?: Readonly<Record<string, { readonly nodes?: readonly string[] }>> };
}

/** Checks a model, given as glTF JSON or as a loaded scene graph, against a definition's moving parts. */
export function inspectVehicleModel(asset: object, definition?: Rigged): ModelReport {
  const isScene = isSceneGraph(asset);
  const objects = isScene ? sceneObjects(asset) : describedObjects(asset);
  const byName = new Map<string, { object: ModelObject; isUnique: boolean }>();
  for (const object of objects) {
    if (object.name) byName.set(object.name, { object, isUnique: !byName.has(object.name) });
  }
  const errors: string[] = [];
  for (const [id, { nodes = [] }] of Object.entries(definition?.rig?.parts ?? {})) {
    for (const name of nodes) {
      const found = byName.get(name);
      if (!found) errors.push(`Missing model object for ${id}: ${name}`);
      else if (!found.isUnique) errors.push(`Model object name must be unique: ${name}`);
      else if (!found.object.hasGeometry()) errors.push(`Moving part has no visible geometry: ${name}`);
    }
  }
  if (byName.size === 0) errors.push('The model has no named objects');
  if (!isScene && !objects.some((object) => object.hasGeometry()))
    errors.push('The model has no visible geometry');
  return { ok: errors.length === 0, errors, warnings: [], nodes: [...byName.keys()] };
}

/** Throws all of the inspection's errors as one. */
export function checkVehicleModel(asset: object, definition: Rigged): void {
  const { ok, errors } = inspectVehicleModel(asset, definition);
  if (!ok) throw new Error(errors.join('; '));
}
