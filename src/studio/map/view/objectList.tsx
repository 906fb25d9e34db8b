import { Box, DoorOpen, Flag, type IconNode, MapPin, Package, Shapes, SquareDashed } from 'lucide';
import { useMemo } from 'preact/hooks';
import { Icon } from '#client/ui/icon.tsx';
import { VirtualList } from '#client/ui/virtualList.tsx';
import type { MapData, MapObjectType, Shared } from '#content/documents/mapDocument.ts';
import { Note } from '#studio/shared/forms/panels.tsx';
import { objectName } from '../editing/objectName.ts';
import { applyTyped } from '../editing/properties.ts';
import { members, select, selectedObject } from '../editing/selection.ts';
import type { PanelProps, PlacedObject } from '../mapWorkshop.ts';

const ROW_HEIGHT_PX = 28;
const ICONS: Readonly<Record<MapObjectType, IconNode>> = {
  block: Box,
  door: DoorOpen,
  prop: Package,
  mesh: Shapes,
  spawn: Flag,
  point: MapPin,
  zone: SquareDashed,
};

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

/** The map's objects in document order. Only the rows in view cost anything. */
export function ObjectList({ workshop }: PanelProps) {
  const { objects, groups } = workshop.document.data;
  const rowText = useMemo(() => rowTexts(objects, groups), [objects, groups]);
  const ids = members(workshop);
  const selection = useMemo(() => new Set(ids), [ids]);
  const primary = selectedObject(workshop);
  const choose = (id: string, additive: boolean) =>
    void workshop.report(async () => {
      await applyTyped(workshop);
      select(workshop, id, additive);
    });
  const revealed = useMemo(() => (primary ? objects.indexOf(primary) : -1), [objects, primary]);
  return (
    <div id="objects" class="object-list">
      <h2>
        World objects <span id="object-count">{objects.length}</span>
      </h2>
      <VirtualList
        label="World objects"
        items={objects}
        rowHeight={ROW_HEIGHT_PX}
        keyOf={({ id }) => id}
        revealed={revealed}
        empty="Choose an asset, then place it with the Spawn tool."
      >
        {(object) => (
          <button
            type="button"
            class={selection.has(object.id) ? 'active' : ''}
            aria-pressed={selection.has(object.id)}
            onClick={({ shiftKey }) => choose(object.id, shiftKey)}
          >
            <Icon icon={ICONS[object.type]} />
            <span>{rowText(object)}</span>
          </button>
        )}
      </VirtualList>
      <Note>
        Select an object to edit its exact position and settings.
        {primary && ' The Properties tool shows them.'}
      </Note>
    </div>
  );
}
