// The package details as the record that the Studio lets the user edit as JSON.
import { versionParts } from '#content/packages/versions.ts';
import { assert } from '#core/checks.ts';
import { isRecord } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { type ProjectMetadata, validateProjectMetadata, type WorkshopProject } from './projectMetadata.ts';

export interface WorkshopPackageDetails extends ProjectMetadata {
  type: 'addon';
}

/**
 * The keys that the edited JSON may contain. A new details field must be added here as well, or
 * validation refuses it.
 */
const FIELDS = new Set<string>([
  'type',
  'id',
  'label',
  'version',
  'summary',
  'author',
  'description',
  'descriptionFile',
  'descriptionContent',
]);
const MAX_LABEL_LENGTH = 100;
const MAX_AUTHOR_LENGTH = 200;

/**
 * Picks the details out of a project and fills the gaps, so that the editor shows every basic
 * field. The result can still be invalid: an empty project gives an empty id and label.
 */
export function packageJsonValue(project: Partial<ProjectMetadata>): WorkshopPackageDetails {
  const { id = '', label = '', version = '1.0.0', summary = '', author = '' } = project;
  const { description = '', descriptionFile, descriptionContent = '' } = project;
  // Only one kind of description is written, because validation refuses both together. The
  // presence of descriptionFile decides, so a project that has it loses any plain description
  // here.
  const text = descriptionFile === undefined ? { description } : { descriptionFile, descriptionContent };
  return { type: 'addon', id, label, version, summary, author, ...text };
}

/**
 * Validates edited details; throws on the first error. A description field that is undefined in the result is to be
 * removed from the project.
 */
export function validatePackageJson(
  value: unknown,
  { format }: { readonly format?: string } = {},
): ProjectMetadata {
  assert(isRecord(value), 'Package JSON must be an object inside { and }.');
  // Unknown keys cause an error instead of being dropped, so a user who pastes item content here
  // learns that it was not accepted.
  for (const key of Object.keys(value)) {
    assert(
      FIELDS.has(key),
      `"${key}" is not a package details field. Item definitions and generated imports are managed by the workshop.`,
    );
  }
  const { type = 'addon', id, label, version, summary = '', author = '' } = value;
  assert(type === 'addon', 'Workshop packages use type "addon".');
  // Object projects may have IDs of up to 64 characters. Without a format the limit is the
  // stricter 48.
  const maxIdLength = format === 'zembrick.objects' ? 64 : 48;
  assert(
    typeof id === 'string' && /^[a-z][a-z0-9-]*$/.test(id) && id.length <= maxIdLength,
    `id: use 1–${maxIdLength} lowercase letters, numbers or hyphens, starting with a letter. Example: "my-props".`,
  );
  assert(
    typeof label === 'string' && label.trim() && label.trim().length <= MAX_LABEL_LENGTH,
    'label: enter the package name shown in game (1–100 characters).',
  );
  assert(
    typeof version === 'string' && /^\d+\.\d+\.\d+$/.test(version),
    'version: use three numbers, such as "1.0.0".',
  );
  // Refuses versions that the pattern lets through, such as "01.0.0" with its leading zero.
  versionParts(version);
  assert(
    typeof author === 'string' && author.length <= MAX_AUTHOR_LENGTH,
    'author: enter text up to 200 characters, or leave it empty.',
  );
  // These three get no defaults. An absent one becomes a key with the value undefined in the
  // metadata, which tells the caller to remove it.
  const { description, descriptionFile, descriptionContent } = value;
  const metadata = {
    id,
    label: label.trim(),
    version,
    summary,
    author,
    description,
    descriptionFile,
    descriptionContent,
  } as ProjectMetadata;
  validateProjectMetadata(metadata);
  // Without a file, a missing description becomes empty text. With a file it stays undefined, so
  // that an old description is removed.
  if (descriptionFile === undefined) metadata.description ??= '';
  return metadata;
}

/** Whether a project's details allow an export, and if not, why. */
export function packageMetadataStatus(project: Partial<WorkshopProject>): { ok: boolean; reason: string } {
  // Tested before the fields, so that the user is sent to the details editor instead of seeing an
  // error about one field.
  if (project.packageConfigured === false) {
    return { ok: false, reason: 'Complete package details in File → Edit package JSON before exporting.' };
  }
  try {
    // packageJsonValue drops the project's content, such as its objects, which the check for
    // unknown keys would refuse. The project is passed a second time only for its format, which
    // sets the ID limit.
    validatePackageJson(packageJsonValue(project), project);
    return { ok: true, reason: '' };
  } catch (failure) {
    return { ok: false, reason: reasonOf(failure) };
  }
}

/** Throws unless the details are valid and, for an export, also configured. */
export function checkProjectDetails(
  project: WorkshopProject,
  { forExport }: { readonly forExport: boolean },
): void {
  // Setting the flag on a copy skips only the check that the details are configured; invalid
  // fields still throw.
  const { ok, reason } = packageMetadataStatus(forExport ? project : { ...project, packageConfigured: true });
  assert(ok, reason);
}
