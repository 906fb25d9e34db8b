// The network as discovery sees it. It is handed in, so that discovery can be tried on any network: behind a
// private tunnel, on public addresses, or on none.
import { networkInterfaces, tmpdir } from 'node:os';
import { join } from 'node:path';
import { localAddress, PORT } from './discoveryProtocol.ts';

export interface DiscoveryNetwork {
  /** Whom discovery talks to. */
  readonly localAddress: (address: unknown) => address is string;
  /** The computer's own IPv4 addresses; the internal ones are those of the loopback. */
  readonly interfaces: () => readonly { readonly address: string; readonly internal: boolean }[];
  /** The UDP port that servers listen on for queries. */
  readonly queryPort: number;
}

export const MACHINE_NETWORK: DiscoveryNetwork = {
  localAddress,
  interfaces: () =>
    Object.values(networkInterfaces())
      .flatMap((addresses) => addresses ?? [])
      .filter(({ family }) => family === 'IPv4'),
  queryPort: PORT,
};

/** Where the running servers of this computer keep their records. */
export const DIRECTORY = join(tmpdir(), 'quorvane-servers');

export const isLoopbackHost = (host: string): boolean =>
  host === 'localhost' || host === '::1' || host.startsWith('127.');
