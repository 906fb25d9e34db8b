import { isRecord } from '#core/plainData.ts';

/** Characters. A list service that is broken or hostile must not fill the memory. */
const LARGEST_LIST = 512 * 1024;
const MOST_SERVERS = 500;

/** The entries of the master list at this address's origin, none of them checked yet. */
export async function fetchMasterList(url: string, signal: AbortSignal): Promise<unknown[]> {
  const answer = await fetch(new URL('/servers', url), {
    headers: { Accept: 'application/json' },
    // A redirect could lead anywhere, past the check of the address. It arrives as what it is: no list.
    redirect: 'manual',
    signal,
  });
  if (!answer.ok) {
    await answer.body?.cancel();
    throw new Error(`HTTP ${answer.status}`);
  }
  const list: unknown = JSON.parse(await limitedText(answer));
  return isRecord(list) && Array.isArray(list.servers) ? list.servers.slice(0, MOST_SERVERS) : [];
}

async function limitedText(answer: Response): Promise<string> {
  const decoder = new TextDecoder();
  let text = '';
  // Leaving the loop, also by an error, ends the transfer.
  for await (const chunk of answer.body ?? []) {
    text += decoder.decode(chunk, { stream: true });
    if (text.length > LARGEST_LIST) throw new Error('list too large');
  }
  return text + decoder.decode();
}
