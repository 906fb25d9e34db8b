// The Chromium-family browser that the program's windows and browser tests stand on.
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

const names = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'microsoft-edge',
  'brave-browser',
];

/** The path of the machine's browser; `ZEMBRICK_BROWSER` names another one. */
export function findBrowser() {
  if (process.env.ZEMBRICK_BROWSER) return process.env.ZEMBRICK_BROWSER;
  for (const folder of (process.env.PATH ?? '').split(delimiter)) {
    for (const name of names) {
      const path = join(folder, name);
      try {
        accessSync(path, constants.X_OK);
        return path;
      } catch {
        // Not here; the next folder may have it.
      }
    }
  }
  return undefined;
}
