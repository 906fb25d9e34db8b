import { existsSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { LEGACY_ORIGIN, ORIGIN } from './content.ts';
import type { Desktop } from './platform/platform.ts';

const MARKER = '.zembrick-origin-storage-v1';

/** What pages saved under the former origin comes along once; the former origin keeps it too. */
export async function copyFormerStorage(
  desktop: Desktop,
  profile: { readonly path: string; readonly isNew: boolean },
): Promise<void> {
  const marker = join(profile.path, MARKER);
  if (existsSync(marker)) return;
  // An address that names no file still belongs to its origin, and runs nothing.
  if (!profile.isNew) await desktop.copyStorage(`${LEGACY_ORIGIN}/storage`, `${ORIGIN}/storage`);
  await writeFile(marker, new Date().toISOString());
}
