import { savedRecord } from '../settings/savedValues.ts';
import { readSaved, STORAGE_PREFIX } from '../settings/storage.ts';

const SERVERS_KEY = `${STORAGE_PREFIX}servers.v1`;
const MAX_NAME_LENGTH = 24;

/** The name that the player last joined a server with. */
export function playerName(): string {
  const { name } = savedRecord(readSaved(SERVERS_KEY, {}));
  return (typeof name === 'string' && name.trim().slice(0, MAX_NAME_LENGTH)) || 'You';
}
