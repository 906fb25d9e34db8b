import { readFile } from 'node:fs/promises';
import { jsonError } from '#core/jsonError.ts';

const UNREADABLE: Readonly<Record<string, string>> = {
  EACCES: 'You have no permission to read this settings file',
  EISDIR: 'This is a folder, not a settings file',
  ENOENT: "This settings file doesn't exist",
};

/** Reads an operator's settings file, without checking the settings. */
export async function readSettingsFile(path: string): Promise<unknown> {
  // Windows editors write a byte order mark.
  const json = (await read(path)).replace(/^\uFEFF/, '');
  try {
    return JSON.parse(json);
  } catch {
    // The parser's message can quote the file, which may hold passwords.
    throw new Error(`${path} is not valid JSON: see line ${jsonError(json).line}`);
  }
}

async function read(path: string): Promise<string> {
  try {
    return await readFile(path, 'utf8');
  } catch (failure) {
    const sentence = UNREADABLE[(failure as NodeJS.ErrnoException).code ?? ''];
    throw sentence ? new Error(`${sentence}: ${path}`) : failure;
  }
}
