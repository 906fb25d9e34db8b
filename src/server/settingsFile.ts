import { readFile } from 'node:fs/promises';
import { assert } from '#core/checks.ts';
import { jsonError } from '#core/jsonError.ts';
import { isRecord } from '#core/plainData.ts';
import { passwordText } from './serverConfig.ts';

const UNREADABLE: Readonly<Record<string, string>> = {
  EACCES: 'You have no permission to read this settings file',
  EISDIR: 'This is a folder, not a settings file',
  ENOENT: "This settings file doesn't exist",
};

/** Reads the operator's settings file. Throws if its password isn't the one that was written. */
export async function readSettingsFile(path: string): Promise<unknown> {
  const settings = parse(await read(path), path);
  // The server would be open, or have a password that nobody knows. `false` and `null` do mean that it has none.
  const password = (isRecord(settings) && settings.password) || '';
  assert(
    typeof passwordText(password) === 'string',
    'Passwords belong in quotes, such as "password": "river 42"',
  );
  return settings;
}

async function read(path: string): Promise<string> {
  try {
    return await readFile(path, 'utf8');
  } catch (failure) {
    const sentence = UNREADABLE[(failure as NodeJS.ErrnoException).code ?? ''];
    throw sentence ? new Error(`${sentence}: ${path}`) : failure;
  }
}

function parse(text: string, path: string): unknown {
  // Windows editors write a byte order mark.
  const json = text.replace(/^\uFEFF/, '');
  try {
    return JSON.parse(json);
  } catch {
    // The parser's message can quote the file, which holds passwords.
    throw new Error(`${path} is not valid JSON: see line ${jsonError(json).line}`);
  }
}
