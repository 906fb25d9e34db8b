import { request } from 'node:http';
import { MAX_MESSAGE_BYTES, parse, validPort } from '#session/servers/discoveryProtocol.ts';
import { type DiscoveredServer, publicServer } from '#session/servers/serverSummary.ts';

/** Fetches a server's `/info`. Resolves to undefined on any error or timeout. */
export function inspectServer(
  host: string,
  port: number,
  { timeout = 600 }: { timeout?: number } = {},
): Promise<DiscoveredServer | undefined> {
  return new Promise((done) => {
    if (!validPort(port)) return done(undefined);
    const start = performance.now();
    const deadline = new AbortController();
    const timer = setTimeout(() => finish(undefined), timeout);
    function finish(server: DiscoveredServer | undefined): void {
      clearTimeout(timer);
      done(server);
      // Aborts the request if it is still in flight.
      deadline.abort();
    }
    try {
      // No connection reuse, so that pings are comparable between servers.
      const infoRequest = request({ host, port, path: '/info', agent: false, signal: deadline.signal });
      infoRequest.on('error', () => finish(undefined));
      infoRequest.on('response', (response) => {
        if (response.statusCode !== 200) return finish(undefined);
        const chunks: Uint8Array[] = [];
        let length = 0;
        response.on('data', (chunk: Uint8Array) => {
          chunks.push(chunk);
          length += chunk.byteLength;
          if (length > MAX_MESSAGE_BYTES) finish(undefined);
        });
        response.on('error', () => finish(undefined));
        response.on('end', () => {
          const summary = publicServer(parse(Buffer.concat(chunks)));
          finish(
            summary && {
              ...summary,
              address: `${host}:${port}`,
              local: host === '127.0.0.1',
              ping: Math.round(performance.now() - start),
            },
          );
        });
      });
      infoRequest.end();
    } catch {
      // Invalid host name.
      finish(undefined);
    }
  });
}
