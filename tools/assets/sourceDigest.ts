/*
 * Hashes source files together with what they import from this repository. The set doubles as a
 * queue: imports found in one file are appended and read later in the same loop, once each even
 * when imports form a circle.
 */
import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { dirname, resolve } from 'node:path';

const imported = /^\s*(?:import|export)\b(?:[^'"`;]*?\bfrom)?\s*['"]([#.][^'"]+)['"];/gm;

/** A hash of source files and their transitive imports within this repository. */
export function sourceDigest(root: string, ...files: readonly string[]): string {
  const seen = new Set(files);
  const hash = createHash('sha256');
  for (const path of seen) {
    const text = readFileSync(path, 'utf8');
    // The separator marks where a file ends, so text moved across a file boundary changes the
    // hash.
    hash.update(text).update('\0');
    for (const [, specifier = ''] of text.matchAll(imported)) {
      seen.add(
        specifier.startsWith('#')
          ? resolve(root, 'src', specifier.slice(1))
          : resolve(dirname(path), specifier),
      );
    }
  }
  return hash.digest('hex');
}
