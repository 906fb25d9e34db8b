import { expect, test } from 'vitest';
import { populatePackageMetadata, readPackageMetadata } from './packageMetadataForm.tsx';

test('the form moves a description between the manifest and a file', () => {
  const controls = new Map<string, object>();
  const lookup = (id: string) => (controls.get(id) ?? controls.set(id, {}).get(id)) as HTMLInputElement;
  const identity = { id: 'pack', label: 'Pack', version: '1.0.0', summary: 'Short', author: '' };
  const project = { ...identity, description: '# Long' };
  populatePackageMetadata(project, lookup);
  expect([lookup('pack-summary-count').textContent, lookup('pack-description-file-label').hidden]).toEqual([
    '5 / 200',
    true,
  ]);
  lookup('pack-description-source').value = 'file';
  lookup('pack-description-file').value = ' ABOUT.md ';
  expect(readPackageMetadata(project, lookup)).toEqual({
    ...identity,
    descriptionFile: 'ABOUT.md',
    descriptionContent: '# Long',
  });
  lookup('pack-description-file').value = '../ABOUT.md';
  expect(() => readPackageMetadata(project, lookup)).toThrow('relative .md path');
});
