// The secrets by which servers recognize a player who comes back after a lost connection.
import { STORAGE_PREFIX } from '../../settings/storage.ts';

const storageKey = (serverUrl: string): string => `${STORAGE_PREFIX}reconnectToken.${serverUrl}`;

export function savedReconnectToken(serverUrl: string): string | undefined {
  try {
    return sessionStorage.getItem(storageKey(serverUrl)) ?? undefined;
  } catch {
    return undefined;
  }
}

/** Session storage outlives a reload, and isn't shared: each window is a player of its own. */
export function saveReconnectToken(serverUrl: string, token: string): void {
  try {
    sessionStorage.setItem(storageKey(serverUrl), token);
  } catch {
    // The player then joins as somebody new.
  }
}
