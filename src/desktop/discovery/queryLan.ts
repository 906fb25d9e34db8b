import { createSocket } from 'node:dgram';
import { type DiscoveryQuery, GROUP, parse, REPLY_FOR } from '#session/servers/discoveryProtocol.ts';
import type { DiscoveryNetwork } from '#session/servers/network.node.ts';
import { publicServer } from '#session/servers/serverSummary.ts';

const replyTypes = new Set<unknown>(REPLY_FOR.values());

/**
 * Multicasts a discovery query on the LAN and calls `onServer` for each valid reply within `wait` ms. Resolves to
 * whether the query could be sent.
 */
export function queryLan(
  network: DiscoveryNetwork,
  { nonce, wait }: { nonce: string; wait: number },
  onServer: (host: string, port: unknown) => void,
): Promise<boolean> {
  return new Promise((done) => {
    const socket = createSocket('udp4');
    let finished = false;
    const timer = setTimeout(() => finish(true), wait);
    function finish(asked: boolean): void {
      if (finished) return;
      finished = true;
      clearTimeout(timer);
      socket.close();
      done(asked);
    }

    socket.on('error', () => finish(false));
    socket.on('message', (datagram, sender) => {
      const reply = parse(datagram);
      if (!replyTypes.has(reply.type) || reply.nonce !== nonce || !publicServer(reply.info)) return;
      onServer(sender.address, reply.port);
    });
    socket.bind(() => {
      if (finished) return;
      try {
        socket.setMulticastTTL(1);
        // So that servers on this machine receive the query too.
        socket.setMulticastLoopback(true);
        void sendQueries();
      } catch {
        finish(false);
      }
    });

    const queries = [...REPLY_FOR.keys()].map((type) =>
      JSON.stringify({ type, nonce } satisfies DiscoveryQuery),
    );
    async function sendQueries(): Promise<void> {
      const external = network.interfaces().filter(({ internal }) => !internal);
      // Send on every interface, so that a VPN or the default route can't hide the LAN.
      for (const { address } of external) {
        try {
          socket.setMulticastInterface(address);
        } catch {
          continue;
        }
        for (const query of queries) await send(query);
      }
      if (external.length === 0) for (const query of queries) await send(query);
    }
    /** Resolves once the datagram is sent: the multicast interface is socket state and must not change earlier. */
    const send = (query: string): Promise<void> =>
      new Promise((sent) => {
        if (finished) return sent();
        socket.send(query, network.queryPort, GROUP, () => sent());
      });
  });
}
