// The secrets by which servers recognize a player who comes back after a lost connection.
import { STORAGE_PREFIX } from '../../settings/storage.ts';

const storageKey = (serverUrl: string): string => `${STORAGE_PREFIX}reconnectToken.${serverUrl}`;

/** The servers for which this window keeps the token in local storage, by their storage keys. */
const kept = new Set<string>();

/**
 * Session storage outlives a reload. After a crash or a restart only local storage is left, which all windows share: each
 * is a player of its own.
 */
export async function savedReconnectToken(serverUrl: string): Promise<string | undefined> {
  const key = storageKey(serverUrl);
  try {
    const own = sessionStorage.getItem(key);
    if (own !== null) return own;
    const { held = [] } = await navigator.locks.query();
    return held.some(({ name }) => name === key) ? undefined : (localStorage.getItem(key) ?? undefined);
  } catch {
    return undefined;
  }
}

export function saveReconnectToken(serverUrl: string, token: string): void {
  const key = storageKey(serverUrl);
  try {
    sessionStorage.setItem(key, token);
    if (kept.has(key)) localStorage.setItem(key, token);
    else void keepToken(key, token).catch(() => {});
  } catch {
    // The player then joins as somebody new.
  }
}

/** Until this window closes, no other one may be this player, or replace the token. */
const keepToken = (key: string, token: string): Promise<unknown> =>
  navigator.locks.request(key, { ifAvailable: true }, (lock) => {
    if (!lock) return;
    kept.add(key);
    localStorage.setItem(key, token);
    return new Promise(() => {});
  });
