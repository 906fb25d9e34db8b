// What the shell knows of the installed content. It never runs a package's scripts, which list the models and items.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { STOCK_LIST } from '#content/packages/assetTable.ts';
import { discoverCatalog } from '#content/packages/discoverCatalog.node.ts';
import { resolvePackages } from '#content/packages/resolvePackages.ts';
import { declaredItemOwner } from '#content/projects/itemOwners.ts';
import type { ExportOptions } from '#content/projects/objects/exportObjects.ts';

/** Where the installed content is. */
export interface ContentFolders {
  readonly application: string;
  /** The folder of each package root, by name. */
  readonly roots: Readonly<Record<string, string>>;
}

const installedPacks = async ({ application, roots }: ContentFolders) =>
  resolvePackages(await discoverCatalog(application, { paths: roots })).packages;

/** A model that is not stock belongs to the pack that its id names. The page has checked that the pack holds it. */
export async function installedModels(folders: ContentFolders): Promise<ExportOptions> {
  const stock: object = JSON.parse(await readFile(join(folders.application, STOCK_LIST), 'utf8'));
  return {
    packages: await installedPacks(folders),
    findAsset: (id) => (Object.hasOwn(stock, id) ? {} : { package: id.split(':')[0] }),
  };
}

/** The page says where a project's items come from. */
export const installedItems = async (folders: ContentFolders, project: unknown) => ({
  packages: await installedPacks(folders),
  itemOwner: declaredItemOwner(project),
});
