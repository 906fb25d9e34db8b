import { createHash } from 'node:crypto';
import { closeSync, openSync, readSync } from 'node:fs';
import { setImmediate as yieldToEventLoop } from 'node:timers/promises';
import { listPackageFiles, type PackageFile, type PackageFiles } from './packageFiles.node.ts';

const CHUNK_BYTES = 1 << 20;
/** Hashing yields to the event loop after this long. */
const TIME_SLICE_MS = 8;

/** The SHA-256 digest of the paths and contents of all files in a package folder. */
export const digestFolder = (folder: string): Promise<string> => digestFiles(listPackageFiles(folder));

/** The digest of a folder listing. Reads only files without a cached digest. */
export async function digestFiles(files: PackageFiles): Promise<string> {
  const folder = createHash('sha256');
  let sliceStart = performance.now();
  for (const file of files.values()) {
    if (file.isLink) throw new Error(`Package symlinks are not supported: ${file.path}`);
    if (file.sha256 === undefined) {
      const content = createHash('sha256');
      // For thousands of small files, synchronous reads take a third of the time of asynchronous ones.
      for (const chunk of contentOf(file)) {
        content.update(chunk);
        if (performance.now() - sliceStart < TIME_SLICE_MS) continue;
        await yieldToEventLoop();
        sliceStart = performance.now();
      }
      file.sha256 = content.digest('hex');
    }
    folder.update(`${file.name}\0${file.sha256}\n`);
  }
  return folder.digest('hex');
}

/** Reuses one buffer: a chunk is valid only until the next is requested. */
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

/**
 * The bytes of a file. Text has LF line endings, so that the digest is the same on every OS: git converts them on
 * Windows. Like git, this takes a file without a zero byte for text.
 */
function* contentOf(file: PackageFile): Generator<Uint8Array | string> {
  const decoder = new TextDecoder('utf-8', { ignoreBOM: true });
  let isText: boolean | undefined;
  // A trailing carriage return is carried over to the next chunk.
  let held = '';
  for (const chunk of bytesOf(file)) {
    isText ??= !chunk.includes(0);
    if (isText) {
      const text = held + decoder.decode(chunk, { stream: true });
      held = text.endsWith('\r') ? '\r' : '';
      yield text.slice(0, text.length - held.length).replaceAll('\r\n', '\n');
    } else yield chunk;
  }
  yield held + decoder.decode();
}
