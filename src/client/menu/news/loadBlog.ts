import { type BlogPost, MAX_FEED_BYTES, parseBlog, TOO_LARGE } from './blogData.ts';

/** The news file that is installed with the game. */
export const LOCAL_NEWS = 'assets/ui/devlog.json';
/** The publisher's blog page, ending in "/blog/". While it is empty, only the bundled posts are offered. */
export const BLOG_URL: string = '';
export const BLOG_FEED = BLOG_URL && `${BLOG_URL}feed.json`;

interface LoadOptions {
  readonly signal?: AbortSignal;
  readonly fetch?: typeof fetch;
}

/** Fetches and validates a feed, and stops reading one that is too large. */
export async function loadBlog(
  url: string,
  { signal, fetch: request = fetch }: LoadOptions = {},
): Promise<BlogPost[]> {
  // The shell serves the bundled posts only to requests with its cookie.
  const credentials = url === LOCAL_NEWS ? 'same-origin' : 'omit';
  const response = await request(url, { signal, cache: 'no-store', credentials, redirect: 'error' });
  if (!response.ok) throw new Error('Blog unavailable');
  if (Number(response.headers.get('content-length')) > MAX_FEED_BYTES) throw new Error(TOO_LARGE);
  return parseBlog(response.body ? await readCapped(response.body) : await response.text());
}

async function readCapped(body: ReadableStream<Uint8Array>): Promise<string> {
  const reader = body.getReader();
  const decoder = new TextDecoder();
  let text = '';
  let bytes = 0;
  try {
    for (let chunk = await reader.read(); !chunk.done; chunk = await reader.read()) {
      bytes += chunk.value.byteLength;
      if (bytes > MAX_FEED_BYTES) throw new Error(TOO_LARGE);
      text += decoder.decode(chunk.value, { stream: true });
    }
    return text + decoder.decode();
  } finally {
    await reader.cancel().catch(() => {});
    reader.releaseLock();
  }
}
