// Tells whether any file below some paths has changed, from names, sizes and times alone: a start can always ask.
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';

/** Every file below a folder (or the file itself) as a path relative to `root` with "/" between its parts. */
export function filesBelow(root, path) {
  const stats = statSync(join(root, path), { throwIfNoEntry: false });
  if (!stats) return [];
  if (!stats.isDirectory()) return [path];
  return readdirSync(join(root, path), { withFileTypes: true })
    .sort((a, b) => (a.name < b.name ? -1 : 1))
    .flatMap((entry) => {
      const inside = `${path}/${entry.name}`;
      return entry.isDirectory() ? filesBelow(root, inside) : entry.isFile() ? [inside] : [];
    });
}

export function fileTimes(root, paths) {
  const hash = createHash('sha256');
  for (const file of paths.flatMap((path) => filesBelow(root, path))) {
    // Tests and benchmarks are in no build.
    if (/\.(test|bench)\.ts$/.test(file)) continue;
    const { size, mtimeMs } = statSync(join(root, file));
    hash.update(`${file}\0${size}\0${mtimeMs}\n`);
  }
  return hash.digest('hex');
}

/** True when both files exist with one size and one time of change, as a copy that keeps times leaves them. */
export function sameFile(a, b) {
  if (!existsSync(b)) return false;
  const [from, to] = [statSync(a), statSync(b)];
  return from.size === to.size && Math.abs(from.mtimeMs - to.mtimeMs) < 2;
}
