// Server browser data: merges LAN results and the master list into one row per address.
import { isFiniteNumber } from '#core/checks.ts';
import { isRecord } from '#core/plainData.ts';
import { isWebAddress, trimmedText, validPlayerCounts } from './serverSummary.ts';

export const MASTER_PROTOCOL = 1;
/** Local storage key that overrides the master server URL, for testing. */
export const MASTER_OVERRIDE_KEY = 'zembrick.masterServer.v1';

export interface ServerListing {
  readonly name: string;
  readonly owner: string;
  readonly motd: string;
  readonly description: string;
  readonly banner: string;
  readonly mode: string;
  readonly modeLabel: string;
  readonly map: string;
  readonly mapLabel: string;
  readonly players: number;
  readonly maxPlayers: number;
  readonly password: boolean;
  readonly version: string;
  /** `host:port`, with IPv6 hosts in square brackets. */
  readonly address: string;
  /** In whole milliseconds; undefined if the server did not respond. */
  readonly ping: number | undefined;
  readonly local: boolean;
  readonly official: boolean;
  readonly source: 'lan' | 'internet' | 'both';
}

/** Whether no master server is configured. */
export const isPlaceholderMaster = (url: unknown): boolean =>
  typeof url !== 'string' || url === '' || url.includes('YOUR-SUBDOMAIN');

/** Requires https, or http on loopback, and no credentials in the URL. */
export function validMasterUrl(url: unknown): boolean {
  if (typeof url !== 'string' || !URL.canParse(url)) return false;
  const { protocol, hostname, username, password } = new URL(url);
  if (username !== '' || password !== '') return false;
  return protocol === 'https:' || (protocol === 'http:' && ['localhost', '127.0.0.1'].includes(hostname));
}

const count = (value: unknown): number =>
  typeof value === 'number' || (typeof value === 'string' && value.trim() !== '')
    ? Number(value)
    : Number.NaN;

/** Validates and sanitises an entry of either list. Returns undefined if it can't be shown or joined. */
export function normalizeListing(
  raw: unknown,
  { source = 'lan' }: { source?: 'lan' | 'internet' } = {},
): ServerListing | undefined {
  if (!isRecord(raw)) return undefined;
  const name = trimmedText(raw.name, 48);
  const mode = trimmedText(raw.mode, 64);
  const map = trimmedText(raw.map, 64);
  const address = trimmedText(raw.address, 270);
  const players = count(raw.players);
  const maxPlayers = count(raw.maxPlayers);
  if (!name || !mode || !address || !validPlayerCounts(players, maxPlayers)) return undefined;
  const banner = trimmedText(raw.banner, 512);
  const ping = raw.ping;
  return {
    name,
    owner: trimmedText(raw.owner, 48),
    motd: trimmedText(raw.motd, 240),
    description: trimmedText(raw.description, 1000),
    banner: isWebAddress(banner) ? banner : '',
    mode,
    modeLabel: trimmedText(raw.modeLabel, 80) || mode,
    map,
    mapLabel: trimmedText(raw.mapLabel, 80) || map,
    players,
    maxPlayers,
    password: raw.password === true,
    version: trimmedText(raw.version, 48),
    address,
    ping: isFiniteNumber(ping) && ping >= 0 ? Math.round(ping) : undefined,
    local: raw.local === true,
    official: source === 'internet' && raw.official === true,
    source,
  };
}

/**
 * Merges to one row per address, internet servers first. LAN data wins because it is fresher, but `official` always
 * comes from the master list.
 */
export function mergeServerLists(
  lan: readonly unknown[] = [],
  internet: readonly unknown[] = [],
): ServerListing[] {
  const rows = new Map<string, ServerListing>();
  for (const raw of internet) {
    const row = normalizeListing(raw, { source: 'internet' });
    if (row && !rows.has(row.address)) rows.set(row.address, row);
  }
  for (const raw of lan) {
    const row = normalizeListing(raw);
    if (!row) continue;
    const listed = rows.get(row.address);
    if (!listed) rows.set(row.address, row);
    else {
      const { official, source, ping } = listed;
      rows.set(row.address, {
        ...row,
        official,
        source: source === 'lan' ? 'lan' : 'both',
        ping: row.ping ?? ping,
      });
    }
  }
  return [...rows.values()];
}
