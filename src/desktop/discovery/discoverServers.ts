/*
 * Collects possible servers from the default loopback port, the records folder and a multicast
 * query, then probes them and returns the ones that answered, sorted, together with warnings. The
 * sources run one after another and feed one map through `add`; probing starts when the last has
 * finished. Unreadable records or a failed query add a warning and the scan goes on.
 */
import { randomUUID } from 'node:crypto';
import { DEFAULT_PORT, validPort } from '#session/servers/discoveryProtocol.ts';
import {
  DIRECTORY,
  type DiscoveryNetwork,
  isLoopbackHost,
  MACHINE_NETWORK,
} from '#session/servers/network.node.ts';
import type { DiscoveredServer } from '#session/servers/serverSummary.ts';
import { inParallel } from './inParallel.ts';
import { inspectServer } from './inspectServer.ts';
import { queryLan } from './queryLan.ts';
import { readServerRecords } from './serverRecords.ts';

const LOOPBACK = '127.0.0.1';
const MAX_CANDIDATES = 64;
const MAX_CONCURRENT_PROBES = 8;

export interface FoundServers<Server = DiscoveredServer> {
  readonly servers: readonly Server[];
  readonly warnings: readonly string[];
}

interface ScanOptions {
  readonly directory?: string;
  /** How long to wait for replies, in ms. */
  readonly wait?: number;
  readonly network?: DiscoveryNetwork;
}

interface Candidate {
  readonly host: string;
  readonly port: number;
}

/**
 * Scans for servers on this machine and the LAN. Records and multicast replies only supply candidates; the listed data
 * comes from each server's `/info` endpoint.
 */
export async function discoverServers({
  directory = DIRECTORY,
  wait = 650,
  network = MACHINE_NETWORK,
}: ScanOptions = {}): Promise<FoundServers> {
  const warnings: string[] = [];
  // Keyed by `host:port`, so a server named by both a record and a reply is probed once.
  const candidates = new Map<string, Candidate>();
  function add(host: unknown, port: unknown): void {
    // Once 64 candidates are held, later ones are dropped, so the order of the sources below
    // decides who gets a place.
    if (!validPort(port) || candidates.size >= MAX_CANDIDATES) return;
    if (host === LOOPBACK || network.localAddress(host)) candidates.set(`${host}:${port}`, { host, port });
  }

  add(LOOPBACK, DEFAULT_PORT);
  const { records, failed } = await readServerRecords(directory);
  for (const { host, port } of records) add(reachableHost(host), port);
  if (failed) warnings.push('Some local server records could not be read.');
  if (!(await queryLan(network, { nonce: randomUUID(), wait }, add))) {
    warnings.push('LAN discovery unavailable; local servers are still checked.');
  }

  const servers: DiscoveredServer[] = [];
  await inParallel(MAX_CONCURRENT_PROBES, candidates.values(), async ({ host, port }) => {
    const server = await inspectServer(host, port);
    if (server) servers.push(server);
  });
  return { servers: sortServers(withoutLocalDuplicates(servers, network)), warnings };
}

/** Maps a wildcard or loopback bind address to 127.0.0.1. */
const reachableHost = (host: unknown): unknown =>
  typeof host === 'string' && (host === '0.0.0.0' || host === '::' || isLoopbackHost(host)) ? LOOPBACK : host;

/** Removes duplicates: a server on this machine also responds on its LAN addresses. */
function withoutLocalDuplicates(
  servers: readonly DiscoveredServer[],
  network: DiscoveryNetwork,
): DiscoveredServer[] {
  const here = new Set(servers.filter(({ local }) => local).map(({ address }) => address.split(':')[1]));
  const own = new Set(network.interfaces().map(({ address }) => address));
  return servers.filter(({ local, address }) => {
    const [host = '', port] = address.split(':');
    return local || !own.has(host) || !here.has(port);
  });
}

/**
 * Probes finish in any order, so without the name and address as tie-breakers the list would shift
 * between scans.
 */
const sortServers = (servers: DiscoveredServer[]): DiscoveredServer[] =>
  servers.sort(
    (a, b) =>
      Number(b.local) - Number(a.local) || a.name.localeCompare(b.name) || a.address.localeCompare(b.address),
  );
