/*
 * Tests package details from both sides: what validation returns for good input, and the message
 * it throws for bad input. The cases start from one small valid record and change it, so a failure
 * points to the changed field.
 */
import { expect, it } from 'vitest';
import { packageJsonValue, packageMetadataStatus, validatePackageJson } from './packageDetails.ts';

/**
 * The spaces around the label are deliberate: the first test expects them to be trimmed.
 */
const details = { id: 'a', label: ' Pack ', version: '1.0.0' };
const file = { descriptionFile: 'docs/about.md', descriptionContent: '# Pack' };

// toStrictEqual tells a key set to undefined from an absent key, and callers rely on the undefined
// ones to know what to remove.
it('trims the label, and marks the unused kind of description for removal', () => {
  const common = { ...details, label: 'Pack', summary: '', author: '' };
  const noFile = { descriptionFile: undefined, descriptionContent: undefined };
  expect(validatePackageJson(details)).toStrictEqual({ ...common, description: '', ...noFile });
  expect(validatePackageJson(packageJsonValue({ ...details, ...file }))).toStrictEqual({
    ...common,
    description: undefined,
    ...file,
  });
});

it.each([
  [{ entry: 'x.js' }, '"entry" is not a package details field.'],
  [{ type: 'mode' }, 'Workshop packages use type "addon".'],
  [{ id: 'My_pack' }, 'id: use 1–48 lowercase'],
  [{ label: '  ' }, 'label: enter'],
  [{ version: '1.0' }, 'version: use three numbers'],
  [{ version: '01.0.0' }, 'Expected a stable major.minor.patch version'],
  [{ author: 3 }, 'author: enter text'],
  [{ summary: 'x'.repeat(201) }, 'summary must contain at most 200 characters'],
  [{ ...file, description: '' }, 'Use description OR descriptionFile, not both'],
  [{ ...file, descriptionFile: '../about.md' }, 'Description filename must be'],
  [{ descriptionFile: 'about.md' }, 'A description file needs its Markdown contents'],
  [{ descriptionContent: '' }, 'descriptionContent requires descriptionFile'],
])('refuses %j', (change, message) => {
  // The expected text needs to be only a part of the message, so the table can hold shortened
  // messages.
  expect(() => validatePackageJson({ ...details, ...change })).toThrow(message);
});

it('allows longer ids in object projects only, and no export before the details are set', () => {
  // 49 is one more than the usual limit of 48 and still within the 64 for object projects.
  const long = { ...details, id: 'a'.repeat(49) };
  expect(packageMetadataStatus({ ...long, format: 'zembrick.objects' })).toEqual({ ok: true, reason: '' });
  expect(packageMetadataStatus({ ...long, format: 'zembrick.vehicles' }).reason).toContain('1–48');
  expect(packageMetadataStatus({ ...details, packageConfigured: false }).ok).toBe(false);
});
