import { INSTALLED_PACKAGES } from '#content/packages/installedPackages.ts';
import * as config from '#content/stock/tables.ts';
import { BUILD_CONTENT } from '#core/buildContent.ts';
import { contentFingerprint } from '#session/protocol/fingerprint.ts';
import { MAPS } from '#simulation/map/mapCatalogue.ts';
import type { PackageManager } from './packages/packageManager.ts';
import type { World } from './world/world.ts';

/** The fingerprint of everything that defines the game in this world. Server and client must have the same. */
export const contentOf = ({ modes, packages }: World): string =>
  contentFingerprint({
    build: BUILD_CONTENT,
    installed: INSTALLED_PACKAGES,
    config,
    maps: MAPS,
    modes,
    packages: Object.fromEntries((packages as PackageManager).packages),
  });
