// Interest management: distant entities are not replicated. Height is ignored, so a tower's top is as near as its door.
import { isRecord } from '#core/plainData.ts';
import type { StateFields } from './packets.ts';

export interface InterestOptions {
  /** Centre of the area of interest; without it nothing is culled. */
  readonly origin?: { readonly x: number; readonly z: number } | undefined;
  /** Half-size of the square area on x and z, in metres; 0 means unlimited. */
  readonly range: number;
  /** Hysteresis: an entity that the recipient already has is kept up to `range * slack`. */
  readonly slack?: number;
  /** Ids of the entities that the recipient already has. */
  readonly keep?: { has(id: number): boolean };
}

/** The fields that can hold an entity's position as their `position`. */
const POSITION_FIELDS = ['transform', 'flight', 'volume', 'objective', 'state'];

export const canHoldPosition = (field: string): boolean =>
  field === 'position' || POSITION_FIELDS.includes(field);

/** An entity's position, if one of the conventional fields holds it. */
export function statePosition(fields: StateFields): readonly number[] | undefined {
  let position: unknown;
  for (const name of POSITION_FIELDS) {
    const field = fields[name];
    position ??= isRecord(field) ? field.position : undefined;
  }
  position ??= fields.position;
  const isPosition =
    Array.isArray(position) && position.length >= 3 && position.every((value) => typeof value === 'number');
  return isPosition ? (position as number[]) : undefined;
}

/**
 * Whether a position is in the area of interest; true if it is unknown (NaN). `isHeld` tells whether the recipient already
 * has the entity.
 */
export function isNear(
  { origin, range, slack = 1.1 }: InterestOptions,
  x: number,
  z: number,
  isHeld: boolean,
): boolean {
  if (!origin || !(range > 0)) return true;
  const distance = Math.max(Math.abs(x - origin.x), Math.abs(z - origin.z));
  return !(distance > (isHeld ? range * slack : range));
}
