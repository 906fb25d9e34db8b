import type { Socket } from 'node:net';
import { LIMITS } from './protocol.ts';

const MAX_HEADER_BYTES = 16 * 1024;
const HEADERS_END = '\r\n\r\n';

/**
 * Waits for one request's headers. A client that sends anything after them is cut off: the HTTP parser would handle
 * thousands of pipelined requests at once, even if the first one closed the connection.
 */
export function awaitRequest(socket: Socket, onRequest: () => void): void {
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
