// Questions about the tree of object groups, and edits of several objects at once, each as one command.
import { cloneData } from '#core/plainData.ts';
import type { EditorCommand, SingleCommand } from './editorCommand.ts';
import { validateEnvelope } from './envelopeCheck.ts';
import type { MapDocument, MapObject, ObjectGroup, Triple } from './mapDocument.ts';
import { isContentId, isTriple } from './objectCheck.ts';

type Batch = Extract<EditorCommand, { action: 'batch' }>;

const groupsOf = ({ data }: MapDocument): readonly ObjectGroup[] => data.groups ?? [];

/** The group that lists an id among its members. */
export const groupOf = (document: MapDocument, id: string): ObjectGroup | undefined =>
  groupsOf(document).find(({ members }) => members.includes(id));

/** The outermost group that holds an id. */
export function topGroupOf(document: MapDocument, id: string): ObjectGroup | undefined {
  const parents = parentsOf(document);
  let top: ObjectGroup | undefined;
  for (let group = parents.get(id); group; group = parents.get(group.id)) top = group;
  return top;
}

/** Every object below an id, in member order; the id alone when it is no group. */
export function groupObjects(document: MapDocument, id: string): string[] {
  const groups = new Map(groupsOf(document).map((group) => [group.id, group]));
  const objects: string[] = [];
  // The next id to visit stands last.
  const open = [id];
  for (let at = open.pop(); at !== undefined; at = open.pop()) {
    const group = groups.get(at);
    if (group) open.push(...group.members.toReversed());
    else objects.push(at);
  }
  return objects;
}

/** The member of a group through which it holds an object, at whatever depth. */
export function childUnder(document: MapDocument, groupId: string, objectId: string): string | undefined {
  const parents = parentsOf(document);
  let child = objectId;
  for (let group = parents.get(child); group; group = parents.get(child)) {
    if (group.id === groupId) return child;
    child = group.id;
  }
  return undefined;
}

function parentsOf(document: MapDocument): Map<string, ObjectGroup> {
  const parents = new Map<string, ObjectGroup>();
  for (const group of groupsOf(document)) for (const member of group.members) parents.set(member, group);
  return parents;
}

function objectsOf({ data }: MapDocument, ids: readonly string[]): MapObject[] {
  const objects = new Map(data.objects.map((object) => [object.id, object]));
  return ids.map((id) => {
    const object = objects.get(id);
    if (!object) throw new Error('Unknown world object');
    return object;
  });
}

/** The middle between the extremes, whatever the number of values. */
function middle(values: readonly number[]): number {
  let low = Infinity;
  let high = -Infinity;
  for (const value of values) {
    low = Math.min(low, value);
    high = Math.max(high, value);
  }
  return (low + high) / 2;
}

const sixDecimals = (value: number): number => Math.round(value * 1e6) / 1e6;

/** Swings objects about the vertical axis through their middle and turns each by the same angle. */
export function rotationCommand(document: MapDocument, ids: readonly string[], angle: number): Batch {
  if (!Number.isFinite(angle)) throw new Error('Invalid rotation angle');
  const objects = objectsOf(document, ids);
  if (objects.length === 0) throw new Error('Nothing to rotate');
  const centreX = middle(objects.map(({ position }) => position[0]));
  const centreZ = middle(objects.map(({ position }) => position[2]));
  const cos = Math.cos(angle);
  const sin = Math.sin(angle);
  const commands = objects.map(({ id, position: [x, y, z], yaw }): SingleCommand => {
    const dx = x - centreX;
    const dz = z - centreZ;
    const position: Triple = [
      sixDecimals(centreX + dx * cos + dz * sin),
      y,
      sixDecimals(centreZ - dx * sin + dz * cos),
    ];
    return { action: 'manipulate', id, transform: { position, yaw: sixDecimals(yaw + angle) } };
  });
  return { action: 'batch', commands };
}

