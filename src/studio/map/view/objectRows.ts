import type { MapData, Shared } from '#content/documents/mapDocument.ts';
import { objectName } from '../editing/objectName.ts';
import type { PlacedObject } from '../mapWorkshop.ts';

/** Returns the function that gives an object's text in the object list. It indexes the groups once. */
export function rowTexts(
  objects: readonly PlacedObject[],
  groups: Shared<MapData>['groups'] = [],
): (object: PlacedObject) => string {
  const parents = new Map(groups.flatMap((group) => group.members.map((member) => [member, group] as const)));
  return (object) => {
    const { id } = object;
    const name = objectName(objects, object);
    let top = parents.get(id);
    for (let above = top; above; above = parents.get(above.id)) top = above;
    return top ? `${name} · ${top.label || 'Group'}` : name;
  };
}
