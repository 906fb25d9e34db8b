// A server's self-description. It is untrusted, so the UI must show the sanitised summary from `publicServer`, never
// the raw record.
import { isRecord } from '#core/plainData.ts';
import { visibleText } from '#core/visibleText.ts';
import { truncateText } from '../chat/message/plainText.ts';

/** A server's public description, sent in its welcome message and by `/info`. Never contains a password. */
export interface ServerInfo {
  readonly name: string;
  readonly motd: string;
  readonly owner: string;
  /** An http(s) image URL, or empty. */
  readonly banner: string;
  readonly description: string;
  /** Always false: only the master list marks servers as official. */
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

/** Players only get the message of the day on joining. */
export type ServerSummary = Omit<ServerInfo, 'motd'>;

/** A server that has just responded to `/info`. */
export interface DiscoveredServer extends ServerSummary {
  /** The `host:port` that was queried. */
  readonly address: string;
  /** Runs on this machine. */
  readonly local: boolean;
  /** Round-trip time in whole milliseconds. */
  readonly ping: number;
}

const MAX_PLAYERS = 64;

/** Makes one line of visible characters, and truncates it. Non-strings become empty. */
export const cleanText = (value: unknown, length: number): string =>
  typeof value === 'string' ? truncateText(visibleText(value.replace(/[\t\r\n]+\s*/g, ' ')), length) : '';

/** As `cleanText`, without surrounding white space. */
export const trimmedText = (value: unknown, length: number): string =>
  cleanText(cleanText(value, Infinity).trim(), length).trimEnd();

/** Whether this is an http(s) URL, as required for banners. */
export const isWebAddress = (value: unknown): value is string =>
  typeof value === 'string' && /^https?:\/\/\S*$/i.test(value);

const isIntegerInRange = (value: unknown, lowest: number, highest: number): boolean =>
  Number.isInteger(value) && Number(value) >= lowest && Number(value) <= highest;

export const validPlayerCounts = (players: unknown, maxPlayers: unknown): boolean =>
  isIntegerInRange(players, 0, MAX_PLAYERS) && isIntegerInRange(maxPlayers, 1, MAX_PLAYERS);

/** Validates and sanitises a server's self-description. Returns undefined if it is invalid. */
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
