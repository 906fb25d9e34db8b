import { request } from 'node:http';
import { LARGEST_MESSAGE, parse, validPort } from '#session/servers/discoveryProtocol.ts';
import { type DiscoveredServer, publicServer } from '#session/servers/serverSummary.ts';

/** Asks a server for its `/info` page. Whatever goes wrong or takes too long, there is no server. */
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
      // Ends whatever is still under way; an answer that is complete has nothing left to end.
      deadline.abort();
    }
    try {
      // A connection of its own, so that the round trip is the same for every server.
      const question = request({ host, port, path: '/info', agent: false, signal: deadline.signal });
      question.on('error', () => finish(undefined));
      question.on('response', (answer) => {
        if (answer.statusCode !== 200) return finish(undefined);
        const chunks: Uint8Array[] = [];
        let length = 0;
        answer.on('data', (chunk: Uint8Array) => {
          chunks.push(chunk);
          length += chunk.byteLength;
          if (length > LARGEST_MESSAGE) finish(undefined);
        });
        answer.on('error', () => finish(undefined));
        answer.on('end', () => {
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
      question.end();
    } catch {
      // A host name that no request can carry.
      finish(undefined);
    }
  });
}
