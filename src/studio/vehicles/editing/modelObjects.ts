// The model's objects that a draft's moving parts show.
import { visitVertices } from '#client/models/sampleVertices.ts';
import { sceneObjects } from '#content/definitions/vehicles/modelObjects.ts';
import { V } from '#core/vector.ts';
import { Box3, Mesh, type Object3D } from '#scene/three.ts';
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

interface Extent {
  readonly bounds: Box3;
  /** The mean of the vertices, which lies on the axis of a rotor with any number of blades. */
  readonly mean: V;
}

/** What objects take up, without those below them that `except` lists. A turret may carry its barrel. */
export function extentOf(nodes: readonly Object3D[], except: readonly Object3D[] = []): Extent {
  const bounds = new Box3();
  const mean = new V();
  const visited = new Set(except);
  let count = 0;
  const visit = (node: Object3D): void => {
    if (visited.has(node)) return;
    visited.add(node);
    if (node instanceof Mesh)
      visitVertices(node, (point) => {
        bounds.expandByPoint(point);
        mean.add(point);
        count++;
      });
    node.children.forEach(visit);
  };
  nodes.forEach(visit);
  return { bounds, mean: mean.divideScalar(Math.max(1, count)) };
}

/** The radius in metres of the wheel that a part shows; not positive for a part without a mesh. */
export function wheelRadius(draft: VehicleDraft, partId: string, objects: ModelObjects): number {
  const nodes = objectsOf(partsOf(draft).get(partId), objects);
  const { min, max } = extentOf(nodes, otherPartsOf(draft, partId, objects)).bounds;
  return Number(((max.y - min.y) / 2).toPrecision(6));
}
