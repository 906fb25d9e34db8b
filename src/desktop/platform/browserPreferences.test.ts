import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '#testing/temporaryFolder.ts';
import { disableOffers } from './browserPreferences.ts';

test.each([
  ['a new profile', undefined, '{"credentials_enable_service":false,"translate":{"enabled":false}}'],
  [
    'a used profile',
    '{"browser":{"zoom":1},"credentials_enable_service":false}',
    '{"browser":{"zoom":1},"credentials_enable_service":false,"translate":{"enabled":false}}',
  ],
  ['a damaged profile', '{"browser":', '{"browser":'],
])('the browser offers neither to save passwords nor to translate with %s', (_name, before, after) => {
  const profile = temporaryFolder();
  const path = join(profile, 'Default/Preferences');
  if (before !== undefined) {
    mkdirSync(join(profile, 'Default'));
    writeFileSync(path, before);
  }
  disableOffers(profile);
  expect(readFileSync(path, 'utf8')).toBe(after);
});
