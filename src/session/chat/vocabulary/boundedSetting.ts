import { isWithin } from '#core/checks.ts';

/** A number that an author may leave out. */
export function boundedSetting<Missing>(
  value: unknown,
  name: string,
  min: number,
  max: number,
  missing: Missing,
): number | Missing {
  if (value === undefined) return missing;
  if (isWithin(value, min, max)) return value;
  throw new Error(`${name} must be ${min}–${max}`);
}
