import { join } from 'node:path';
import type { ProjectKind } from '#content/projects/studioBridge.ts';
import type { DesktopWindow, Dialogs } from '../platform/platform.ts';
import type { ContentFolders } from './installedContent.ts';
import { importInWorker } from './mapImport/importInWorker.ts';
import { createProjectFiles, type ProjectFiles } from './projectFiles.ts';
import { StudioFiles } from './studioFiles.ts';
import { WORKSHOPS } from './workshops.ts';

/** The file services of one Studio window. */
export interface StudioServices {
  readonly map: StudioFiles;
  readonly projects: ReadonlyMap<ProjectKind, ProjectFiles>;
}

export function createStudioServices(
  dialogs: Dialogs,
  window: DesktopWindow,
  { scripts, ...folders }: ContentFolders & { readonly scripts: string },
): StudioServices {
  const stockFolder = join(folders.application, 'assets/textures/creator');
  return {
    map: new StudioFiles(dialogs, window, (path, roots) =>
      importInWorker(join(scripts, 'importWorker.js'), { path, roots, stockFolder }),
    ),
    projects: new Map(WORKSHOPS.map((row) => [row.kind, createProjectFiles(row, dialogs, window, folders)])),
  };
}
