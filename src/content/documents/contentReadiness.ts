/*
 * Gathers the reasons why a document cannot be used into one list, and the document is ready when
 * that list is empty. Validation comes first and ends the work if it fails, since the later checks
 * read the validated envelope. A bundle gets two further checks, on the setup inside it.
 */
import {
  type CompatibilityEnvironment,
  type CompatibilityReport,
  checkCompatibility,
} from '#content/packages/compatibility.ts';
import { detailedReason } from '#core/packageLocation.ts';
import { isRecord } from '#core/plainData.ts';
import { validateEnvelope } from './envelopeCheck.ts';
import type { ContentEnvelope } from './mapDocument.ts';

interface Issue {
  readonly code: string;
  readonly message: string;
}

/** Reports whether a document is usable with the installed content. An invalid document is an issue, not a throw. */
export function contentReadiness(
  document: unknown,
  environment: CompatibilityEnvironment,
): { ok: boolean; issues: Issue[] } {
  let valid: ContentEnvelope;
  try {
    valid = validateEnvelope(document);
  } catch (problem) {
    return { ok: false, issues: [{ code: 'format', message: detailedReason(problem) }] };
  }
  const isBundle = valid.kind === 'bundle';
  const report: CompatibilityReport = checkCompatibility(valid, environment, { locked: isBundle });
  const issues: Issue[] = [...report.issues];
  // The setup is checked without the `locked` option, and its dependencies must also be among the
  // bundle's. If the setup needs a and b and the bundle lists a and c, b is reported and c is not.
  if (isBundle) {
    const { setup } = valid.data as { setup: ContentEnvelope };
    issues.push(...checkCompatibility(setup, environment).issues);
    const locked = new Set(keysOf(valid.dependencies));
    for (const key of keysOf(setup.dependencies)) {
      if (!locked.has(key)) {
        issues.push({ code: 'unlocked-dependency', message: `Bundle omits setup dependency ${key}.` });
      }
    }
  }
  return { ok: issues.length === 0, issues };
}

/** Skips malformed entries, which the compatibility check has reported. */
const keysOf = (dependencies: readonly unknown[]): string[] =>
  dependencies.flatMap((entry) => (isRecord(entry) && typeof entry.key === 'string' ? [entry.key] : []));
