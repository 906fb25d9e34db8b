import { assert } from '#core/checks.ts';
import { isRecord } from '#core/plainData.ts';
import { readSettingsFile } from '#session/servers/settingsFile.node.ts';
import { passwordText } from './serverConfig.ts';

/** Reads the operator's settings file. Throws if its password isn't the one that was written. */
export async function readServerSettings(path: string): Promise<unknown> {
  const settings = await readSettingsFile(path);
  // The server would be open, or have a password that nobody knows. `false` and `null` do mean that it has none.
  const password = (isRecord(settings) && settings.password) || '';
  assert(
    typeof passwordText(password) === 'string',
    'Passwords belong in quotes, such as "password": "river 42"',
  );
  return settings;
}
