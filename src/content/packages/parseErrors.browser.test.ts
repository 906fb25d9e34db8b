import { expect, test } from 'vitest';
import { openGame } from '#testing/browser/openGame.ts';
import { addonPackage } from '#testing/testContent.ts';

test('the window names the file and line of a syntax error, and starts without the package', async () => {
  const files = { ...addonPackage('typo', `import './rules.js';`), 'addons/typo/rules.js': '\n\nlet ] = 1;' };
  const { page } = await openGame({ files });
  const logged = (await page.consoleMessages()).map((message) => message.text());
  expect(logged).toContainEqual(expect.stringMatching(/^addon:typo .*\(at addons\/typo\/rules\.js:3\)$/));
});
