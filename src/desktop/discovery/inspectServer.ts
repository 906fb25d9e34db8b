/*
 * Turns a host and port into a list entry: the `/info` fields are reduced by `publicServer`, then
 * joined with the address and a ping that covers the whole fetch.
 */
import { validPort } from '#session/servers/discoveryProtocol.ts';
import { fetchFields } from '#session/servers/fetchFields.node.ts';
import { type DiscoveredServer, publicServer } from '#session/servers/serverSummary.ts';

/** Fetches a server's `/info`. Resolves to undefined on any error or timeout. */
export async function inspectServer(
  host: string,
  port: number,
  { timeout = 600 }: { timeout?: number } = {},
): Promise<DiscoveredServer | undefined> {
  if (!validPort(port)) return undefined;
  const start = performance.now();
  try {
    const summary = publicServer(await fetchFields({ host, port, path: '/info' }, timeout));
    const ping = Math.round(performance.now() - start);
    return summary && { ...summary, address: `${host}:${port}`, local: host === '127.0.0.1', ping };
  } catch {
    return undefined;
  }
}
