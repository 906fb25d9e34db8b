import type { MapData, MapObject, Shared } from '#content/documents/mapDocument.ts';
import { sameData } from '#core/plainData.ts';

type Objects = readonly Shared<MapObject>[];

interface ObjectChanges {
  /** The ids of deleted or modified objects. */
  readonly removed: readonly string[];
  /** New or modified objects, in document order. */
  readonly added: Objects;
}

/** Whether the documents differ only in objects and groups. */
export function onlyObjectsDiffer(current: Shared<MapData>, next: Shared<MapData>): boolean {
  const rest = (data: Shared<MapData>) => ({ ...data, objects: null, groups: null });
  return sameData(rest(current), rest(next));
}

export function objectChanges(current: Objects, next: Objects): ObjectChanges {
  // Skip the common prefix and suffix: most edits touch a few adjacent objects or append.
  const shorter = Math.min(current.length, next.length);
  let start = 0;
  while (start < shorter && sameData(current[start], next[start])) start++;
  let tail = 0;
  while (tail < shorter - start && sameData(current.at(-1 - tail), next.at(-1 - tail))) tail++;
  const before = new Map(current.slice(start, current.length - tail).map((object) => [object.id, object]));
  const added: Shared<MapObject>[] = [];
  for (const object of next.slice(start, next.length - tail)) {
    if (sameData(before.get(object.id), object)) before.delete(object.id);
    else added.push(object);
  }
  return { removed: [...before.keys()], added };
}
