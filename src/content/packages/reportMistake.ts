import { misspeltFields } from '#content/definitions/misspeltFields.ts';
import { locatedReason } from '#core/packageLocation.ts';
import { fieldsOf } from '#core/plainData.ts';
import { reportHint } from './installedPackages.ts';

/** Reports a mistake that leaves the definition usable, with the line of the package's script that runs now. */
export const reportMistake = (problem: string): void => reportHint(locatedReason(new Error(problem)));

/** Reports the fields of a definition that the game doesn't read, and that were probably meant to be known ones. */
export function reportMisspelling(
  subject: string,
  definition: unknown,
  known: readonly string[],
  path?: string,
): void {
  for (const { problem } of misspeltFields(subject, fieldsOf(definition), known, path)) {
    reportMistake(problem);
  }
}

/**
 * Returns what reports misspelt fields of options that scripts may pass many times a second. It looks at each unknown
 * name once, since finding a similar one is slow.
 */
export function misspellingCheck(subject: string, known: readonly string[]): (options: unknown) => void {
  const checked = new Set(known);
  return (options) => {
    const names = Object.keys(fieldsOf(options));
    if (names.every((name) => checked.has(name))) return;
    for (const name of names) checked.add(name);
    reportMisspelling(subject, options, known);
  };
}
