import { join, resolve } from 'node:path';

/** The package roots that users install into. The built-in `packages` root stays in the application folder. */
const USER_ROOTS = ['gamemodes', 'maps', 'addons', 'assetpacks'] as const;

/** A checkout keeps its packages beside the application folder, so that deleting the build loses no user content. */
export const installedFolder = (application: string): string => resolve(application, '../installed');

/** Returns the path of each user package root in a folder, by name. */
export const contentRoots = (folder: string): Record<string, string> =>
  Object.fromEntries(USER_ROOTS.map((name) => [name, join(folder, name)]));

/** Returns the folder that a relative URL starts from: "addons/…" is installed content, "assets/…" the application's. */
export function baseFolder(url: string, application: string, installed = application): string {
  const [top] = url.replace(/^(\.?\/)+/, '').split('/');
  return USER_ROOTS.some((name) => name === top) ? installed : application;
}
