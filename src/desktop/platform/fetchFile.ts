import { constants } from 'node:fs';
import { open } from 'node:fs/promises';
import { Readable } from 'node:stream';
import type { FetchFile } from './platform.ts';

/** Larger files are streamed; for smaller ones a single read is faster. */
const STREAM_THRESHOLD_BYTES = 1024 * 1024;
/** Non-blocking, so that a FIFO among the files is rejected instead of stalling all file I/O. */
const OPEN_NON_BLOCKING = constants.O_RDONLY | (constants.O_NONBLOCK ?? 0);

export const fetchFile: FetchFile = async (path, method) => {
  const file = await open(path, OPEN_NON_BLOCKING);
  let streamed = false;
  try {
    const stats = await file.stat();
    if (!stats.isFile()) throw new Error(`No file: ${path}`);
    const headers = { 'Content-Length': String(stats.size) };
    if (method === 'HEAD') return new Response(null, { headers });
    if (stats.size < STREAM_THRESHOLD_BYTES)
      return new Response(new Uint8Array(await file.readFile()), { headers });
    streamed = true;
    const body = Readable.toWeb(file.createReadStream({ highWaterMark: 256 * 1024 }));
    return new Response(body as ReadableStream, { headers });
  } finally {
    // A stream closes the file itself.
    if (!streamed) await file.close();
  }
};
