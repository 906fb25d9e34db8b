import { isRecord } from '#core/plainData.ts';
import { validMasterUrl } from '#session/servers/serverList.ts';
import { withSystemCertificates } from '#session/servers/systemCertificates.node.ts';
import type { FoundServers } from '../discovery/discoverServers.ts';
import { inParallel } from '../discovery/inParallel.ts';
import { inspectServer } from '../discovery/inspectServer.ts';
import { fetchMasterList } from './fetchMasterList.ts';

const MAX_CONCURRENT_PROBES = 16;
const PROBE_TIMEOUT_MS = 1500;
/** Hundreds of servers that don't answer would keep all others waiting. After this time, the rest is listed unprobed. */
const PROBING_MS = 5000;

/** A master list entry, overlaid with the server's own `/info` response. */
interface ListedServer {
  readonly address: string;
  readonly local: false;
  readonly official: boolean;
  /** Undefined if the server did not respond. */
  readonly ping: number | undefined;
  readonly [field: string]: unknown;
}

/** Lists and pings the servers of the master list at `url`. Errors are returned as warnings. */
export async function internetServers(
  url: string,
  { timeout = 3000 }: { timeout?: number } = {},
): Promise<FoundServers<ListedServer>> {
  if (!validMasterUrl(url)) return { servers: [], warnings: ['Internet server list URL must be https.'] };

  const deadline = new AbortController();
  const timer = setTimeout(() => deadline.abort(), timeout);
  let entries: unknown[];
  try {
    entries = await withSystemCertificates(() => fetchMasterList(url, deadline.signal));
  } catch (failure) {
    const reason = deadline.signal.aborted ? 'timed out' : reasonOf(failure);
    return { servers: [], warnings: [`Internet server list unavailable (${reason}).`] };
  } finally {
    clearTimeout(timer);
  }

  const servers: ListedServer[] = [];
  const probingEnd = performance.now() + PROBING_MS;
  await inParallel(MAX_CONCURRENT_PROBES, entries, async (entry) => {
    const server = await listedServer(entry, performance.now() < probingEnd);
    if (server) servers.push(server);
  });
  return { servers, warnings: [] };
}

/** `host:port`, with IPv6 hosts in square brackets. */
const addressPattern = /^(?:\[([\da-f:.]+)\]|([^\s:/?#@[\]\\]+)):(\d{1,5})$/i;

async function listedServer(entry: unknown, isProbed: boolean): Promise<ListedServer | undefined> {
  if (!isRecord(entry) || typeof entry.address !== 'string') return undefined;
  const parts = addressPattern.exec(entry.address);
  const port = Number(parts?.[3]);
  if (!parts || port > 65535) return undefined;
  const host = parts[1] ?? parts[2] ?? '';
  const server = isProbed ? await inspectServer(host, port, { timeout: PROBE_TIMEOUT_MS }) : undefined;
  return {
    // The browser can't read an answer that is nested deeply, and the page would wait for it forever.
    ...Object.fromEntries(Object.entries(entry).filter(([, value]) => !(value instanceof Object))),
    ...server,
    address: entry.address,
    local: false,
    // Only the master list can mark a server as official.
    official: entry.official === true,
    ping: server?.ping,
  };
}

/** `fetch` errors only say "fetch failed"; the reason is in `cause`. */
function reasonOf(failure: unknown): string {
  const { cause } = failure as Error;
  return cause instanceof Error && cause.message ? cause.message : (failure as Error).message;
}
