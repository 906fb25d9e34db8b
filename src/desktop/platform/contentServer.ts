// HTTP server for the private origins, on a random loopback port. The browser sends a secret cookie with every request;
// other programs on the machine only get 404.
import { randomBytes } from 'node:crypto';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { PAYLOAD_PATH, PayloadStore } from './payloadStore.ts';
import type { ContentHandler } from './platform.ts';
import { browserHost } from './privateAddress.ts';

/**
 * Blocks popups, so that a page can only leave through a guarded navigation. It is a second policy, which the browser
 * enforces in addition to the content's.
 */
const SANDBOX =
  'sandbox allow-scripts allow-same-origin allow-forms allow-modals allow-downloads allow-pointer-lock';

export interface ContentServer {
  readonly port: number;
  readonly secret: string;
  readonly payloads: PayloadStore;
  /** Answers like the server. */
  readonly content: ContentHandler;
  close(): void;
}

export const SECRET_COOKIE = 'shell';

export async function serveContent(schemes: readonly string[], find: ContentHandler): Promise<ContentServer> {
  const secret = randomBytes(32).toString('hex');
  const schemeOf = new Map(schemes.map((scheme) => [browserHost(scheme), scheme]));
  const payloads = new PayloadStore();

  const content: ContentHandler = async (request) => {
    const response = await find(request);
    const isPage = response.headers.get('content-type')?.startsWith('text/html');
    if (isPage) response.headers.append('content-security-policy', SANDBOX);
    return response;
  };

  async function respond(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { url = '', method = 'GET' } = request;
    const scheme = schemeOf.get(request.headers.host ?? '');
    const known = scheme !== undefined && hasSecretCookie(request, secret) && url.startsWith('/');
    if (!known) return send(new Response('Not found', { status: 404 }), response);
    if (url.startsWith(PAYLOAD_PATH)) return payloads.serve(request, response);
    return send(await content({ url: `${scheme}://game${url}`, method }), response);
  }

  const server = createServer((request, response) => {
    // Fails if the client disconnected or the file vanished mid-transfer.
    respond(request, response).catch(() => response.destroy());
  });
  await new Promise<void>((done, failed) => {
    server.once('error', failed);
    server.listen(0, '127.0.0.1', done);
  });
  return {
    port: (server.address() as AddressInfo).port,
    secret,
    payloads,
    content,
    close() {
      payloads.dispose();
      server.close();
      server.closeAllConnections();
    },
  };
}

function hasSecretCookie(request: IncomingMessage, secret: string): boolean {
  const cookies = (request.headers.cookie ?? '').split('; ');
  return cookies.includes(`${SECRET_COOKIE}=${secret}`);
}

async function send(found: Response, response: ServerResponse): Promise<void> {
  response.statusCode = found.status;
  for (const [name, value] of found.headers) response.setHeader(name, value);
  if (found.body === null) response.end();
  else await pipeline(Readable.fromWeb(found.body as Parameters<typeof Readable.fromWeb>[0]), response);
}
