// The server's one port: WebSocket upgrades, and the `/info` page.
import { once } from 'node:events';
import { createServer as createHttpServer } from 'node:http';
import { type AddressInfo, createServer, type Socket } from 'node:net';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import { LIMITS } from '#session/protocol/protocol.ts';
import { enableCompression } from './compression.ts';
import { addressOf, ConnectionLimits } from './connectionLimits.ts';

const MAX_HEADER_BYTES = 16 * 1024;
const HEADERS_END = '\r\n\r\n';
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
  readonly onSocket: (socket: WebSocket, stream: Duplex, address: string, path: string) => void;
}

export interface Listener {
  readonly port: number;
  /** Stops accepting, and resolves once the open sockets have closed. */
  close(): Promise<void>;
}

const pathOf = ({ url = '/' }: { readonly url?: string }): string => url.split('?', 1)[0] ?? '/';

/**
 * Waits for one request's headers. A client that sends anything after them is cut off: the HTTP parser would handle
 * thousands of pipelined requests at once, even if the first one closed the connection.
 */
function awaitRequest(socket: Socket, onRequest: () => void): void {
  let text = '';
  const timer = setTimeout(() => socket.destroy(), LIMITS.helloTimeoutMs);
  socket.once('close', () => clearTimeout(timer));
  socket.on('error', () => socket.destroy());
  socket.on('data', function read(chunk) {
    const unchecked = Math.max(0, text.length - HEADERS_END.length);
    text += chunk.toString('latin1');
    const end = text.indexOf(HEADERS_END, unchecked);
    if (end < 0 && text.length <= MAX_HEADER_BYTES) return;
    clearTimeout(timer);
    socket.off('data', read);
    if (end + HEADERS_END.length !== text.length) socket.destroy();
    else {
      socket.unshift(Buffer.from(text, 'latin1'));
      onRequest();
    }
  });
}

/** Says in the operator's terms why the port could not be opened. */
function listenError(failure: NodeJS.ErrnoException, host: string, port: number): Error {
  const sentences: Readonly<Record<string, string>> = {
    EADDRINUSE: `Port ${port} is in use, perhaps by another server. Close that one, or choose another "port"`,
    EACCES: `The system doesn't let this program use port ${port}. Choose another "port"`,
    EADDRNOTAVAIL: `This computer doesn't have the address of the setting "host", ${host}`,
    ENOTFOUND: `No address belongs to the setting "host", ${host}`,
  };
  const sentence = sentences[failure.code ?? ''];
  return sentence ? new Error(sentence) : failure;
}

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
    perMessageDeflate: compression && enableCompression(),
  };
  const sockets = new WebSocketServer(socketOptions);
  http.on('upgrade', (request, stream, head) => {
    sockets.handleUpgrade(request, stream, head, (socket) =>
      onSocket(socket, stream, addressOf(request.socket), pathOf(request)),
    );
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
  try {
    await once(server.listen(port, host), 'listening');
  } catch (failure) {
    throw listenError(failure as NodeJS.ErrnoException, host, port);
  }
  return {
    port: (server.address() as AddressInfo).port,
    async close() {
      const closed = once(server.close(), 'close');
      for (const socket of waiting) socket.destroy();
      await closed;
    },
  };
}
