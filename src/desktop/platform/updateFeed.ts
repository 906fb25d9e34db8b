// The update feed: a folder on a web server with the installers, and a signed description of the latest release.
import { createHash, verify } from 'node:crypto';
import { createReadStream, createWriteStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { pipeline } from 'node:stream/promises';
import { assert } from '#core/checks.ts';
import { withSystemCertificates } from '#session/servers/systemCertificates.node.ts';
import type { UpdateFeed } from '../release.ts';

export const FEED_FILE = 'latest.json';

/** The content of the feed's file. */
export interface SignedRelease {
  /** JSON text of a `PublishedRelease`. The signature covers exactly these characters. */
  readonly release: string;
  /** Base64 text of an Ed25519 signature. */
  readonly signature: string;
}

export interface PublishedRelease {
  readonly version: string;
  /** By `process.platform` and `process.arch`, such as "linux-x64". */
  readonly installers: Readonly<Record<string, Installer>>;
}

export interface Installer {
  /** File name in the feed's folder. */
  readonly file: string;
  /** In bytes. */
  readonly size: number;
  readonly sha256: string;
}

export interface Offer extends Installer {
  readonly version: string;
}

const MAX_DESCRIPTION_BYTES = 64 * 1024;
/** A connection that delivers nothing for this long is given up. */
const SILENCE_MS = 30_000;
const LOOPBACK = new Set(['127.0.0.1', '[::1]', 'localhost']);

/** Returns the feed's installer for a system if it is newer than the installed version. */
export async function findUpdate(
  feed: UpdateFeed,
  system: string,
  installed: string,
  signal: AbortSignal,
): Promise<Offer | undefined> {
  const parts: Uint8Array[] = [];
  for await (const part of load(feed, FEED_FILE, MAX_DESCRIPTION_BYTES, signal)) parts.push(part);
  const { release, signature } = JSON.parse(Buffer.concat(parts).toString()) as SignedRelease;
  const signed = verify(null, Buffer.from(release), feed.publicKey, Buffer.from(signature, 'base64'));
  assert(signed, 'The signature of the update feed is wrong');
  const { version, installers } = JSON.parse(release) as PublishedRelease;
  const installer = installers[system];
  return installer && isNewer(version, installed) ? { ...installer, version } : undefined;
}

/** Downloads an installer to `path`. Rejects unless it is exactly the signed one. */
export async function downloadInstaller(
  feed: UpdateFeed,
  { file, size, sha256 }: Installer,
  path: string,
  signal: AbortSignal,
  onProgress: (percent: number) => void,
): Promise<void> {
  const hash = createHash('sha256');
  let received = 0;
  let reported = 0;
  async function* receive() {
    for await (const part of load(feed, file, size, signal)) {
      hash.update(part);
      received += part.length;
      const percent = (100 * received) / size;
      if (Math.floor(percent) > reported) onProgress(percent);
      reported = Math.floor(percent);
      yield part;
    }
  }
  await pipeline(receive, createWriteStream(path, { flush: true }));
  assert(hash.digest('hex') === sha256, 'The installer is damaged');
}

/** Returns whether a file is exactly the signed installer. */
export async function isUndamaged(path: string, { size, sha256 }: Installer): Promise<boolean> {
  const stats = await stat(path).catch(() => undefined);
  if (stats?.size !== size) return false;
  const hash = createHash('sha256');
  await pipeline(createReadStream(path), hash);
  return hash.digest('hex') === sha256;
}

/** Streams a file of the feed. Rejects if it is longer than `limit`, in bytes. */
async function* load(
  feed: UpdateFeed,
  file: string,
  limit: number,
  signal: AbortSignal,
): AsyncGenerator<Uint8Array> {
  const url = new URL(file, feed.url);
  const isSafe = url.protocol === 'https:' || (url.protocol === 'http:' && LOOPBACK.has(url.hostname));
  assert(isSafe, 'Updates need an https address');
  const silence = new AbortController();
  const timer = setTimeout(() => silence.abort(), SILENCE_MS);
  try {
    const request = (): Promise<Response> =>
      fetch(url, {
        cache: 'no-store',
        redirect: 'error',
        signal: AbortSignal.any([signal, silence.signal]),
      });
    const response = await withSystemCertificates(request);
    assert(response.ok && response.body, `The update feed answers with status ${response.status}`);
    let received = 0;
    for await (const part of response.body) {
      timer.refresh();
      received += part.length;
      assert(received <= limit, `${file} is longer than ${limit} bytes`);
      yield part;
    }
  } finally {
    clearTimeout(timer);
  }
}

/** Compares versions such as "0.1.8". */
function isNewer(offered: string, installed: string): boolean {
  const [next = [], current = []] = [offered, installed].map((version) => version.split('.').map(Number));
  const changed = next.findIndex((part, index) => part !== current[index]);
  return changed >= 0 && (next[changed] ?? 0) > (current[changed] ?? 0);
}
