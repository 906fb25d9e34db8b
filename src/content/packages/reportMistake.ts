import { misspeltFields } from '#content/definitions/misspeltFields.ts';
import { locatedReason } from '#core/packageLocation.ts';
import { fieldsOf } from '#core/plainData.ts';
import { reportContentIssue } from './installedPackages.ts';

/** Reports a mistake that leaves the definition usable, with the line of the package's script that runs now. */
export const reportMistake = (problem: string): void => reportContentIssue(locatedReason(new Error(problem)));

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
