// The model's objects that a draft's moving parts show.
import { visitVertices } from '#client/models/sampleVertices.ts';
import { sceneObjects } from '#content/definitions/vehicles/modelObjects.ts';
import { V } from '#core/vector.ts';
import { Box3, Mesh, type Object3D } from '#scene/three.ts';
import { exactBounds } from './exactBounds.ts';
import { type DraftPart, namesOf, partsOf, type VehicleDraft } from './vehicleDraft.ts';

/** A model's objects by the names that its file gives them; of two with one name, the first. */
export type ModelObjects = ReadonlyMap<string, Object3D>;

export function objectsByName(model: Object3D | undefined): ModelObjects {
  const objects = new Map<string, Object3D>();
  for (const { name, node } of model ? sceneObjects(model) : []) {
    if (name && !objects.has(name)) objects.set(name, node);
  }
  return objects;
}

export const objectsOf = (part: DraftPart | undefined, objects: ModelObjects): Object3D[] =>
  namesOf(part?.nodes).flatMap((name) => objects.get(name) ?? []);

/** The objects of all parts but one. */
export const otherPartsOf = (draft: VehicleDraft, partId: string, objects: ModelObjects): Object3D[] =>
  [...partsOf(draft)].flatMap(([id, part]) => (id === partId ? [] : objectsOf(part, objects)));

/** The meshes of objects, without those below them that `except` lists. A turret may carry its barrel. */
function meshesOf(nodes: readonly Object3D[], except: readonly Object3D[]): Mesh[] {
  const visited = new Set(except);
  const meshes: Mesh[] = [];
  const visit = (node: Object3D): void => {
    if (visited.has(node)) return;
    visited.add(node);
    if (node instanceof Mesh) meshes.push(node);
    node.children.forEach(visit);
  };
  nodes.forEach(visit);
  return meshes;
}

/** What objects take up, without those below them that `except` lists. */
export function boundsOf(nodes: readonly Object3D[], except: readonly Object3D[] = []): Box3 {
  const bounds = new Box3();
  for (const mesh of meshesOf(nodes, except)) bounds.union(exactBounds(mesh));
  return bounds;
}

/** The mean of the objects' vertices, which lies on the axis of a rotor with any number of blades. */
export function meanOf(nodes: readonly Object3D[], except: readonly Object3D[] = []): V {
  const mean = new V();
  let count = 0;
  for (const mesh of meshesOf(nodes, except)) {
    visitVertices(mesh, (point) => {
      mean.add(point);
      count++;
    });
  }
  return mean.divideScalar(Math.max(1, count));
}

/** The radius in metres of the wheel that a part shows; not positive for a part without a mesh. */
export function wheelRadius(draft: VehicleDraft, partId: string, objects: ModelObjects): number {
  const nodes = objectsOf(partsOf(draft).get(partId), objects);
  const { min, max } = boundsOf(nodes, otherPartsOf(draft, partId, objects));
  return Number(((max.y - min.y) / 2).toPrecision(6));
}
