// Object Workshop packs for tests.
import type { ExportBundle } from '#content/projects/addonFiles.ts';
import { addObjectPreset } from '#content/projects/objects/addObjectPreset.ts';
import { newObjectProject, type ObjectProject } from '#content/projects/objects/objectProject.ts';
import type { PackageFiles } from './testContent.ts';

/** A new project with presets added. */
export const packOf = (...presets: string[]): ObjectProject =>
  presets.reduce<ObjectProject>(
    (project, preset) => addObjectPreset(project, preset).project,
    newObjectProject(),
  );

/** An exported addon, as installed files. */
export const installedFiles = ({ id, files }: ExportBundle): PackageFiles =>
  Object.fromEntries(
    files.map((file) => [
      `addons/${id}/${file.path}`,
      'text' in file ? file.text : Buffer.from(file.base64, 'base64'),
    ]),
  );
