import { once } from 'node:events';
import http, { type IncomingMessage, type RequestOptions } from 'node:http';
import https from 'node:https';
import { MAX_MESSAGE_BYTES, parse } from './discoveryProtocol.ts';

/**
 * Requests a small JSON object. Rejects on any other answer, also on a redirect, and if it isn't complete after `timeout`
 * ms. The fields are not validated.
 */
export async function fetchFields(
  options: RequestOptions,
  timeout: number,
): Promise<Readonly<Record<string, unknown>>> {
  // No connection reuse, so that pings are comparable between servers.
  const request = (options.protocol === 'https:' ? https : http).request({ ...options, agent: false });
  const timer = setTimeout(() => request.destroy(new Error('timed out')), timeout);
  // A flood of these would keep this process busy until the timeout.
  request.on('information', () => request.destroy());
  // A server that switches protocols ends the request with neither a response nor an error.
  const closed = once(request, 'close').then(() => Promise.reject(new Error('no HTTP response')));
  try {
    const [response] = (await Promise.race([once(request.end(), 'response'), closed])) as [IncomingMessage];
    // What arrives together with an interim response is still read.
    if (request.destroyed) throw new Error('no HTTP response');
    if (response.statusCode !== 200) throw new Error(`HTTP ${response.statusCode}`);
    const chunks: Uint8Array[] = [];
    let length = 0;
    for await (const chunk of response as AsyncIterable<Uint8Array>) {
      chunks.push(chunk);
      length += chunk.byteLength;
      if (length > MAX_MESSAGE_BYTES) throw new Error('too long');
    }
    return parse(Buffer.concat(chunks));
  } finally {
    clearTimeout(timer);
    request.destroy();
  }
}
