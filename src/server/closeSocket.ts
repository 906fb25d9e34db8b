import type { WebSocket } from 'ws';

/** How long a peer gets to complete the closing handshake. */
const CLOSE_GRACE_MS = 2000;
/** A close frame has no room for more. */
const MAX_REASON_BYTES = 123;

/** Closes a socket, and cuts it if the peer doesn't confirm. */
export function closeSocket(socket: WebSocket, code: number, reason: string): void {
  const { read } = new TextEncoder().encodeInto(reason, new Uint8Array(MAX_REASON_BYTES));
  socket.close(code, reason.slice(0, read));
  setTimeout(() => socket.terminate(), CLOSE_GRACE_MS).unref();
}
