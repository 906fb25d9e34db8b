import { expect, test } from 'vitest';
import { expectPageErrors } from '#testing/browser/pageErrors.ts';
import { openSourcePage } from '#testing/browser/sourcePage.ts';

const text = `# <b>Fish</b>
- [more](https://example.com/) and *less*

![A fish](fish.png) ![](gone.png)`;

test('a description shows text, links and images, and never markup', async () => {
  expectPageErrors(/addons\/fish\/(fish|gone)\.png/);
  const { page, close } = await openSourcePage();
  try {
    await page.evaluate(`(async () => {
      const { renderPackageDescription } = await import('/src/client/menu/addons/renderDescription.ts');
      const record = { directory: 'addons', folder: 'fish' };
      document.body.innerHTML = 'before';
      renderPackageDescription(document.body, ${JSON.stringify(text)}, record);
    })()`);
    expect(await page.innerHTML('h1')).toBe('&lt;b&gt;Fish&lt;/b&gt;');
    expect(await page.innerHTML('li')).toBe(
      '<a href="https://example.com/" target="_blank" rel="noopener noreferrer">more</a> and <em>less</em>',
    );
    // Neither file exists.
    await expect.poll(() => page.locator('img').count()).toBe(0);
    expect(await page.innerHTML('p')).toBe('A fish Image unavailable');
    expect(await page.innerText('body')).not.toContain('before');
  } finally {
    await close();
  }
});
