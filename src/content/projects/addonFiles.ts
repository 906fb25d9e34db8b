// The files of the addon folder that a workshop exports.
import { exportedMetadata, type ProjectMetadata, validateProjectMetadata } from './projectMetadata.ts';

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

export interface ManifestOptions {
  /** The oldest engine version that can run the addon. */
  readonly engine: string;
  /** The package interfaces that it needs, with their versions. */
  readonly apis?: Readonly<Record<string, number>>;
  readonly requires?: readonly string[];
  /** The file that defines its character models. */
  readonly characterModels?: string;
  /** Puts the package details before the type and version; otherwise they follow the entry script. */
  readonly detailsFirst?: boolean;
}

function addonManifest(
  project: ProjectMetadata,
  { engine, apis, requires = [], characterModels, detailsFirst }: ManifestOptions,
): object {
  const { id, label, version } = project;
  const details = exportedMetadata(project);
  const type = 'addon';
  const entry = 'index.js';
  return {
    ...(detailsFirst
      ? { id, label, ...details, type, version, entry }
      : { id, label, version, type, entry, ...details }),
    ...(characterModels && { characterModels }),
    ...(requires.length > 0 && { requires }),
    compatibility: { engine: { min: engine }, ...(apis && { apis }) },
  };
}

/** A complete addon: its manifest, the `package.json` that makes its scripts modules, its content, its description. */
export const addonBundle = (
  project: ProjectMetadata,
  manifest: ManifestOptions,
  content: readonly AddonFile[],
): ExportBundle => ({
  id: project.id,
  files: descriptionFiles(
    [
      jsonFile('manifest.json', addonManifest(project, manifest)),
      jsonFile('package.json', { type: 'module' }),
      ...content,
    ],
    project,
  ),
});
