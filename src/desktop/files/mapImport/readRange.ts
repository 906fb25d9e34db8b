/*
 * Reads one bounded slice of a file, and throws if it can't deliver the whole slice.
 */
import { open } from 'node:fs/promises';
import { assert, isWithin } from '#core/checks.ts';
import { MAX_MATERIAL_BYTES } from './materialFiles.ts';

/** Reads exactly `length` bytes of a file, which may itself be gigabytes long. */
export async function readRange(path: string, offset: number, length: number): Promise<Buffer> {
  assert(
    Number.isSafeInteger(offset) && offset >= 0 && isWithin(length, 0, MAX_MATERIAL_BYTES),
    'Invalid content range',
  );
  const file = await open(path);
  try {
    // Comparing with the file's size first means that a range past the end fails before a buffer
    // is allocated.
    assert(offset + length <= (await file.stat()).size, 'Truncated content archive');
    const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, offset);
    assert(bytesRead === length, 'Truncated content read');
    return buffer;
  } finally {
    await file.close();
  }
}
