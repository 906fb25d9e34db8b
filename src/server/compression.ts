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
  /** What has been agreed on, beside the usual. */
  readonly params: object;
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
  // Browsers ask for nothing unusual.
  if (!extension || Object.keys(extension.params).length > 0) return;

  const deflate = createDeflateRaw({ flush: constants.Z_SYNC_FLUSH });
  let compressed: Buffer[] = [];
  deflate.on('data', (chunk) => compressed.push(chunk));
  socket.on('close', () => deflate.close());
  extension.compress = (data, _isLast, callback) => {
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
      if (isLast) text = inflater.inflate(Buffer.concat(fragments));
    } catch (failure) {
      socket.close(TOO_LARGE);
      callback(failure as Error);
      return;
    }
    if (isLast) fragments = [];
    callback(null, text);
  };
}
