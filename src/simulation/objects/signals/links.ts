// Signal links between objects.
import {
  hasInput,
  hasOutput,
  isSignalInput,
  type SignalInput,
  takesPower,
} from '#content/definitions/objects/signals.ts';
import type { ObjectHandle, ObjectLink, ObjectRecord } from '../state/objectRecord.ts';
import type { ObjectStore } from '../state/objectStore.ts';

export const MAX_LINKS = 2048;

/** The public description of a link. */
export type ConnectionInfo = { readonly id: number; readonly from: ObjectHandle } & (
  | { readonly to: ObjectHandle; readonly input: SignalInput }
  | { readonly door: string }
);

export function linkObjects(
  objects: ObjectStore,
  from: ObjectRecord,
  to: ObjectRecord,
  input: unknown,
  followsPower = input === 'power' && !takesPower(to.definition),
): number {
  if (!hasOutput(from.definition)) throw new Error('Source has no boolean output');
  if (!isSignalInput(input) || !hasInput(to.definition)) throw new Error('Target has no matching input');
  return addLink(objects, { from, to, input, followsPower });
}

export function linkDoor(objects: ObjectStore, from: ObjectRecord, door: string): number {
  const { components } = from.definition;
  if (!components.switch && !components.trigger) throw new Error('Source has no boolean output');
  objects.world.doors.require(door);
  return addLink(objects, { from, door });
}

function addLink(objects: ObjectStore, link: ObjectLink): number {
  if (objects.links.size >= MAX_LINKS) throw new Error('Object connection limit reached');
  const id = objects.nextLink++;
  objects.links.set(id, link);
  link.from.outputs.add(link);
  return id;
}

export function unlink({ links }: ObjectStore, id: number): void {
  const link = links.get(id);
  if (!link) throw new Error('Unknown connection');
  links.delete(id);
  link.from.outputs.delete(link);
}

/** Removes every link from and to an object. */
export function unlinkObject(objects: ObjectStore, record: ObjectRecord): void {
  for (const [id, link] of objects.links) {
    if (link.from === record || ('to' in link && link.to === record)) unlink(objects, id);
  }
}

export const linkList = ({ links }: ObjectStore): ConnectionInfo[] =>
  Array.from(links, ([id, link]) => {
    const from = link.from.handle;
    return 'to' in link ? { id, from, to: link.to.handle, input: link.input } : { id, from, door: link.door };
  });
