import { createHash } from 'node:crypto';
import { closeSync, openSync, readSync } from 'node:fs';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { listPackageFiles, type PackageFile, type PackageFiles } from './packageFiles.node.ts';

/** Digested with Unix line ends, so that a package is the same whichever system it was saved on. */
const TEXT_FILE = /\.(?:js|mjs|cjs|json|md|txt|css|html)$/i;
const CHUNK_BYTES = 1 << 20;
/** Milliseconds after which a digest lets the rest of the process go on. */
const TURN = 8;

/** The SHA-256 digest of every file in a package folder and its place there. */
export const digestFolder = (folder: string): Promise<string> => digestFiles(listPackageFiles(folder));

/** The digest of a listed folder. Reads only the files whose own digest isn't known yet. */
export async function digestFiles(files: PackageFiles): Promise<string> {
  const folder = createHash('sha256');
  let turnStart = performance.now();
  for (const file of files.values()) {
    if (file.isLink) throw new Error(`Package symlinks are not supported: ${file.path}`);
    if (file.sha256 === undefined) {
      const content = createHash('sha256');
      // Reading in step takes a third of the time that the asynchronous calls would for thousands of small files.
      for (const chunk of contentOf(file)) {
        content.update(chunk);
        if (performance.now() - turnStart < TURN) continue;
        await nextTurn();
        turnStart = performance.now();
      }
      file.sha256 = content.digest('hex');
    }
    folder.update(`${file.name}\0${file.sha256}\n`);
  }
  return folder.digest('hex');
}

const contentOf = (file: PackageFile): Iterable<Uint8Array | string> =>
  TEXT_FILE.test(file.name) ? withUnixLines(bytesOf(file)) : bytesOf(file);

/** A chunk holds until the next one is asked for. */
function* bytesOf({ path, size }: PackageFile): Generator<Uint8Array> {
  const descriptor = openSync(path, 'r');
  try {
    const buffer = new Uint8Array(Math.min(size + 1, CHUNK_BYTES));
    for (;;) {
      const length = readSync(descriptor, buffer, 0, buffer.length, null);
      if (length === 0) return;
      yield buffer.subarray(0, length);
    }
  } finally {
    closeSync(descriptor);
  }
}

function* withUnixLines(chunks: Iterable<Uint8Array>): Generator<string> {
  const decoder = new TextDecoder('utf-8', { ignoreBOM: true });
  // A carriage return at the end of a chunk waits for what follows it.
  let held = '';
  for (const chunk of chunks) {
    const text = held + decoder.decode(chunk, { stream: true });
    held = text.endsWith('\r') ? '\r' : '';
    yield text.slice(0, text.length - held.length).replaceAll('\r\n', '\n');
  }
  yield held + decoder.decode();
}
