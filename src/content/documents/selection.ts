// Queries on the group hierarchy, and commands that edit a selection of objects in one step.
import { isVector3Tuple } from '#core/checks.ts';
import { cloneData } from '#core/plainData.ts';
import { perAxis, type Vector3Tuple } from '#core/vector.ts';
import type { EditorCommand, SingleCommand } from './editorCommand.ts';
import { validateEnvelope } from './envelopeCheck.ts';
import type { MapDocument, MapObject, ObjectGroup, Shared } from './mapDocument.ts';
import { isContentId } from './objectCheck.ts';

type Batch = Extract<EditorCommand, { action: 'batch' }>;
type Group = Shared<ObjectGroup>;

const groupsOf = ({ data }: Shared<MapDocument>): readonly Group[] => data.groups ?? [];

/** The direct parent group of an id. */
export const groupOf = (document: Shared<MapDocument>, id: string): Group | undefined =>
  groupsOf(document).find(({ members }) => members.includes(id));

/** The outermost group that contains an id. */
export function topGroupOf(document: Shared<MapDocument>, id: string): Group | undefined {
  const parents = parentsOf(document);
  let top: Group | undefined;
  for (let group = parents.get(id); group; group = parents.get(group.id)) top = group;
  return top;
}

/** All objects under a group, in member order; just the id when it isn't a group. */
export function groupObjects(document: Shared<MapDocument>, id: string): string[] {
  const groups = new Map(groupsOf(document).map((group) => [group.id, group]));
  const objects: string[] = [];
  // Depth-first traversal with an explicit stack.
  const stack = [id];
  for (let at = stack.pop(); at !== undefined; at = stack.pop()) {
    const group = groups.get(at);
    if (!group) objects.push(at);
    // No spread: a group may have more members than a call can take arguments.
    else for (const member of group.members.toReversed()) stack.push(member);
  }
  return objects;
}

/** The direct member of a group that is the object or contains it at any depth. */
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

/** The midpoint of the minimum and maximum. A loop, since there may be too many values to spread. */
function midrange(values: readonly number[]): number {
  let low = Infinity;
  let high = -Infinity;
  for (const value of values) {
    low = Math.min(low, value);
    high = Math.max(high, value);
  }
  return (low + high) / 2;
}

const sixDecimals = (value: number): number => Math.round(value * 1e6) / 1e6;

/** Rotates objects about the vertical axis through the selection's centre. */
export function rotationCommand(document: Shared<MapDocument>, ids: readonly string[], angle: number): Batch {
  if (!Number.isFinite(angle)) throw new Error('Invalid rotation angle');
  const objects = objectsOf(document, ids);
  if (objects.length === 0) throw new Error('Nothing to rotate');
  const centreX = midrange(objects.map(({ position }) => position[0]));
  const centreZ = midrange(objects.map(({ position }) => position[2]));
  const cos = Math.cos(angle);
  const sin = Math.sin(angle);
  const commands = objects.map(({ id, position: [x, y, z], yaw }): SingleCommand => {
    const dx = x - centreX;
    const dz = z - centreZ;
    const position: Vector3Tuple = [
      sixDecimals(centreX + dx * cos + dz * sin),
      y,
      sixDecimals(centreZ - dx * sin + dz * cos),
    ];
    return { action: 'manipulate', id, transform: { position, yaw: sixDecimals(yaw + angle) } };
  });
  return { action: 'batch', commands };
}

/** Scales sizes and distances; the bottom of the selection keeps its height. */
export function scaleSelectionCommand(
  document: Shared<MapDocument>,
  ids: readonly string[],
  factor: number,
): Batch {
  if (!(factor > 0 && factor <= 100))
    throw new Error('Scale factor must be greater than zero and at most 100');
  const objects = objectsOf(document, [...new Set(ids)]);
  if (objects.length === 0 || objects.length > 2000) throw new Error('Select 1–2000 objects to scale');
  const pivot: Vector3Tuple = [
    midrange(objects.map(({ position }) => position[0])),
    Math.min(...objects.map(({ position, size }) => position[1] - size[1] / 2)),
    midrange(objects.map(({ position }) => position[2])),
  ];
  const commands = objects.map(({ id, position, size }): SingleCommand => {
    const scaled = perAxis((axis) => size[axis] * factor);
    const moved = perAxis((axis) => pivot[axis] + (position[axis] - pivot[axis]) * factor);
    return { action: 'manipulate', id, transform: { size: scaled, position: moved } };
  });
  return { action: 'batch', commands };
}

interface DuplicateOptions {
  /** Metres added to every copied position. */
  readonly offset?: Vector3Tuple;
  readonly makeId?: (prefix: string) => string;
}

/** Copies objects and groups; `roots` are the copies of what was selected. */
export function duplicateSelection(
  document: Shared<MapDocument>,
  unitIds: readonly string[],
  { offset = [1, 0, 0], makeId = (prefix) => `${prefix}-${crypto.randomUUID()}` }: DuplicateOptions = {},
): { command: Batch; roots: string[] } {
  validateEnvelope(document);
  if (!Array.isArray(unitIds) || unitIds.length === 0 || !isVector3Tuple(offset)) {
    throw new Error('Invalid duplicate selection');
  }
  const objects = new Map(document.data.objects.map((object) => [object.id, object]));
  const groups = new Map(groupsOf(document).map((group) => [group.id, group]));
  const selected = new Set(unitIds);
  /** Descendants of selected groups, which are copied with them. */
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

  // Post-order traversal: members are created before their group, so every command leaves a valid document. It uses an
  // explicit stack, since groups may be nested thousands deep.
  function copy(root: string): void {
    const stack: { id: string; entered: boolean }[] = [{ id: root, entered: false }];
    for (let at = stack.pop(); at; at = stack.pop()) {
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
        const position = perAxis((axis) => object.position[axis] + offset[axis]);
        commands.push({
          action: 'spawn',
          object: { ...(cloneData(object) as MapObject), id: newId, position },
        });
      } else if (group) {
        stack.push({ id, entered: true });
        for (const member of group.members.toReversed()) stack.push({ id: member, entered: false });
      }
    }
  }

  const roots = [...selected].filter((id) => !inside.has(id));
  for (const root of roots) copy(root);
  return { command: { action: 'batch', commands }, roots: roots.map((root) => newIds.get(root) ?? root) };
}
