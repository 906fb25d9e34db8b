import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '#testing/temporaryFolder.ts';
import { readServerSettings } from './settingsFile.ts';

const read = (text: string) =>
  readServerSettings(join(temporaryFolder({ 'server.json': text }), 'server.json'));

test.each(['true', '2024.10', '12345678901234567890', '["secret"]', '{}'])(
  'a server whose password is %s does not start',
  async (password) => {
    await expect(read(`{ "password": ${password} }`)).rejects.toThrow('Passwords belong in quotes');
  },
);

test.each(['"2024.10"', '""', '2024', '0', 'false', 'null'])('a password may be %s', async (password) => {
  expect(await read(`\uFEFF{ "password": ${password} }`)).toEqual({ password: JSON.parse(password) });
});

test('says what is wrong with the file, without its passwords', async () => {
  const folder = temporaryFolder();
  await expect(readServerSettings(folder)).rejects.toThrow(
    `This is a folder, not a settings file: ${folder}`,
  );
  await expect(readServerSettings(join(folder, 'none.json'))).rejects.toThrow("doesn't exist");
  await expect(read('{\n"password": secret }')).rejects.toThrow(
    /server\.json is not valid JSON: see line 2$/,
  );
});
