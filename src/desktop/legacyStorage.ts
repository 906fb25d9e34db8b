import { existsSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { LEGACY_ORIGIN, ORIGIN } from './content.ts';
import type { Desktop } from './platform/platform.ts';

const MARKER = '.zembrick-origin-storage-v1';

/** One-time copy of the legacy origin's local storage. The source is left intact. */
export async function migrateLegacyStorage(
  desktop: Desktop,
  profile: { readonly path: string; readonly isNew: boolean },
): Promise<void> {
  const marker = join(profile.path, MARKER);
  if (existsSync(marker)) return;
  // A 404 URL still belongs to its origin, and runs no scripts.
  if (!profile.isNew) await desktop.copyStorage(`${LEGACY_ORIGIN}/storage`, `${ORIGIN}/storage`);
  await writeFile(marker, new Date().toISOString());
}
