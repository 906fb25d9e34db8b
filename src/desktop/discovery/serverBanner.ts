// The pages' content policy allows no remote images, so the shell downloads a server's banner for them.

const MAX_BANNER_BYTES = 1024 * 1024;
const TIMEOUT_MS = 5000;
/** Raster formats only. */
const IMAGE_TYPE = /^image\/(?:png|jpeg|gif|webp|avif)(?=$|;)/i;

/**
 * Returns the image as a `data:` URL, or an empty string. Plain http must come from the host at `serverAddress`, so that
 * a listing can't send requests to other devices on the player's network.
 */
export async function serverBanner(banner: unknown, serverAddress: unknown): Promise<string> {
  try {
    const url = new URL(String(banner));
    const isOwn = () =>
      url.protocol === 'http:' && url.hostname === new URL(`http://${serverAddress}`).hostname;
    if (url.protocol !== 'https:' && !isOwn()) return '';
    // Following a redirect would bypass that check.
    const response = await fetch(url, { redirect: 'error', signal: AbortSignal.timeout(TIMEOUT_MS) });
    const type = response.ok && IMAGE_TYPE.exec(response.headers.get('content-type') ?? '')?.[0];
    if (!type) {
      await response.body?.cancel();
      return '';
    }
    const chunks: Uint8Array[] = [];
    let bytes = 0;
    // Leaving the loop cancels the download.
    for await (const chunk of response.body ?? []) {
      bytes += chunk.byteLength;
      if (bytes > MAX_BANNER_BYTES) return '';
      chunks.push(chunk);
    }
    return `data:${type};base64,${Buffer.concat(chunks).toString('base64')}`;
  } catch {
    return '';
  }
}
