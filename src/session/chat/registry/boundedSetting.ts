import { isWithin } from '#core/checks.ts';

/** Validates an optional number against a range; returns `missing` if it is undefined. */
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
