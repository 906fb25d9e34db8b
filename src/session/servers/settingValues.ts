// Reads single values of an operator's settings file. What the program can work around is a warning.
import { clamp } from '#core/math.ts';
import { trimmedText } from './serverSummary.ts';

type Settings = Readonly<Record<string, unknown>>;

/** One warning for each key that is no setting. Keys that begin with "_" are the operator's notes. */
export const unknownSettings = (input: Settings, known: object): string[] =>
  Object.keys(input)
    .filter((key) => !Object.hasOwn(known, key) && !key.startsWith('_'))
    .map((key) => `Unknown setting "${key}" ignored`);

/** Returns undefined if the setting isn't given, or is no text. */
export function textSetting(
  key: string,
  value: unknown,
  maxLength: number,
  warnings: string[],
): string | undefined {
  if (typeof value === 'string') return trimmedText(value, maxLength);
  if (value !== undefined) warnings.push(`"${key}" must be text`);
  return undefined;
}

/** A whole number within its limits, which may be written as text. Returns undefined if none is given. */
export function numberSetting(
  key: string,
  value: unknown,
  [min, max]: readonly [min: number, max: number],
  warnings: string[],
): number | undefined {
  if (value === undefined) return undefined;
  const isNumeric = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '');
  const given = isNumeric ? Number(value) : Number.NaN;
  if (!Number.isFinite(given)) {
    warnings.push(`"${key}" must be a number`);
    return undefined;
  }
  const number = Math.round(clamp(given, min, max));
  if (number !== given) warnings.push(`"${key}" set to ${number} (allowed ${min}-${max})`);
  return number;
}
