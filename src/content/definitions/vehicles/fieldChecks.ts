import { assert, isVector3Tuple, isWithin } from '#core/checks.ts';
import type { Vector3Tuple } from '#core/vector.ts';

/** Unvalidated fields. */
export type Fields = Record<string, unknown>;

export const MAX_COORDINATE = 10_000;

export function checkNumber(value: unknown, label: string, min: number, max = 1e9): number {
  assert(isWithin(value, min, max), `Invalid ${label}`);
  return value;
}

export function checkVector(value: unknown, label: string): Vector3Tuple {
  assert(isVector3Tuple(value, -MAX_COORDINATE, MAX_COORDINATE), `Invalid ${label}`);
  return [...value];
}

export const isListOf = (value: unknown, min: number, max: number): value is unknown[] =>
  Array.isArray(value) && isWithin(value.length, min, max);

/** Whether `id` is an own key of the record. */
export const hasId = (record: object, id: unknown): id is string =>
  typeof id === 'string' && Object.hasOwn(record, id);
