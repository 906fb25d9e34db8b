import type { Duplex } from 'node:stream';
import { constants, createDeflateRaw } from 'node:zlib';
import type { WebSocket } from 'ws';
import { Inflater, TAIL } from './inflater.ts';

/** The close code for messages that are too large. */
const TOO_LARGE = 1009;

type Transform = (
  data: Buffer,
  isLast: boolean,
  callback: (error: Error | null, data?: Buffer) => void,
) => void;

/** The WebSocket extension permessage-deflate as `ws` implements it, for one connection. */
interface Extension {
  /** What the client has asked for. Browsers ask for nothing. */
  readonly params: {
    readonly server_max_window_bits?: number;
    readonly server_no_context_takeover?: true;
  };
  compress: Transform;
  decompress: Transform;
}

/**
 * Speeds up the compression of a connection. `ws` passes each message to the system's threads several times, so that inputs
 * would also wait for the snapshots of a tick.
 */
export function speedUpCompression(socket: WebSocket, stream: Duplex): void {
  const { _extensions } = socket as unknown as {
    readonly _extensions: { readonly 'permessage-deflate'?: Extension };
  };
  const extension = _extensions['permessage-deflate'];
  if (!extension) return;

  const { server_max_window_bits: windowBits, server_no_context_takeover: isFromScratch } = extension.params;
  const deflate = createDeflateRaw({ flush: constants.Z_SYNC_FLUSH, windowBits });
  let compressed: Buffer[] = [];
  deflate.on('data', (chunk) => compressed.push(chunk));
  socket.on('close', () => deflate.close());
  extension.compress = (data, _isLast, callback) => {
    if (isFromScratch) deflate.reset();
    deflate.write(data, () => {
      const message = Buffer.concat(compressed).subarray(0, -TAIL.length);
      compressed = [];
      // A snapshot and the ping after it go out together.
      stream.cork();
      callback(null, message);
      stream.uncork();
    });
  };

  const inflater = new Inflater();
  let fragments: Buffer[] = [];
  extension.decompress = async (data, isLast, callback) => {
    fragments.push(data);
    // `ws` expects the answer after it has returned.
    await undefined;
    let text: Buffer = Buffer.alloc(0);
    try {
      // Otherwise a client could go on with a flood for which it has been cut off.
      if (isLast && socket.readyState === socket.OPEN) text = inflater.inflate(Buffer.concat(fragments));
    } catch (failure) {
      socket.close(TOO_LARGE);
      callback(failure as Error);
      return;
    }
    if (isLast) fragments = [];
    callback(null, text);
  };
}
