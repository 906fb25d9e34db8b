// The selection: a clicked object, the group that it stands for, and the units added with Shift. A unit is an object or
// a group; the members are the objects under all units.
import { childUnder, groupObjects, topGroupOf } from '#content/documents/selection.ts';
import { sameData } from '#core/plainData.ts';
import type { MapWorkshop, PlacedObject } from '../mapWorkshop.ts';

const indexes = new WeakMap<object, ReadonlyMap<string, PlacedObject>>();
const selections = new WeakMap<object, { readonly units: string[]; readonly members: string[] }>();

export function objectById({ document }: MapWorkshop, id: string | undefined): PlacedObject | undefined {
  if (id === undefined) return undefined;
  const { objects } = document.data;
  let index = indexes.get(objects);
  if (!index) {
    index = new Map(objects.map((object) => [object.id, object]));
    indexes.set(objects, index);
  }
  return index.get(id);
}

export const selectedObject = (workshop: MapWorkshop): PlacedObject | undefined =>
  objectById(workshop, workshop.selected);

export const groupById = ({ document }: MapWorkshop, id: string | undefined) =>
  document.data.groups?.find((group) => group.id === id);

/** The primary unit first. */
export function units({ selected, scope, picks }: MapWorkshop): string[] {
  return selected === undefined ? [] : [...new Set([scope ?? selected, ...picks])];
}

/** The ids of the objects that the selection's actions apply to. Cached, since every frame and redraw asks. */
export function members(workshop: MapWorkshop): readonly string[] {
  const { document } = workshop;
  const selected = units(workshop);
  let known = selections.get(document);
  if (!known || !sameData(known.units, selected)) {
    known = {
      units: selected,
      members: [...new Set(selected.flatMap((unit) => groupObjects(document, unit)))],
    };
    selections.set(document, known);
  }
  return known.members;
}

/** Selects an object's outermost group, or adds it. Without an id, clears the selection. */
export function select(workshop: MapWorkshop, id: string | undefined, additive = false): void {
  workshop.currentTool.placement?.reset();
  const group = id === undefined ? undefined : topGroupOf(workshop.document, id)?.id;
  if (id !== undefined && additive && workshop.selected !== undefined) {
    const unit = group ?? id;
    if (unit !== (workshop.scope ?? workshop.selected)) workshop.picks.add(unit);
  } else setSelection(workshop, id, group);
  workshop.redraw();
}

/** Steps one group level into the selection, toward an object. */
export function drill(workshop: MapWorkshop, id: string | undefined): void {
  const { scope, document } = workshop;
  const child = id === undefined || scope === undefined ? undefined : childUnder(document, scope, id);
  if (child === undefined) {
    select(workshop, id);
    return;
  }
  setSelection(workshop, id, child === id ? undefined : child);
  workshop.redraw();
}

export function setSelection(workshop: MapWorkshop, selected: string | undefined, scope?: string): void {
  workshop.picks.clear();
  workshop.selected = selected;
  workshop.scope = scope;
}

/** Drops the ids that the document no longer has. */
export function pruneSelection(workshop: MapWorkshop): void {
  const exists = (id: string | undefined) => objectById(workshop, id) ?? groupById(workshop, id);
  if (!selectedObject(workshop)) workshop.selected = undefined;
  if (!exists(workshop.scope)) workshop.scope = undefined;
  for (const pick of workshop.picks) if (!exists(pick)) workshop.picks.delete(pick);
}
