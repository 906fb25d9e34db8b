// Converts message targets and arguments to plain data (positions and ids), so that live entities never leak.
import type { Vector3Like } from '#core/vector.ts';
import type { MessageArgument, MessageTarget } from './chatEnvelope.ts';

const ENTITY_ID = /^[\w.:-]{1,64}$/;

export const isEntityId = (id: unknown): id is number | string =>
  typeof id === 'string' ? ENTITY_ID.test(id) : Number.isFinite(id);

export function finitePosition(value: unknown): value is Vector3Like {
  // Null and undefined become an empty object, so destructuring can't throw. `Number.isFinite`
  // doesn't convert, so `{ x: '1', y: 2, z: 3 }` is refused.
  const { x, y, z } = (value ?? {}) as Partial<Vector3Like>;
  return Number.isFinite(x) && Number.isFinite(y) && Number.isFinite(z);
}

export const copyPosition = ({ x, y, z }: Vector3Like): Vector3Like => ({ x, y, z });

export function publicTarget(target: unknown): MessageTarget {
  if (typeof target !== 'object' || target === null) return null;
  // Position wins over identity: an object with finite x, y and z loses its id here.
  if (finitePosition(target)) return copyPosition(target);
  const { netId, id } = target as { readonly netId?: unknown; readonly id?: unknown };
  // `??` keeps a `netId` of 0. A malformed one isn't replaced by `id`: `{ netId: 'a b', id: 5 }`
  // yields `{ entity: null }`.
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
