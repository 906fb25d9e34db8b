// How game windows and servers on one local network find each other: the datagrams both sides read, and the
// addresses both sides accept.
import { isRecord } from '#core/plainData.ts';

/** The port a game server listens on when its address names none. */
export const DEFAULT_PORT = 27500;

/** The IPv4 multicast group of discovery, and the UDP port that servers listen on for its queries. */
export const GROUP = '239.255.71.71';
export const PORT = 27501;

/**
 * The reply to each query. Clients ask in both families and servers answer in the one they were asked in, so that
 * builds under the former product name and current ones find each other.
 */
export const REPLY_FOR: ReadonlyMap<string, string> = new Map([
  ['zembrick.discover.v1', 'zembrick.server.v1'],
  ['quorvane.discover.v1', 'quorvane.server.v1'],
]);

/** Bytes of a datagram or of a server's answer. */
export const LARGEST_MESSAGE = 8192;

/** A scan's nonce and a record's name are random UUIDs. */
export const validNonce = (value: unknown): value is string =>
  typeof value === 'string' && /^[0-9a-f-]{36}$/.test(value);

export const validPort = (value: unknown): value is number =>
  Number.isInteger(value) && Number(value) >= 1 && Number(value) <= 65535;

/** The fields of a datagram or a server's answer, none of them checked yet; too large or no JSON gives none. */
export function parse(bytes: Uint8Array): Readonly<Record<string, unknown>> {
  if (bytes.byteLength > LARGEST_MESSAGE) return {};
  try {
    const value: unknown = JSON.parse(new TextDecoder().decode(bytes));
    return isRecord(value) ? value : {};
  } catch {
    return {};
  }
}

const byte = '(?:25[0-5]|2[0-4]\\d|1\\d\\d|[1-9]?\\d)';
const localPattern = new RegExp(
  `^(?:(?:127|10)\\.${byte}|192\\.168|169\\.254|172\\.(?:1[6-9]|2\\d|3[01]))\\.${byte}\\.${byte}$`,
);

/** An IPv4 address of this computer, a private network or a link without a router. */
export const localAddress = (address: unknown): address is string =>
  typeof address === 'string' && localPattern.test(address);
