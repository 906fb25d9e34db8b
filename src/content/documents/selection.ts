// Questions about the tree of object groups, and edits of several objects at once, each as one command.
import { cloneData } from '#core/plainData.ts';
import type { EditorCommand, SingleCommand } from './editorCommand.ts';
import { validateEnvelope } from './envelopeCheck.ts';
import type { MapDocument, MapObject, ObjectGroup, Shared, Triple } from './mapDocument.ts';
import { isContentId, isTriple } from './objectCheck.ts';

type Batch = Extract<EditorCommand, { action: 'batch' }>;
type Group = Shared<ObjectGroup>;

const groupsOf = ({ data }: Shared<MapDocument>): readonly Group[] => data.groups ?? [];

/** The group that lists an id among its members. */
export const groupOf = (document: Shared<MapDocument>, id: string): Group | undefined =>
  groupsOf(document).find(({ members }) => members.includes(id));

/** The outermost group that holds an id. */
export function topGroupOf(document: Shared<MapDocument>, id: string): Group | undefined {
  const parents = parentsOf(document);
  let top: Group | undefined;
  for (let group = parents.get(id); group; group = parents.get(group.id)) top = group;
  return top;
}

/** Every object below an id, in member order; the id alone when it is no group. */
export function groupObjects(document: Shared<MapDocument>, id: string): string[] {
  const groups = new Map(groupsOf(document).map((group) => [group.id, group]));
  const objects: string[] = [];
  // The next id to visit stands last.
  const open = [id];
  for (let at = open.pop(); at !== undefined; at = open.pop()) {
    const group = groups.get(at);
    if (!group) objects.push(at);
    // One by one: a group may have more members than a call can have arguments.
    else for (const member of group.members.toReversed()) open.push(member);
  }
  return objects;
}

/** The member of a group through which it holds an object, at whatever depth. */
export function childUnder(
  document: Shared<MapDocument>,
  groupId: string,
  objectId: string,
): string | undefined {
  const parents = parentsOf(document);
  let child = objectId;
  for (let group = parents.get(child); group; group = parents.get(child)) {
    if (group.id === groupId) return child;
    child = group.id;
  }
  return undefined;
}

function parentsOf(document: Shared<MapDocument>): Map<string, Group> {
  const parents = new Map<string, Group>();
  for (const group of groupsOf(document)) for (const member of group.members) parents.set(member, group);
  return parents;
}

function objectsOf({ data }: Shared<MapDocument>, ids: readonly string[]): Shared<MapObject>[] {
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
export function rotationCommand(document: Shared<MapDocument>, ids: readonly string[], angle: number): Batch {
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
export function scaleSelectionCommand(
  document: Shared<MapDocument>,
  ids: readonly string[],
  factor: number,
): Batch {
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
  document: Shared<MapDocument>,
  unitIds: readonly string[],
  { offset = [1, 0, 0], makeId = (prefix) => `${prefix}-${crypto.randomUUID()}` }: DuplicateOptions = {},
): { command: Batch; roots: string[] } {
  validateEnvelope(document);
  if (!Array.isArray(unitIds) || unitIds.length === 0 || !isTriple(offset)) {
    throw new Error('Invalid duplicate selection');
  }
  const objects = new Map(document.data.objects.map((object) => [object.id, object]));
  const groups = new Map(groupsOf(document).map((group) => [group.id, group]));
  const selected = new Set(unitIds);
  /** Everything below a selected group, which is copied with it. */
  const inside = new Set<string>();
  const above = [...selected];
  for (let id = above.pop(); id !== undefined; id = above.pop()) {
    for (const member of groups.get(id)?.members ?? []) {
      if (inside.has(member)) continue;
      inside.add(member);
      above.push(member);
    }
  }
  const newIds = new Map<string, string>();
  const taken = new Set<string>();
  const commands: SingleCommand[] = [];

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
      if (newIds.size > 2000) throw new Error('Duplicate fewer than 2000 objects and groups at once');
      if (object) {
        const position = object.position.map((value, axis) => value + (offset[axis] ?? 0)) as Triple;
        commands.push({
          action: 'spawn',
          object: { ...(cloneData(object) as MapObject), id: newId, position },
        });
      } else if (group) {
        open.push({ id, entered: true });
        for (const member of group.members.toReversed()) open.push({ id: member, entered: false });
      }
    }
  }

  const roots = [...selected].filter((id) => !inside.has(id));
  for (const root of roots) copy(root);
  return { command: { action: 'batch', commands }, roots: roots.map((root) => newIds.get(root) ?? root) };
}
