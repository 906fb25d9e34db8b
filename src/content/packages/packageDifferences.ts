// Tells a player whom a server has refused which packages differ.
import { type PackageType, packageKey } from './catalogRecord.ts';
import { INSTALLED_PACKAGES, unavailableReason } from './installedPackages.ts';
import { limitedTo, type PackageSource } from './packageSource.ts';
import { resolvePackages } from './resolvePackages.ts';

/** Of each kind of difference. More would cover the page, and the last kinds would be cut off. */
const MAX_NAMES = 6;

/** The digest of each package, by its key. */
export const packageDigests = (packages = INSTALLED_PACKAGES): Readonly<Record<string, unknown>> =>
  Object.fromEntries(packages.map((record) => [packageKey(record), record.sha256]));

/**
 * Whether the game would have the same packages as the server if it loaded anew without the others. Any address can answer
 * as a server, so a map and a mode must be left, without which the game doesn't start.
 */
export async function canMatch(
  source: PackageSource,
  server: Readonly<Record<string, unknown>>,
): Promise<boolean> {
  const { packages } = resolvePackages(await limitedTo(source, Object.keys(server)).catalog());
  const types = packages.map(({ type }) => type);
  const isSame = packageDifferences(server, packageDigests(packages)) === '';
  return isSame && types.includes('map') && types.includes('mode');
}

/** Says why the player's copy doesn't count, if there is one. */
function explained(key: string): string {
  const [type, id = ''] = key.split(':', 2);
  const reason = unavailableReason(type as PackageType, id);
  return reason === undefined ? key : `${key} (yours can't be used: ${reason})`;
}

function listed(keys: readonly string[]): string {
  const names = keys.slice(0, MAX_NAMES).join(', ');
  return keys.length > MAX_NAMES ? `${names} and ${keys.length - MAX_NAMES} more` : names;
}

/** Names them; empty if none differ. */
export function packageDifferences(
  server: Readonly<Record<string, unknown>>,
  own = packageDigests(),
): string {
  const missing = Object.keys(server).filter((key) => !Object.hasOwn(own, key));
  const different = Object.keys(server).filter((key) => Object.hasOwn(own, key) && own[key] !== server[key]);
  const extra = Object.keys(own).filter((key) => !Object.hasOwn(server, key));
  const isOnlyExtra = missing.length + different.length === 0;
  const lists = Object.entries({
    Missing: missing.map(explained),
    Different: different,
    // These may stay.
    'Not on the server': isOnlyExtra ? extra : [],
  })
    .filter(([, keys]) => keys.length > 0)
    .map(([label, keys]) => `${label}: ${listed(keys)}.`);
  if (lists.length === 0) return '';
  return ['Changes count after F5, and on the server after its restart.', ...lists].join(' ');
}
