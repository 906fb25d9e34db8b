// What is far away need not be told of. Height counts for nothing: the top of a tower is as near as its door.
import { isRecord } from '#core/plainData.ts';
import type { StateFields } from './packets.ts';

export interface InterestOptions {
  /** From here distances count; without it nothing is too far away. */
  readonly origin?: { readonly x: number; readonly z: number } | undefined;
  /** Metres, along x and along z; 0 means everything. */
  readonly range: number;
  /** What the recipient holds already stays until it is so many times the range away. */
  readonly slack?: number;
  /** The ids of what the recipient holds. */
  readonly keep?: { has(id: number): boolean };
}

const PLACES = ['transform', 'flight', 'volume', 'objective', 'state'];

/** Where an entity is, if its fields say so in one of the usual ways. */
export function statePosition(fields: StateFields): readonly number[] | undefined {
  let position: unknown;
  for (const name of PLACES) {
    const place = fields[name];
    position ??= isRecord(place) ? place.position : undefined;
  }
  position ??= fields.position;
  const isPlace =
    Array.isArray(position) && position.length >= 3 && position.every((value) => typeof value === 'number');
  return isPlace ? (position as number[]) : undefined;
}

export function isNear(
  { origin, range, slack = 1.1, keep }: InterestOptions,
  { id, position }: { readonly id: number; readonly position: readonly number[] | undefined },
): boolean {
  if (!origin || !position || !(range > 0)) return true;
  const x = position[0] as number;
  const z = position[2] as number;
  const distance = Math.max(Math.abs(x - origin.x), Math.abs(z - origin.z));
  return distance <= range || (distance <= range * slack && keep?.has(id) === true);
}
