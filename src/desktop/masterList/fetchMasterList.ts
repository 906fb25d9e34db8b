import { isRecord } from '#core/plainData.ts';

/** Limits memory use if the master server is broken or hostile. */
const MAX_LIST_CHARS = 512 * 1024;
const MAX_SERVERS = 500;

/** Fetches the master list from the origin of `url`. The entries are not validated. */
export async function fetchMasterList(url: string, signal: AbortSignal): Promise<unknown[]> {
  const response = await fetch(new URL('/servers', url), {
    headers: { Accept: 'application/json' },
    // Following a redirect would bypass the URL check; it is treated as an HTTP error.
    redirect: 'manual',
    signal,
  });
  if (!response.ok) {
    await response.body?.cancel();
    throw new Error(`HTTP ${response.status}`);
  }
  const list: unknown = JSON.parse(await readLimitedText(response));
  return isRecord(list) && Array.isArray(list.servers) ? list.servers.slice(0, MAX_SERVERS) : [];
}

async function readLimitedText(response: Response): Promise<string> {
  const decoder = new TextDecoder();
  let text = '';
  // Leaving the loop, also by throwing, cancels the download.
  for await (const chunk of response.body ?? []) {
    text += decoder.decode(chunk, { stream: true });
    if (text.length > MAX_LIST_CHARS) throw new Error('list too large');
  }
  return text + decoder.decode();
}
