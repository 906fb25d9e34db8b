// The name and the addresses that the player last joined with. The password is never stored.
import { fieldsOf } from '#core/plainData.ts';
import { readSaved, STORAGE_PREFIX, save } from '../../settings/storage.ts';

const SERVERS_KEY = `${STORAGE_PREFIX}servers.v1`;
const MAX_RECENT = 6;
export const MAX_NAME_LENGTH = 24;

interface RecentServers {
  readonly name: string;
  /** The latest comes first. */
  readonly recent: readonly string[];
}

/**
 * Treats the saved value as unknown data: a name that isn't a string becomes empty, and a list
 * that isn't an array counts as no addresses.
 */
export function recentServers(): RecentServers {
  const saved = readSaved(SERVERS_KEY, {});
  const { name, recent } = fieldsOf(saved);
  return {
    name: typeof name === 'string' ? name.trim().slice(0, MAX_NAME_LENGTH) : '',
    recent: addressList(Array.isArray(recent) ? recent : []),
  };
}

export function rememberServer(name: string, address: string): void {
  save(SERVERS_KEY, { name: name.trim(), recent: addressList([address, ...recentServers().recent]) });
}

/**
 * The set keeps the first of two equal entries, so an address put in front moves there. Duplicates
 * must go before the cut: c + fedcba is seven entries, but gives cfedba without losing a.
 */
function addressList(entries: readonly unknown[]): string[] {
  const addresses = entries.map((entry) => (typeof entry === 'string' ? entry.trim() : ''));
  return [...new Set(addresses)].filter(Boolean).slice(0, MAX_RECENT);
}
