// What a game server says about itself. Its texts come from strangers, so whoever shows them takes the summary
// that is checked and cut here, never the server's own record.
import { isRecord } from '#core/plainData.ts';

/** A server's public description: in its welcome message and on its `/info` page. It never holds a password. */
export interface ServerInfo {
  readonly name: string;
  readonly motd: string;
  readonly owner: string;
  /** An http(s) image address, or empty. */
  readonly banner: string;
  readonly description: string;
  /** Always false: the master list alone marks servers as official. */
  readonly official: false;
  readonly players: number;
  readonly maxPlayers: number;
  /** A join password is set. */
  readonly password: boolean;
  readonly map: string;
  readonly mapLabel: string;
  readonly mode: string;
  readonly modeLabel: string;
  readonly version: string;
}

/** The message of the day reaches players only when they join. */
export type ServerSummary = Omit<ServerInfo, 'motd'>;

/** A server that has just answered on its `/info` page. */
export interface DiscoveredServer extends ServerSummary {
  /** Host and port as they were asked, joined by a colon. */
  readonly address: string;
  /** It runs on this computer. */
  readonly local: boolean;
  /** The round trip in whole milliseconds. */
  readonly ping: number;
}

const MOST_PLAYERS = 64;

// biome-ignore lint/suspicious/noControlCharactersInRegex: these are what must not reach a page.
const controls = /[\u0000-\u001f\u007f]/g;

/** The text without control characters, cut to a length; empty for anything else. */
export const cleanText = (value: unknown, length: number): string =>
  typeof value === 'string' ? value.replace(controls, '').slice(0, length) : '';

/** What a server may give as its banner: a picture on the web. */
export const isWebAddress = (value: unknown): value is string =>
  typeof value === 'string' && /^https?:\/\/\S*$/i.test(value);

const wholeWithin = (value: unknown, lowest: number, highest: number): boolean =>
  Number.isInteger(value) && Number(value) >= lowest && Number(value) <= highest;

export const validPlayerCounts = (players: unknown, maxPlayers: unknown): boolean =>
  wholeWithin(players, 0, MOST_PLAYERS) && wholeWithin(maxPlayers, 1, MOST_PLAYERS);

/** The checked and cut summary of what a server says, or nothing when it can't describe a server. */
export function publicServer(info: unknown): ServerSummary | undefined {
  if (!isRecord(info)) return undefined;
  const { name, mode, map, players, maxPlayers } = info;
  if (typeof name !== 'string' || typeof mode !== 'string' || typeof map !== 'string') return undefined;
  if (!validPlayerCounts(players, maxPlayers)) return undefined;
  return {
    name: cleanText(name, 48),
    mode: cleanText(mode, 64),
    modeLabel: cleanText(info.modeLabel || mode, 80),
    map: cleanText(map, 64),
    mapLabel: cleanText(info.mapLabel || map, 80),
    players: Number(players),
    maxPlayers: Number(maxPlayers),
    password: info.password === true,
    version: cleanText(info.version, 48),
    owner: cleanText(info.owner, 48),
    description: cleanText(info.description, 1000),
    banner: isWebAddress(info.banner) ? cleanText(info.banner, 512) : '',
    official: false,
  };
}
