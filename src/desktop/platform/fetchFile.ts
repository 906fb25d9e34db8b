import { constants } from 'node:fs';
import { open } from 'node:fs/promises';
import { Readable } from 'node:stream';
import type { FetchFile } from './platform.ts';

/** Above this many bytes a file is streamed; below it, one read is quicker than a stream. */
const STREAMED = 1024 * 1024;
/** A pipe that somebody laid among the files opens at once and is refused: waiting for it would stop all reading. */
const WITHOUT_WAITING = constants.O_RDONLY | (constants.O_NONBLOCK ?? 0);

export const fetchFile: FetchFile = async (path, method) => {
  const file = await open(path, WITHOUT_WAITING);
  let streamed = false;
  try {
    const stats = await file.stat();
    if (!stats.isFile()) throw new Error(`No file: ${path}`);
    const headers = { 'Content-Length': String(stats.size) };
    if (method === 'HEAD') return new Response(null, { headers });
    if (stats.size < STREAMED) return new Response(new Uint8Array(await file.readFile()), { headers });
    streamed = true;
    const body = Readable.toWeb(file.createReadStream({ highWaterMark: 256 * 1024 }));
    return new Response(body as ReadableStream, { headers });
  } finally {
    // A stream closes its file itself, at its end.
    if (!streamed) await file.close();
  }
};