/** Multiplies sizes and distances; the selection's lowest face stays at its height. */
export function scaleSelectionCommand(document: MapDocument, ids: readonly string[], factor: number): Batch {
  if (!(factor > 0 && factor <= 100))
    throw new Error('Scale factor must be greater than zero and at most 100');
  const objects = objectsOf(document, [...new Set(ids)]);
  if (objects.length === 0 || objects.length > 2000) throw new Error('Select 1–2000 objects to scale');
  const pivot: Triple = [
    middle(objects.map(({ position }) => position[0])),
    Math.min(...objects.map(({ position, size }) => position[1] - size[1] / 2)),
    middle(objects.map(({ position }) => position[2])),
  ];
  const commands = objects.map(({ id, position, size }): SingleCommand => {
    const scaled = size.map((extent) => extent * factor) as Triple;
    const moved = position.map(
      (at, axis) => (pivot[axis] ?? 0) + (at - (pivot[axis] ?? 0)) * factor,
    ) as Triple;
    return { action: 'manipulate', id, transform: { size: scaled, position: moved } };
  });
  return { action: 'batch', commands };
}

interface DuplicateOptions {
  /** Metres added to every copied position. */
  readonly offset?: Triple;
  readonly makeId?: (prefix: string) => string;
}

/** Copies objects and groups; `roots` are the copies of what was selected. */
export function duplicateSelection(
  document: MapDocument,
  unitIds: readonly string[],
  { offset = [1, 0, 0], makeId = (prefix) => `${prefix}-${crypto.randomUUID()}` }: DuplicateOptions = {},
): { command: Batch; roots: string[] } {
  validateEnvelope(document);
  if (!Array.isArray(unitIds) || unitIds.length === 0 || !isTriple(offset)) {
    throw new Error('Invalid duplicate selection');
  }
  const objects = new Map(document.data.objects.map((object) => [object.id, object]));
  const groups = new Map(groupsOf(document).map((group) => [group.id, group]));
  const parents = parentsOf(document);
  const selected = new Set(unitIds);
  const newIds = new Map<string, string>();
  const taken = new Set<string>();
  const commands: SingleCommand[] = [];

  const isInsideSelection = (id: string): boolean => {
    for (let group = parents.get(id); group; group = parents.get(group.id))
      if (selected.has(group.id)) return true;
    return false;
  };

  // Members come before the group that holds them, so that every command leaves a valid document. Groups may be
  // nested thousands deep: the ids still to finish stand in a list of our own.
  function copy(root: string): void {
    const open: { id: string; entered: boolean }[] = [{ id: root, entered: false }];
    for (let at = open.pop(); at; at = open.pop()) {
      const { id, entered } = at;
      const group = groups.get(id);
      if (entered) {
        const members = (group?.members ?? []).map((member) => newIds.get(member) ?? member);
        if (group)
          commands.push({
            action: 'group',
            group: { ...cloneData(group), id: newIds.get(id) ?? id, members },
          });
        continue;
      }
      if (newIds.has(id)) continue;
      const object = objects.get(id);
      if (!object && !group) throw new Error('Unknown selection object');
      const newId = makeId(object ? object.type : 'group');
      if (!isContentId(newId) || objects.has(newId) || groups.has(newId) || taken.has(newId)) {
        throw new Error('Duplicate selection needs fresh valid IDs');
      }
      taken.add(newId);
      newIds.set(id, newId);
      if (object) {
        const position = object.position.map((value, axis) => value + (offset[axis] ?? 0)) as Triple;
        commands.push({ action: 'spawn', object: { ...cloneData(object), id: newId, position } });
      } else if (group) {
        open.push({ id, entered: true });
        for (const member of group.members.toReversed()) open.push({ id: member, entered: false });
      }
    }
  }

  const roots = [...selected].filter((id) => !isInsideSelection(id));
  for (const root of roots) copy(root);
  if (commands.length > 2000) throw new Error('Duplicate fewer than 2000 objects and groups at once');
  return { command: { action: 'batch', commands }, roots: roots.map((root) => newIds.get(root) ?? root) };
}
