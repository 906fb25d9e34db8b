import { misspeltFields } from '#content/definitions/misspeltFields.ts';
import { reportContentIssue } from '#content/packages/installedPackages.ts';
import { fieldsOf } from '#core/plainData.ts';

/** Reports the fields of a definition that the game doesn't read, and that were probably meant to be known ones. */
export function reportMisspelling(
  subject: string,
  definition: unknown,
  known: readonly string[],
  path?: string,
): void {
  for (const { problem } of misspeltFields(subject, fieldsOf(definition), known, path)) {
    reportContentIssue(problem);
  }
}
