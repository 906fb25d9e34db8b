/** A package's display metadata. Never used for its identity. */
export interface PackageMetadata {
  readonly label: string;
  /** One line of at most 200 characters. */
  readonly summary: string;
  /** Text in the Markdown subset of `parseDescription.ts`. */
  readonly description: string;
  readonly author: string;
}

export const MAX_SUMMARY_LENGTH = 200;
export const MAX_DESCRIPTION_LENGTH = 262_144;

/**
 * Reads a manifest's display metadata; throws on the first invalid field. `legacy` is the entry's export (mode class,
 * map definition or addon) and only fills in what the manifest omits.
 */
export function packageMetadata(manifest: object, legacy: object = {}): PackageMetadata {
  const fields = manifest as Readonly<Record<string, unknown>>;
  const older = legacy as Readonly<Record<string, unknown>>;
  if (fields.description !== undefined && fields.descriptionFile !== undefined) {
    throw new Error('Use description OR descriptionFile, not both');
  }
  const about = String(fields.about ?? older.about ?? '');
  const summary = text('summary', fields.summary, about.slice(0, MAX_SUMMARY_LENGTH));
  if (summary.length > MAX_SUMMARY_LENGTH) throw new Error('summary must contain at most 200 characters');
  const description = text('description', fields.description, fields.descriptionContent ?? '');
  if (description.length > MAX_DESCRIPTION_LENGTH) throw new Error('description exceeds 256 KiB');
  const label = text('label', fields.label, older.label ?? fields.id ?? '');
  const author = text('author', fields.author, '');
  return { label, summary, description, author };
}

function text(field: string, value: unknown, fallback: unknown): string {
  const chosen = value === undefined ? fallback : value;
  if (typeof chosen !== 'string') throw new Error(`${field} must be text`);
  return chosen;
}
