// The server's one port: WebSocket upgrades, and the `/info` page.
import { once } from 'node:events';
import { createServer as createHttpServer } from 'node:http';
import { createServer, type Socket } from 'node:net';
import { type WebSocket, WebSocketServer } from 'ws';
import { awaitRequest } from '#session/protocol/awaitRequest.node.ts';
import { LIMITS } from '#session/protocol/protocol.ts';
import { openPort } from '#session/servers/openPort.node.ts';
import { speedUpCompression } from './compression.ts';
import { addressOf, ConnectionLimits } from './connectionLimits.ts';
import { VOICE_PATH } from './voiceRelay.ts';

/** Per address, beside its WebSockets: for `/info`, and for refusals that are still being delivered. */
const SPARE_TCP_CONNECTIONS = 16;

interface ListenerOptions {
  readonly host: string;
  /** 0 picks a free port. */
  readonly port: number;
  /** Game and voice sockets each. */
  readonly maxSocketsPerAddress: number;
  readonly compression: boolean;
  /** The addresses of the players. */
  readonly playing: () => ReadonlySet<string>;
  readonly info: () => object;
  readonly onSocket: (socket: WebSocket, address: string, path: string) => void;
}

export interface Listener {
  /** The IP address on which it listens. */
  readonly host: string;
  readonly port: number;
  /** Stops accepting, and resolves once the open sockets have closed. */
  close(): Promise<void>;
}

const pathOf = ({ url = '/' }: { readonly url?: string }): string => url.split('?', 1)[0] ?? '/';

export async function listen(options: ListenerOptions): Promise<Listener> {
  const { host, port, maxSocketsPerAddress, compression, playing, info, onSocket } = options;
  // Gets its connections from `server`.
  const http = createHttpServer((request, response) => {
    if (request.method !== 'GET' || pathOf(request) !== '/info') response.writeHead(404).end();
    else {
      const headers = { 'content-type': 'application/json; charset=utf-8', 'cache-control': 'no-store' };
      response.writeHead(200, headers).end(JSON.stringify(info()));
    }
  });
  http.maxRequestsPerSocket = 1;
  const socketOptions = {
    noServer: true,
    maxPayload: LIMITS.clientMessage,
    // Empty fragments count neither as messages nor as bytes.
    maxFragments: 64,
    clientTracking: false,
    // The rate limit of messages cuts off floods of pings, and says why.
    maxPendingAutoPongs: 0,
    perMessageDeflate: compression,
  };
  const sockets = new WebSocketServer(socketOptions);
  http.on('upgrade', (request, stream, head) => {
    // Speech hardly gets smaller.
    if (pathOf(request) === VOICE_PATH) delete request.headers['sec-websocket-extensions'];
    sockets.handleUpgrade(request, stream, head, (socket) => {
      speedUpCompression(socket, stream);
      onSocket(socket, addressOf(request.socket), pathOf(request));
    });
  });

  const limits = new ConnectionLimits({
    perAddress: 2 * maxSocketsPerAddress + SPARE_TCP_CONNECTIONS,
    playing,
  });
  const waiting = new Set<Socket>();
  const server = createServer((socket) => {
    if (!limits.accept(socket)) return;
    waiting.add(socket);
    socket.once('close', () => waiting.delete(socket));
    awaitRequest(socket, () => {
      waiting.delete(socket);
      http.emit('connection', socket);
    });
  });
  const address = await openPort(server, host, port);
  return {
    host: address.address,
    port: address.port,
    async close() {
      const closed = once(server.close(), 'close');
      for (const socket of waiting) socket.destroy();
      await closed;
    },
  };
}
