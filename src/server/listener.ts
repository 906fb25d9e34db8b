// The server's one port: WebSocket upgrades, and the `/info` page.
import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import { LIMITS } from '#session/protocol/protocol.ts';

/** For requests that never finish their headers. */
const HTTP_TIMEOUT_MS = LIMITS.helloTimeoutMs;
const MAX_TCP_CONNECTIONS = 1024;
/** Per address, beside its WebSockets: for `/info`, and for refusals that are still being delivered. */
const SPARE_TCP_CONNECTIONS = 16;

interface ListenerOptions {
  readonly host: string;
  /** 0 picks a free port. */
  readonly port: number;
  /** Game and voice sockets each. */
  readonly maxSocketsPerAddress: number;
  readonly info: () => object;
  readonly onSocket: (socket: WebSocket, stream: Duplex, address: string, path: string) => void;
}

export interface Listener {
  readonly port: number;
  /** Stops accepting, and resolves once the open sockets have closed. */
  close(): Promise<void>;
}

const pathOf = ({ url = '/' }: { readonly url?: string }): string => url.split('?', 1)[0] ?? '/';

/** Otherwise one address could fill the server with connections that never send a request. */
function limitPerAddress(http: Server, max: number): void {
  const counts = new Map<string | undefined, number>();
  http.on('connection', (socket) => {
    const address = socket.remoteAddress;
    const add = (change: number): number => {
      const count = (counts.get(address) ?? 0) + change;
      if (count > 0) counts.set(address, count);
      else counts.delete(address);
      return count;
    };
    socket.once('close', () => add(-1));
    if (add(1) > max) socket.destroy();
  });
}

export async function listen(options: ListenerOptions): Promise<Listener> {
  const { host, port, maxSocketsPerAddress, info, onSocket } = options;
  const timeouts = {
    headersTimeout: HTTP_TIMEOUT_MS,
    requestTimeout: HTTP_TIMEOUT_MS,
    connectionsCheckingInterval: 1000,
  };
  const http = createServer(timeouts, (request, response) => {
    if (request.method !== 'GET' || pathOf(request) !== '/info') response.writeHead(404).end();
    else {
      const headers = { 'content-type': 'application/json; charset=utf-8', 'cache-control': 'no-store' };
      response.writeHead(200, headers).end(JSON.stringify(info()));
    }
  });
  http.maxConnections = MAX_TCP_CONNECTIONS;
  limitPerAddress(http, 2 * maxSocketsPerAddress + SPARE_TCP_CONNECTIONS);
  const socketOptions = {
    noServer: true,
    maxPayload: LIMITS.clientMessage,
    clientTracking: false,
    // The rate limit of messages cuts off floods of pings, and says why.
    maxPendingAutoPongs: 0,
  };
  const sockets = new WebSocketServer(socketOptions);
  http.on('upgrade', (request, stream, head) => {
    const address = (request.socket.remoteAddress ?? '').replace(/^::ffff:/, '');
    sockets.handleUpgrade(request, stream, head, (socket) =>
      onSocket(socket, stream, address, pathOf(request)),
    );
  });
  await once(http.listen(port, host), 'listening');
  return {
    port: (http.address() as AddressInfo).port,
    async close() {
      const closed = once(http.close(), 'close');
      http.closeAllConnections();
      await closed;
    },
  };
}
