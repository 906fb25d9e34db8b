// Filters, groups and sorts the rows of the server browser.
import type { ServerListing } from '#session/servers/serverList.ts';

/**
 * The address identifies a row: selection and list keys both rely on it.
 */
export interface ServerRow extends ServerListing {
  /** A demonstration row, which can't be joined. */
  readonly sample?: boolean;
}

/**
 * `satisfies` checks the entries but keeps the literal keys, from which `Filter` is derived; a new
 * entry extends that type by itself.
 */
export const FILTERS = {
  all: { label: 'All', accepts: () => true },
  official: { label: 'Official', accepts: ({ official }) => official },
  community: { label: 'Community', accepts: ({ official }) => !official },
} satisfies Record<string, { label: string; accepts(row: ServerRow): boolean }>;
export type Filter = keyof typeof FILTERS;

/**
 * Stands in for a missing ping when sorting, so that unanswered servers come last in ascending
 * order and first in descending order.
 */
const NO_PING_MS = 1e9;

/**
 * Names and owners are compared in lower case, so "B" sorts between "a" and "c" instead of before
 * both.
 */
export const COLUMNS = {
  name: { label: 'Server name', sortValue: ({ name }) => name.toLowerCase() },
  owner: { label: 'Ran by', sortValue: ({ owner }) => owner.toLowerCase() },
  players: { label: 'Players', sortValue: ({ players }) => players },
  ping: { label: 'Ping', sortValue: ({ ping }) => ping ?? NO_PING_MS },
} satisfies Record<string, { label: string; sortValue(row: ServerRow): string | number }>;
export type SortKey = keyof typeof COLUMNS;

export interface Sort {
  readonly key: SortKey;
  /** 1 is ascending. */
  readonly dir: 1 | -1;
}

export interface ModeGroup {
  readonly mode: string;
  readonly label: string;
  readonly servers: readonly ServerRow[];
  readonly players: number;
}

/** The label of an installed mode. */
export type ModeLabel = (mode: string) => string | undefined;

/**
 * A server that reports more players than places counts as full too.
 */
export const isFull = ({ players, maxPlayers }: ServerRow): boolean => players >= maxPlayers;

export const countText = (count: number, noun: string): string => `${count} ${noun}${count === 1 ? '' : 's'}`;

export const pingText = ({ ping }: ServerRow): string => (ping === undefined ? '—' : `${ping} ms`);

/**
 * Accepts rows and mode groups alike, and gives 0 for an empty list.
 */
export const totalPlayers = (rows: readonly { readonly players: number }[]): number =>
  rows.reduce((sum, { players }) => sum + players, 0);

export function modeGroup(rows: readonly ServerRow[], mode: string, modeLabel: ModeLabel): ModeGroup {
  const servers = rows.filter((row) => row.mode === mode);
  // The installed mode's label wins, then that of the first matching row, then the id, so that a
  // tile has a text even for an unknown mode.
  const label = modeLabel(mode) || servers[0]?.modeLabel || mode;
  return { mode, label, servers, players: totalPlayers(servers) };
}

/** The busiest mode comes first. */
export const groupByMode = (rows: readonly ServerRow[], modeLabel: ModeLabel): ModeGroup[] =>
  Array.from(new Set(rows.map(({ mode }) => mode)), (mode) => modeGroup(rows, mode, modeLabel)).sort(
    (a, b) => b.players - a.players || a.label.localeCompare(b.label),
  );

/** A public server on this network has two rows, and many routers don't let it be reached by the internet address. */
const distance = ({ source }: ServerRow): number => (source === 'internet' ? 1 : 0);

export function sortServers(rows: readonly ServerRow[], { key, dir }: Sort): ServerRow[] {
  const { sortValue } = COLUMNS[key];
  // Sorts a copy, because `sort` works in place and the input is read-only.
  return [...rows].sort((a, b) => {
    const [first, second] = [sortValue(a), sortValue(b)];
    // Ties ignore `dir`: with one player each, "a" precedes "c" in both directions. If the names
    // match too, the row found on the LAN precedes the internet one.
    if (first === second) return a.name.localeCompare(b.name) || distance(a) - distance(b);
    return first < second ? -dir : dir;
  });
}
