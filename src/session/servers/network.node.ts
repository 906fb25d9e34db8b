// The network environment of discovery. Injected, so that tests can simulate a VPN, public addresses or no network.
import { networkInterfaces, tmpdir } from 'node:os';
import { join } from 'node:path';
import { localAddress, PORT } from './discoveryProtocol.ts';

export interface DiscoveryNetwork {
  /** Which peer addresses are accepted. */
  readonly localAddress: (address: unknown) => address is string;
  /** This machine's IPv4 addresses; `internal` marks loopback. */
  readonly interfaces: () => readonly { readonly address: string; readonly internal: boolean }[];
  /** The UDP port that servers listen on for queries. */
  readonly queryPort: number;
}

interface MachineAddress {
  readonly address: string;
  readonly family: string;
  /** Loopback. */
  readonly internal: boolean;
  /** The interface's. */
  readonly name: string;
}

export const machineAddresses = (): MachineAddress[] =>
  Object.entries(networkInterfaces()).flatMap(([name, addresses = []]) =>
    addresses.map((address) => ({ ...address, name })),
  );

export const MACHINE_NETWORK = {
  localAddress,
  interfaces: () => machineAddresses().filter(({ family }) => family === 'IPv4'),
  queryPort: PORT,
} satisfies DiscoveryNetwork;

/** Directory of the heartbeat records of servers on this machine. */
export const DIRECTORY = join(tmpdir(), 'quorvane-servers');

export const isLoopbackHost = (host: string): boolean =>
  host === 'localhost' || host === '::1' || host.startsWith('127.');
