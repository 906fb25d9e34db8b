import { readFile, stat } from 'node:fs/promises';
import { assert } from '#core/checks.ts';

export const MIB = 1024 * 1024;

export interface SizeLimit {
  readonly bytes: number;
  /** The error message for anything larger. */
  readonly message: string;
}

/** Checks a request's argument: a string of at most the limit in UTF-8. */
export function checkText(text: unknown, { bytes, message }: SizeLimit): asserts text is string {
  assert(typeof text === 'string' && Buffer.byteLength(text) <= bytes, message);
}

/** Checks the file's size on disk before reading it. */
export async function readWithin(path: string, { bytes, message }: SizeLimit): Promise<Buffer> {
  assert((await stat(path)).size <= bytes, message);
  return readFile(path);
}
