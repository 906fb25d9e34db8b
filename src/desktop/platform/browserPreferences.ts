import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { isRecord, sameData } from '#core/plainData.ts';

/** There is no flag for passwords, and newer browsers ignore the one for translations. */
const NO_OFFERS = { credentials_enable_service: false, translate: { enabled: false } };

/**
 * Keeps the browser from offering to save a server's password or to translate the page, which covers a part of the game.
 * Call it before the browser starts, as it writes the file when it exits.
 */
export function disableOffers(dataFolder: string): void {
  const folder = join(dataFolder, 'Default');
  const path = join(folder, 'Preferences');
  try {
    const preferences = readPreferences(path);
    if (!isRecord(preferences)) return;
    const changed = { ...preferences, ...NO_OFFERS };
    if (sameData(changed, preferences)) return;
    mkdirSync(folder, { recursive: true });
    const temporary = `${path}.zembrick`;
    writeFileSync(temporary, JSON.stringify(changed), { mode: 0o600 });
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
