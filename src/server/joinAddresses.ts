import { hostAndPort } from '#session/servers/masterProtocol.ts';
import { machineAddresses } from '#session/servers/network.node.ts';

/** Where the server can be reached: a host of all zeros listens on every network of this machine. */
export function joinAddresses(host: string, port: number, machine = machineAddresses()): string[] {
  if (host !== '0.0.0.0' && host !== '::') return [hostAndPort(host, port)];
  // Computers on the local network use IPv4, so of IPv6 only the internet addresses matter.
  const all = machine.filter(
    ({ family, address }) => family === 'IPv4' || (host === '::' && /^[23]/.test(address)),
  );
  const outside = all.filter(({ internal }) => !internal);
  const used = outside.length > 0 ? outside : all;
  // Others can't reach the networks of virtual machines, which only their names tell from the real ones.
  const label = (name: string): string => (used.length > 1 ? ` (${name})` : '');
  return used.map(({ address, name }) => hostAndPort(address, port) + label(name));
}
