import type { IncomingMessage } from 'node:http';
import { isIPv4, isIPv6 } from 'node:net';
import { isLoopbackHost } from '#session/servers/network.node.ts';

/** Returns an IP address in its shortest form, also if it is IPv4 written as IPv6; undefined for any other text. */
export function ipAddress(text: string): string | undefined {
  const address = text.replace(/^::ffff:(?=\d+\.)/i, '');
  if (isIPv4(address)) return address;
  // An address with a zone, such as "fe80::1%eth0", means nothing on other computers.
  if (!isIPv6(address) || address.includes('%')) return undefined;
  return new URL(`http://[${address}]`).hostname.slice(1, -1);
}

/**
 * The addresses that one customer of a provider has: of IPv6 up to a /48, of which the first three groups are the same.
 */
export function networkOf(address: string): string {
  if (!address.includes(':')) return address;
  const [groups = ''] = address.split('::');
  return `${[...groups.split(':'), '0', '0'].slice(0, 3).join(':')}::/48`;
}

/**
 * Where a request comes from. A proxy on this machine adds that to the end of `X-Forwarded-For`; what stands before it, or
 * comes from elsewhere, may be invented.
 */
export function senderOf({ socket, headers }: IncomingMessage): string | undefined {
  const peer = ipAddress(socket.remoteAddress ?? '');
  const forwarded = headers['x-forwarded-for'];
  if (peer === undefined || !isLoopbackHost(peer) || forwarded === undefined) return peer;
  return ipAddress(String(forwarded).split(',').at(-1)?.trim() ?? '');
}
