// The LAN discovery protocol, shared by clients and servers: datagram types and accepted addresses.
import { fieldsOf } from '#core/plainData.ts';
import type { ServerSummary } from './serverSummary.ts';

/** Default game server port. */
export const DEFAULT_PORT = 27500;

/** The IPv4 multicast group and the UDP port for discovery queries. */
export const GROUP = '239.255.71.71';
export const PORT = 27501;

/**
 * Query type → reply type. Clients send both queries and servers reply in kind, so that legacy and current builds can
 * discover each other.
 */
export const REPLY_FOR: ReadonlyMap<string, string> = new Map([
  ['zembrick.discover.v1', 'zembrick.server.v1'],
  ['quorvane.discover.v1', 'quorvane.server.v1'],
]);

/** The datagram that a client multicasts. */
export interface DiscoveryQuery {
  readonly type: string;
  /** Random for each scan. */
  readonly nonce: string;
}

/** A server's answer, with the query's nonce. */
export interface DiscoveryReply extends DiscoveryQuery {
  readonly port: number;
  readonly info: ServerSummary;
}

/** Size limit of a datagram or an `/info` response. */
export const MAX_MESSAGE_BYTES = 8192;

/** A scan's nonce and a record's name are random UUIDs. */
export const validNonce = (value: unknown): value is string =>
  typeof value === 'string' && /^[0-9a-f-]{36}$/.test(value);

export const validPort = (value: unknown): value is number =>
  Number.isInteger(value) && Number(value) >= 1 && Number(value) <= 65535;

/**
 * Parses a datagram or `/info` response without validating its fields. Oversized or invalid JSON gives an empty object.
 */
export function parse(bytes: Uint8Array): Readonly<Record<string, unknown>> {
  if (bytes.byteLength > MAX_MESSAGE_BYTES) return {};
  try {
    const value: unknown = JSON.parse(new TextDecoder().decode(bytes));
    return fieldsOf(value);
  } catch {
    return {};
  }
}

const byte = '(?:25[0-5]|2[0-4]\\d|1\\d\\d|[1-9]?\\d)';
const localPattern = new RegExp(
  `^(?:(?:127|10)\\.${byte}|192\\.168|169\\.254|172\\.(?:1[6-9]|2\\d|3[01]))\\.${byte}\\.${byte}$`,
);

/** Whether this is a loopback, private or link-local IPv4 address. */
export const localAddress = (address: unknown): address is string =>
  typeof address === 'string' && localPattern.test(address);
