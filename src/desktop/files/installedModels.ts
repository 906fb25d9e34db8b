// What the shell knows of the installed models. A pack lists its models in a script, which the shell never runs.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { STOCK_LIST } from '#content/packages/assetTable.ts';
import { discoverCatalog } from '#content/packages/discoverCatalog.node.ts';
import { resolvePackages } from '#content/packages/resolvePackages.ts';
import type { ExportOptions } from '#content/projects/objects/exportObjects.ts';

/** Where the installed content is. */
export interface ContentFolders {
  readonly application: string;
  /** The folder of each package root, by name. */
  readonly roots: Readonly<Record<string, string>>;
}

/** A model that is not stock belongs to the pack that its id names. The page has checked that the pack holds it. */
export async function installedModels({ application, roots }: ContentFolders): Promise<ExportOptions> {
  const stock: object = JSON.parse(await readFile(join(application, STOCK_LIST), 'utf8'));
  return {
    packages: resolvePackages(await discoverCatalog(application, { paths: roots })).packages,
    findAsset: (id) => (Object.hasOwn(stock, id) ? {} : { package: id.split(':')[0] }),
  };
}
