import { Object3D } from '#scene/three.ts';
import { objectsByName } from './modelObjects.ts';
import { placeModel } from './modelTransform.ts';
import { setPivotToObjects } from './pivots.ts';
import { namesOf, partsOf, type VehicleDraft } from './vehicleDraft.ts';

const normalise = (name: string): string => name.toLowerCase().replace(/[^a-z0-9]/g, '');

/** Further names of a part's object, by normalised part id. */
const ALIASES = new Map([
  ['wheelfl', ['wheelfrontleft', 'frontleftwheel']],
  ['wheelfr', ['wheelfrontright', 'frontrightwheel']],
  ['wheelrl', ['wheelbackleft', 'wheelrearleft']],
  ['wheelrr', ['wheelbackright', 'wheelrearright']],
]);

/**
 * Assigns each part the first object of the model that has its name, and moves its pivot to where that object turns.
 * @param placedPivots for a newer version of the old model: the parts whose pivots stay. All keep their objects.
 */
export function autoAssign(draft: VehicleDraft, model: Object3D, placedPivots?: readonly string[]): void {
  placeModel(new Object3D().add(model), draft);
  const objects = objectsByName(model);
  const parts = partsOf(draft);
  for (const [id, part] of parts) {
    const accepted = [id, ...namesOf(part.nodes), ...(ALIASES.get(normalise(id)) ?? [])].map(normalise);
    // A name without Latin letters normalises to nothing, and matches only itself.
    const match = [...objects.keys()].find((name) =>
      normalise(name) ? accepted.includes(normalise(name)) : namesOf(part.nodes).includes(name),
    );
    const kept = placedPivots ? namesOf(part.nodes).filter((name) => objects.has(name)) : [];
    part.nodes = kept.length > 0 || match === undefined ? kept : [match];
  }
  for (const id of parts.keys()) if (!placedPivots?.includes(id)) setPivotToObjects(draft, id, objects);
  model.removeFromParent();
}
