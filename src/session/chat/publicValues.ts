// What a message says of things in the world: where they are and what they are called, never the things themselves.
import type { MessageArgument, MessageTarget } from './chatEnvelope.ts';
import type { Place } from './chatParty.ts';

const ENTITY_ID = /^[\w.:-]{1,64}$/;

/** Whether it can name something in the world. */
export const isEntityId = (id: unknown): id is number | string =>
  typeof id === 'string' ? ENTITY_ID.test(id) : Number.isFinite(id);

export function finitePosition(value: unknown): value is Place {
  const { x, y, z } = (value ?? {}) as Partial<Place>;
  return Number.isFinite(x) && Number.isFinite(y) && Number.isFinite(z);
}

export const placeOf = ({ x, y, z }: Place): Place => ({ x, y, z });

export function publicTarget(target: unknown): MessageTarget {
  if (typeof target !== 'object' || target === null) return null;
  if (finitePosition(target)) return placeOf(target);
  const { netId, id } = target as { readonly netId?: unknown; readonly id?: unknown };
  const entity = netId ?? id;
  return { entity: isEntityId(entity) ? entity : null };
}

export const publicArgs = (args: Readonly<Record<string, unknown>>): Record<string, MessageArgument> =>
  Object.fromEntries(
    Object.entries(args).map(([name, value]) => [
      name,
      typeof value === 'object' ? publicTarget(value) : (value as MessageArgument),
    ]),
  );
