import { randomUUID } from 'node:crypto';
import { DEFAULT_PORT, validPort } from '#session/servers/discoveryProtocol.ts';
import {
  DIRECTORY,
  type DiscoveryNetwork,
  isLoopbackHost,
  MACHINE_NETWORK,
} from '#session/servers/network.node.ts';
import type { DiscoveredServer } from '#session/servers/serverSummary.ts';
import { askNetwork } from './askNetwork.ts';
import { inParallel } from './inParallel.ts';
import { inspectServer } from './inspectServer.ts';
import { readServerRecords } from './serverRecords.ts';

const THIS_COMPUTER = '127.0.0.1';
const MOST_CANDIDATES = 64;
const PROBES_AT_ONCE = 8;

export interface FoundServers<Server = DiscoveredServer> {
  readonly servers: readonly Server[];
  readonly warnings: readonly string[];
}

export interface ScanOptions {
  readonly directory?: string;
  /** Milliseconds to listen for replies. */
  readonly wait?: number;
  readonly network?: DiscoveryNetwork;
}

interface Candidate {
  readonly host: string;
  readonly port: number;
}

/**
 * One scan for servers on this computer and the local network. Records and replies only name candidates: a row is
 * what a server itself says on its `/info` page.
 */
export async function discoverServers({
  directory = DIRECTORY,
  wait = 650,
  network = MACHINE_NETWORK,
}: ScanOptions = {}): Promise<FoundServers> {
  const warnings: string[] = [];
  const candidates = new Map<string, Candidate>();
  function add(host: unknown, port: unknown): void {
    if (!validPort(port) || candidates.size >= MOST_CANDIDATES) return;
    if (host === THIS_COMPUTER || network.localAddress(host))
      candidates.set(`${host}:${port}`, { host, port });
  }

  add(THIS_COMPUTER, DEFAULT_PORT);
  const { records, failed } = await readServerRecords(directory);
  for (const { host, port } of records) add(reachableHost(host), port);
  if (failed) warnings.push('Some local server records could not be read.');
  if (!(await askNetwork(network, { nonce: randomUUID(), wait }, add))) {
    warnings.push('LAN discovery unavailable; local servers are still checked.');
  }

  const servers: DiscoveredServer[] = [];
  await inParallel(PROBES_AT_ONCE, candidates.values(), async ({ host, port }) => {
    const server = await inspectServer(host, port);
    if (server) servers.push(server);
  });
  return { servers: sortServers(withoutEchoes(servers, network)), warnings };
}

/** Where this computer reaches a server that listens on `host`. */
const reachableHost = (host: unknown): unknown =>
  typeof host === 'string' && (host === '0.0.0.0' || host === '::' || isLoopbackHost(host))
    ? THIS_COMPUTER
    : host;

/** A server on this computer answers on its network addresses as well: those rows go. */
function withoutEchoes(servers: readonly DiscoveredServer[], network: DiscoveryNetwork): DiscoveredServer[] {
  const here = new Set(servers.filter(({ local }) => local).map(({ address }) => address.split(':')[1]));
  const own = new Set(network.interfaces().map(({ address }) => address));
  return servers.filter(({ local, address }) => {
    const [host = '', port] = address.split(':');
    return local || !own.has(host) || !here.has(port);
  });
}

const sortServers = (servers: DiscoveredServer[]): DiscoveredServer[] =>
  servers.sort(
    (a, b) =>
      Number(b.local) - Number(a.local) || a.name.localeCompare(b.name) || a.address.localeCompare(b.address),
  );
