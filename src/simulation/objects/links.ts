// The wires between objects.
import { hasInput, hasOutput, isSignalInput, type SignalInput } from '#content/definitions/signals.ts';
import type { ObjectKeeper } from './objectKeeper.ts';
import type { ObjectHandle, ObjectLink, ObjectRecord } from './objectRecord.ts';

export const MOST_LINKS = 2048;

/** A link as the world sees it. */
export type ConnectionInfo = { readonly id: number; readonly from: ObjectHandle } & (
  | { readonly to: ObjectHandle; readonly input: SignalInput }
  | { readonly door: string }
);

export function linkObjects(
  objects: ObjectKeeper,
  from: ObjectRecord,
  to: ObjectRecord,
  input: unknown,
): number {
  if (!hasOutput(from.definition)) throw new Error('Source has no boolean output');
  if (!isSignalInput(input) || !hasInput(to.definition)) throw new Error('Target has no matching input');
  return addLink(objects, { from, to, input });
}

export function linkDoor(objects: ObjectKeeper, from: ObjectRecord, door: string): number {
  const { components } = from.definition;
  if (!components.switch && !components.trigger) throw new Error('Source has no boolean output');
  objects.world.doors.require(door);
  return addLink(objects, { from, door });
}

function addLink(objects: ObjectKeeper, link: ObjectLink): number {
  if (objects.links.size >= MOST_LINKS) throw new Error('Object connection limit reached');
  const id = objects.nextLink++;
  objects.links.set(id, link);
  link.from.outputs.add(link);
  return id;
}

export function unlink({ links }: ObjectKeeper, id: number): void {
  const link = links.get(id);
  if (!link) throw new Error('Unknown connection');
  links.delete(id);
  link.from.outputs.delete(link);
}

/** Takes away every link from and to an object. */
export function unlinkObject(objects: ObjectKeeper, record: ObjectRecord): void {
  for (const [id, link] of objects.links) {
    if (link.from === record || ('to' in link && link.to === record)) unlink(objects, id);
  }
}

export const linkList = ({ links }: ObjectKeeper): ConnectionInfo[] =>
  Array.from(links, ([id, link]) => {
    const from = link.from.handle;
    return 'to' in link ? { id, from, to: link.to.handle, input: link.input } : { id, from, door: link.door };
  });
