// Answers the private origins on a random loopback port. The browser sends a secret with every request, so that no
// other program on the machine gets anything but 404.
import { randomBytes } from 'node:crypto';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ContentHandler } from './platform.ts';
import { browserHost } from './privateAddress.ts';

/**
 * Pages may open no windows and leave by no other way than a guarded navigation. The browser keeps every policy it
 * gets, so this one stands beside the content's own.
 */
const SANDBOX =
  'sandbox allow-scripts allow-same-origin allow-forms allow-modals allow-downloads allow-pointer-lock';

export interface ContentServer {
  readonly port: number;
  readonly secret: string;
  close(): void;
}

export const SECRET_COOKIE = 'shell';

export async function serveContent(
  schemes: readonly string[],
  content: ContentHandler,
): Promise<ContentServer> {
  const secret = randomBytes(32).toString('hex');
  const schemeOf = new Map(schemes.map((scheme) => [browserHost(scheme), scheme]));
  const server = createServer((request, response) => {
    const scheme = schemeOf.get(request.headers.host ?? '');
    const known = scheme !== undefined && holdsSecret(request, secret) && request.url?.startsWith('/');
    const answer = known
      ? content({ url: `${scheme}://game${request.url}`, method: request.method ?? 'GET' })
      : Promise.resolve(new Response('Not found', { status: 404 }));
    answer
      .then((found) => send(found, response))
      // The page went away in the middle of a file, or the file did: there is nobody to tell.
      .catch(() => response.destroy());
  });
  await new Promise<void>((done, failed) => {
    server.once('error', failed);
    server.listen(0, '127.0.0.1', done);
  });
  return {
    port: (server.address() as AddressInfo).port,
    secret,
    close() {
      server.close();
      server.closeAllConnections();
    },
  };
}

function holdsSecret(request: IncomingMessage, secret: string): boolean {
  const cookies = (request.headers.cookie ?? '').split('; ');
  return cookies.includes(`${SECRET_COOKIE}=${secret}`);
}

async function send(found: Response, response: ServerResponse): Promise<void> {
  response.statusCode = found.status;
  for (const [name, value] of found.headers) response.setHeader(name, value);
  if (found.headers.get('content-type')?.startsWith('text/html')) {
    const policy = found.headers.get('content-security-policy');
    response.setHeader('content-security-policy', policy === null ? SANDBOX : [policy, SANDBOX]);
  }
  if (found.body === null) response.end();
  else await pipeline(Readable.fromWeb(found.body as Parameters<typeof Readable.fromWeb>[0]), response);
}
