import { INSTALLED_PACKAGES } from '#content/packages/installedPackages.ts';
import * as config from '#content/stock/tables.ts';
import { BUILD_CONTENT } from '#core/buildContent.ts';
import { contentFingerprint } from '#session/protocol/fingerprint.ts';
import { MAPS } from '#simulation/map/mapCatalogue.ts';
import type { PackageManager } from './packages/packageManager.ts';
import type { World } from './world/world.ts';

/** The fingerprint of everything that defines the game in this world. Server and client must have the same. */
export function contentOf({ modes, packages }: World): string {
  const { packages: registered, failed } = packages as PackageManager;
  return contentFingerprint({
    build: BUILD_CONTENT,
    installed: INSTALLED_PACKAGES,
    config,
    maps: MAPS,
    modes,
    // Those that failed to install are no part of the game, as `INSTALLED_PACKAGES` says, too.
    packages: Object.fromEntries([...registered].filter(([id]) => !failed.has(id))),
  });
}
