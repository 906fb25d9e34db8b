import { createHash } from 'node:crypto';
import { posix } from 'node:path';

/**
 * Returns the folder in which the browser keeps a profile's storage: the profile folder itself, unless the browser is a
 * Snap or a Flatpak. Those can't reach it, so each profile gets a folder inside the package's own data.
 */
export function browserDataFolder(browser: string, profile: string, home: string): string {
  const snap = /^\/snap\/bin\/([^/]+)$/.exec(browser)?.[1];
  const flatpak = /\/flatpak\/exports\/bin\/([^/]+)$/.exec(browser)?.[1];
  const writable = snap ? `snap/${snap}/common` : flatpak && `.var/app/${flatpak}/data`;
  if (!writable) return profile;
  const digest = createHash('sha256').update(profile).digest('hex').slice(0, 8);
  return posix.join(home, writable, `${posix.basename(profile)} ${digest}`);
}
