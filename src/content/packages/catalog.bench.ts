// Cold and cached scans of 200 MB of content in 5,000 files, as for the shell's first and second window.
import { createHash } from 'node:crypto';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { compare, report, timeAsync } from '#testing/bench/measure.ts';
import { discoverCatalog } from './discoverCatalog.node.ts';

const PACKAGES = 50;
const FILES = 100;
const FILE_BYTES = 40_000;

const root = mkdtempSync(join(tmpdir(), 'catalog-bench-'));
try {
  writeContent();
  // Recently modified files aren't cached.
  await wait(200);
  await measure();
} finally {
  rmSync(root, { recursive: true, force: true });
}

function writeContent(): void {
  const content = Buffer.alloc(FILE_BYTES, 'Zembrick ');
  for (let number = 0; number < PACKAGES; number++) {
    const folder = join(root, 'addons', `pack${number}`);
    mkdirSync(folder, { recursive: true });
    const manifest = { id: `pack${number}`, version: '1.0.0', entry: 'index.js' };
    writeFileSync(join(folder, 'manifest.json'), JSON.stringify(manifest));
    writeFileSync(join(folder, 'index.js'), 'export default {};\n');
    for (let file = 2; file < FILES; file++) {
      content.writeUInt32LE(number * FILES + file);
      writeFileSync(join(folder, file % 5 === 0 ? `script${file}.js` : `model${file}.glb`), content);
    }
  }
}

async function measure(): Promise<void> {
  const peer = await timeAsync(async () => readAndHash(join(root, 'addons')), { runs: 3, warmUp: 1 });
  const first = await timeAsync(() => discoverCatalog(root), { runs: 1, warmUp: 0 });
  const before = bytesRead();
  const second = await timeAsync(() => discoverCatalog(root), { runs: 1, warmUp: 0 });
  const read = bytesRead() - before;
  compare('first scan of 200 MB in 5,000 files', first, 'reading and hashing every file', peer, 3);
  compare('second scan', second, 'the first one', first, 0.5);
  if (read >= 0) report('  what the second scan read', read / 1000, 'kB', 10);
}

/** Total bytes read by this process, where the OS reports it. */
function bytesRead(): number {
  if (!existsSync('/proc/self/io')) return Number.NaN;
  return Number(/^rchar: (\d+)$/m.exec(readFileSync('/proc/self/io', 'utf8'))?.[1]);
}

/** The baseline: reads and hashes every file, without names, newline normalization or yielding. */
function readAndHash(folder: string): void {
  for (const entry of readdirSync(folder, { withFileTypes: true, recursive: true })) {
    if (entry.isFile())
      createHash('sha256')
        .update(readFileSync(join(entry.parentPath, entry.name)))
        .digest('hex');
  }
}
