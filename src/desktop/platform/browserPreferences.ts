import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { isRecord } from '#core/plainData.ts';

/**
 * Keeps the browser from offering to save a server's password, which covers a part of the game. There is no flag for it.
 * Call it before the browser starts, as it writes the file when it exits.
 */
export function disablePasswordSaving(dataFolder: string): void {
  const folder = join(dataFolder, 'Default');
  const path = join(folder, 'Preferences');
  try {
    const preferences = readPreferences(path);
    if (!isRecord(preferences) || preferences.credentials_enable_service === false) return;
    mkdirSync(folder, { recursive: true });
    const temporary = `${path}.zembrick`;
    writeFileSync(temporary, JSON.stringify({ ...preferences, credentials_enable_service: false }), {
      mode: 0o600,
    });
    renameSync(temporary, path);
  } catch {
    // The game works without it.
  }
}

function readPreferences(path: string): unknown {
  let text: string;
  try {
    text = readFileSync(path, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return {};
    throw error;
  }
  return JSON.parse(text);
}
