// Large IPC payloads travel over HTTP, and only their address goes through the DevTools pipe. The pipe re-encodes every
// message several times, takes tens of seconds for a large project, and closes on a message of 100 MB.
import { randomUUID } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';

/** A page POSTs a payload here, and gets its address back. Without a dot, as files have: see `browserWindow.ts`. */
export const PAYLOAD_PATH = '/~payloads/';
/** Longer JSON texts become payloads. */
export const MAX_INLINE_LENGTH = 64 * 1024;

/** Twice the largest project and more, because JSON escapes can double a text. */
const MAX_PAYLOAD_BYTES = 256 * 1024 * 1024;
/** A payload is dropped after this time if its page went away before claiming it. */
const LIFETIME_MS = 60_000;

/** Holds each payload under an unguessable address until it is taken, once. */
export class PayloadStore {
  readonly #payloads = new Map<string, { readonly bytes: Buffer; readonly expiry: NodeJS.Timeout }>();

  /** Returns the payload's address, a path on the private origins. */
  put(bytes: Buffer): string {
    const address = PAYLOAD_PATH + randomUUID();
    const expiry = setTimeout(() => this.take(address), LIFETIME_MS).unref();
    this.#payloads.set(address, { bytes, expiry });
    return address;
  }

  take(address: string): Buffer | undefined {
    const payload = this.#payloads.get(address);
    this.#payloads.delete(address);
    clearTimeout(payload?.expiry);
    return payload?.bytes;
  }

  /** Answers an authenticated request below `PAYLOAD_PATH`. */
  async serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    response.setHeader('content-type', 'application/json');
    response.setHeader('cache-control', 'no-store');
    if (request.method !== 'POST') {
      const bytes = this.take(request.url ?? '');
      response.writeHead(bytes ? 200 : 404).end(bytes);
    } else if (Number(request.headers['content-length']) <= MAX_PAYLOAD_BYTES) {
      const chunks: Buffer[] = await request.toArray();
      response.end(JSON.stringify(this.put(Buffer.concat(chunks))));
    } else response.writeHead(413).end();
  }

  dispose(): void {
    for (const address of this.#payloads.keys()) this.take(address);
  }
}
