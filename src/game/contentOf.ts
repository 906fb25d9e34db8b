import { type CatalogRecord, packageKey } from '#content/packages/catalogRecord.ts';
import { INSTALLED_PACKAGES } from '#content/packages/installedPackages.ts';
import { requiredKey } from '#content/packages/manifestRules.ts';
import { resolvePackages } from '#content/packages/resolvePackages.ts';
import * as config from '#content/stock/tables.ts';
import { BUILD_CONTENT } from '#core/buildContent.ts';
import { contentFingerprint } from '#session/protocol/fingerprint.ts';
import { MAPS } from '#simulation/map/mapCatalogue.ts';
import type { PackageManager } from './packages/packageManager.ts';
import type { World } from './world/world.ts';

/**
 * The installed packages that a server's players need: not the maps that it never loads, if no package uses them. The
 * default map stays: every game has it, and starts on it if the server's can't be loaded.
 */
export function packagesFor(map: string): CatalogRecord[] {
  const required = new Set(INSTALLED_PACKAGES.flatMap(({ requires }) => requires.map(requiredKey)));
  const needed = INSTALLED_PACKAGES.filter(
    (record) =>
      record.type !== 'map' ||
      [map, config.MATCH.map].includes(record.id) ||
      record.characterModels !== undefined ||
      required.has(packageKey(record)),
  );
  // Their order depends on which there are.
  return resolvePackages(needed).packages;
}

/** The fingerprint of everything that defines the game in this world. Server and client must have the same. */
export function contentOf({ modes, packages }: World, installed = INSTALLED_PACKAGES): string {
  const { packages: registered, apis, failed } = packages as PackageManager;
  const definitions = {
    build: BUILD_CONTENT,
    installed,
    config,
    maps: Object.fromEntries(
      Object.entries(MAPS).filter(([, map]) => map && installed.includes(map.packageManifest)),
    ),
    modes,
    // Those that failed to install are no part of the game, as `INSTALLED_PACKAGES` says, too.
    packages: Object.fromEntries([...registered].filter(([id]) => !failed.has(id))),
  };
  // `install` may have kept the API in its definition. It leads to the whole world.
  return contentFingerprint(definitions, new Set(apis.values()));
}
