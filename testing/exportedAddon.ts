import type { ExportBundle } from '#content/projects/addonFiles.ts';
import type { PackageFiles } from './testContent.ts';

/** An exported addon, as installed files. */
export const installedFiles = ({ id, files }: ExportBundle): PackageFiles =>
  Object.fromEntries(
    files.map((file) => [
      `addons/${id}/${file.path}`,
      'text' in file ? file.text : Buffer.from(file.base64, 'base64'),
    ]),
  );
