import { type CatalogRecord, packageKey } from '#content/packages/catalogRecord.ts';
import { INSTALLED_PACKAGES } from '#content/packages/installedPackages.ts';
import { requiredKey } from '#content/packages/manifestRules.ts';
import { resolvePackages } from '#content/packages/resolvePackages.ts';
import { MATCH } from '#content/stock/match.ts';
import { BUILD_CONTENT } from '#core/buildContent.ts';
import { contentFingerprint } from '#session/protocol/fingerprint.ts';
import { MAPS } from '#simulation/map/mapCatalogue.ts';
import type { MapDefinition } from '#simulation/map/mapDefinition.ts';

/**
 * The installed packages that a server's players need: not the maps that it never loads, if no package uses them. The
 * default map stays: every game has it, and starts on it if the server's can't be loaded.
 */
export function packagesFor(map: string): CatalogRecord[] {
  const required = new Set(INSTALLED_PACKAGES.flatMap(({ requires }) => requires.map(requiredKey)));
  const needed = INSTALLED_PACKAGES.filter(
    (record) =>
      record.type !== 'map' ||
      [map, MATCH.map].includes(record.id) ||
      record.characterModels !== undefined ||
      required.has(packageKey(record)),
  );
  // Their order depends on which there are.
  return resolvePackages(needed).packages;
}

/**
 * The fingerprint of everything that defines the game. Server and client must have the same. Packages count by the digests
 * of their files: in memory, their definitions may hold addresses, random numbers or themselves.
 */
export const contentOf = (installed = INSTALLED_PACKAGES): string =>
  contentFingerprint({
    build: BUILD_CONTENT,
    installed,
    maps: installed.filter(({ type }) => type === 'map').map(({ id }) => mapContent(id)),
  });

/**
 * Both sides build the map. If its script scatters walls at random, players would run into some that they don't see.
 */
function mapContent(id: string): string {
  try {
    const { mapDocument, seed, layout, blocks, huts, openBuildings }: Partial<MapDefinition> = MAPS[id] ?? {};
    return contentFingerprint({ mapDocument, seed, layout, blocks, huts, openBuildings });
  } catch {
    // It holds itself, or a getter throws. Its files still count.
    return '';
  }
}
