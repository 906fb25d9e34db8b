import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '#testing/temporaryFolder.ts';
import { disablePasswordSaving } from './browserPreferences.ts';

test.each([
  ['a new profile', undefined, '{"credentials_enable_service":false}'],
  [
    'a used profile',
    '{"browser":{"zoom":1},"credentials_enable_service":true}',
    '{"browser":{"zoom":1},"credentials_enable_service":false}',
  ],
  ['a damaged profile', '{"browser":', '{"browser":'],
])('the browser saves no passwords in %s', (_name, before, after) => {
  const profile = temporaryFolder();
  const path = join(profile, 'Default/Preferences');
  if (before !== undefined) {
    mkdirSync(join(profile, 'Default'));
    writeFileSync(path, before);
  }
  disablePasswordSaving(profile);
  expect(readFileSync(path, 'utf8')).toBe(after);
});
