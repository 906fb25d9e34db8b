import { createSocket } from 'node:dgram';
import { GROUP, parse, REPLY_FOR } from '#session/servers/discoveryProtocol.ts';
import type { DiscoveryNetwork } from '#session/servers/network.node.ts';
import { publicServer } from '#session/servers/serverSummary.ts';

const replyTypes = new Set<unknown>(REPLY_FOR.values());

/**
 * Asks the local network for its servers and listens for a while. Reports who answered as a server; fulfils with
 * whether the network could be asked at all.
 */
export function askNetwork(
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
        // Servers on this computer hear the query too.
        socket.setMulticastLoopback(true);
        void sendQueries();
      } catch {
        finish(false);
      }
    });

    const queries = [...REPLY_FOR.keys()].map((type) => JSON.stringify({ type, nonce }));
    async function sendQueries(): Promise<void> {
      const outside = network.interfaces().filter(({ internal }) => !internal);
      // On every interface, so that a tunnel or a default route can't hide the local network.
      for (const { address } of outside) {
        try {
          socket.setMulticastInterface(address);
        } catch {
          continue;
        }
        for (const query of queries) await send(query);
      }
      if (outside.length === 0) for (const query of queries) await send(query);
    }
    /** Settles once the datagram has left, since the interface is a setting of the socket. */
    const send = (query: string): Promise<void> =>
      new Promise((sent) => {
        if (finished) return sent();
        socket.send(query, network.queryPort, GROUP, () => sent());
      });
  });
}
