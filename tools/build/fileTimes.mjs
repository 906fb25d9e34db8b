// Change detection from file names, sizes and modification times only: cheap enough for every start.
import { createHash } from 'node:crypto';
import { lstatSync, readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';

/** All files under `path` (or that file itself), relative to `root` and with "/" separators. */
export function filesBelow(root, path) {
  const stats = statSync(join(root, path), { throwIfNoEntry: false });
  if (!stats) return [];
  if (!stats.isDirectory()) return [path];
  return readdirSync(join(root, path), { withFileTypes: true })
    .sort((a, b) => (a.name < b.name ? -1 : 1))
    .flatMap((entry) => {
      const inside = `${path}/${entry.name}`;
      // On Windows, `readdir` lists what is in OneDrive as links; `lstat` finds the real ones.
      const type = entry.isSymbolicLink() ? lstatSync(join(root, inside)) : entry;
      return type.isDirectory() ? filesBelow(root, inside) : type.isFile() ? [inside] : [];
    });
}

export function fileTimes(root, paths) {
  const hash = createHash('sha256');
  for (const file of paths.flatMap((path) => filesBelow(root, path))) {
    // Tests and benchmarks are not build inputs.
    if (/\.(test|bench)\.ts$/.test(file)) continue;
    const { size, mtimeMs } = statSync(join(root, file));
    hash.update(`${file}\0${size}\0${mtimeMs}\n`);
  }
  return hash.digest('hex');
}
