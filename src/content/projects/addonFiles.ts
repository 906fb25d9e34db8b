// The files of the addon folder that a workshop exports.
import { type ProjectMetadata, validateProjectMetadata } from './projectMetadata.ts';

/** `path` is relative to the addon's folder, with "/" between its segments. */
export type AddonFile =
  { readonly path: string; readonly text: string } | { readonly path: string; readonly base64: string };

export interface ExportBundle {
  /** The folder's name. */
  readonly id: string;
  readonly files: readonly AddonFile[];
}

export const jsonFile = (path: string, value: unknown): AddonFile => ({
  path,
  text: `${JSON.stringify(value, null, 2)}\n`,
});

/** Appends the project's description file, if it has one, in place of any file with the same path. */
export function descriptionFiles(
  files: readonly AddonFile[],
  project: Partial<ProjectMetadata>,
): readonly AddonFile[] {
  validateProjectMetadata(project);
  const { descriptionFile: path, descriptionContent: text = '' } = project;
  return path === undefined ? files : [...files.filter((file) => file.path !== path), { path, text }];
}

/** A complete addon: its manifest, the `package.json` that makes its scripts modules, its content, its description. */
export const addonBundle = (
  project: ProjectMetadata,
  manifest: object,
  content: readonly AddonFile[],
): ExportBundle => ({
  id: project.id,
  files: descriptionFiles(
    [jsonFile('manifest.json', manifest), jsonFile('package.json', { type: 'module' }), ...content],
    project,
  ),
});
