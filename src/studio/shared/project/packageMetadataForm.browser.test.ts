import { expect, test } from 'vitest';
import { openSourcePage } from '#testing/browser/sourcePage.ts';

test('the form moves a description into a file, and previews only valid details', async ({
  onTestFinished,
}) => {
  const { page, close } = await openSourcePage();
  onTestFinished(close);
  await page.evaluate(`(async () => {
    const { render } = await import('/node_modules/preact/dist/preact.mjs');
    const form = await import('/src/studio/shared/project/packageMetadataForm.tsx');
    const find = (id) => document.getElementById(id);
    const project = { id: 'pack', label: 'Pack', version: '1.0.0', summary: 'Short', description: '[More](more.md)' };
    render(form.packageMetadataMarkup(), document.body);
    form.populatePackageMetadata(project, find);
    document.body.addEventListener('input', () => form.refreshPackageMetadataForm(find));
    form.bindPackageMetadataPreview(() => project, find, (problem) => (document.title = problem));
    Object.assign(globalThis, { project, read: () => form.readPackageMetadata(project, find) });
  })()`);
  const fileName = page.getByLabel('Markdown filename');
  const preview = page.locator('#pack-description-preview');
  expect([await page.textContent('#pack-summary-count'), await fileName.isVisible()]).toEqual([
    '5 / 200',
    false,
  ]);

  await page.getByLabel('Description storage').selectOption('Packaged Markdown file');
  await fileName.fill('../ABOUT.md');
  await preview.locator('summary').click();
  await expect.poll(() => page.title()).toMatch('relative .md path');
  await preview.locator('summary').click();
  await fileName.fill(' ABOUT.md ');
  await preview.locator('summary').click();
  await expect
    .poll(() => preview.getByRole('link').getAttribute('href'))
    .toMatch(/\/addons\/pack\/more\.md$/);
  expect(await page.evaluate('project')).toMatchObject({ description: '[More](more.md)' });
  expect(await page.evaluate('read()')).toEqual({
    id: 'pack',
    label: 'Pack',
    version: '1.0.0',
    summary: 'Short',
    author: '',
    descriptionFile: 'ABOUT.md',
    descriptionContent: '[More](more.md)',
  });
});
