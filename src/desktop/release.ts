import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

/** The settings of a release. Packaging writes them into the installed build. */
export interface Release {
  /** Without it, updates are disabled. */
  readonly publish?: UpdateFeed;
}

export interface UpdateFeed {
  readonly provider: 'generic';
  /** The folder that serves the files which packaging writes. Ends with a slash. */
  readonly url: string;
  /** The feed's host doesn't support range requests. */
  readonly useMultipleRangeRequest: false;
  /** The Ed25519 key, as PEM text, that verifies the feed's signature. */
  readonly publicKey: string;
}

/** There is no web site yet that offers the installers. */
export const RELEASE: Release = {};

export const RELEASE_FILE = 'release.json';

/** Returns the settings of an installed build, or undefined in a checkout. */
export function readRelease(application: string): Release | undefined {
  const path = join(application, RELEASE_FILE);
  return existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')) : undefined;
}
