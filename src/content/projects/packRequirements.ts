/*
 * Turns the IDs of the packs an addon uses into requirement strings for its manifest, and throws
 * if one is not installed.
 */
import type { CatalogRecord } from '#content/packages/catalogRecord.ts';
import { INSTALLED_PACKAGES } from '#content/packages/installedPackages.ts';
import { assert } from '#core/checks.ts';

const PACK_NAMES = { assets: 'asset pack', addon: 'addon' } as const;

export type InstalledPacks = readonly Pick<CatalogRecord, 'id' | 'type' | 'version'>[];

/** The manifest's requirements for the packs that an exported addon uses, in their installed major versions. */
export const packRequirements = (
  type: keyof typeof PACK_NAMES,
  packIds: readonly string[],
  packages: InstalledPacks = INSTALLED_PACKAGES,
): string[] =>
  [...new Set(packIds)].map((packId) => {
    const pack = packages.find((installed) => installed.type === type && installed.id === packId);
    assert(pack, `Missing ${PACK_NAMES[type]}: ${packId}`);
    // Only the major version is kept: an addon "tools" at 2.3.1 gives "addon:tools@2". The Set has
    // already removed repeated IDs.
    return `${type}:${packId}@${pack.version.split('.')[0]}`;
  });
