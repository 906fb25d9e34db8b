// The package details that every workshop project keeps beside its content.
import { packageMetadata } from '#content/packages/packageMetadata.ts';
import { safeRelativePath } from '#content/packages/packagePaths.ts';
import { assert } from '#core/checks.ts';

export interface ProjectMetadata {
  /** The addon's id and folder name. */
  id: string;
  label: string;
  version: string;
  summary?: string;
  author?: string;
  /** Markdown. A project has either this, or a `descriptionFile` with its `descriptionContent`. */
  description?: string;
  /** A path inside the exported addon. */
  descriptionFile?: string;
  descriptionContent?: string;
}

export interface WorkshopProject extends ProjectMetadata {
  format: string;
  /** False until the user has set the package details; only false blocks an export. */
  packageConfigured?: boolean;
}

const MAX_DESCRIPTION_PATH_LENGTH = 128;

/** Checks summary, author and description; throws on the first error. */
export function validateProjectMetadata(project: Partial<ProjectMetadata>): void {
  packageMetadata(project);
  const { descriptionFile: path, descriptionContent } = project;
  if (path === undefined) {
    assert(descriptionContent === undefined, 'descriptionContent requires descriptionFile');
    return;
  }
  assert(
    safeRelativePath(path) && path.endsWith('.md') && path.length <= MAX_DESCRIPTION_PATH_LENGTH,
    'Description filename must be a relative .md path inside this pack',
  );
  assert(typeof descriptionContent === 'string', 'A description file needs its Markdown contents');
}

/** The details that go into an exported addon's manifest, beside its identity. */
export function exportedMetadata(project: Partial<ProjectMetadata>): Partial<ProjectMetadata> {
  validateProjectMetadata(project);
  const { summary = '', author = '', description = '', descriptionFile } = project;
  return { summary, author, ...(descriptionFile === undefined ? { description } : { descriptionFile }) };
}
