import { expect, test } from 'vitest';
import { browserDataFolder } from './browserDataFolder.ts';

test.each([
  ['/usr/bin/chromium', /^\/home\/ada\/\.config\/Zembrick$/],
  ['/snap/bin/chromium', /^\/home\/ada\/snap\/chromium\/common\/Zembrick \w{8}$/],
  [
    '/var/lib/flatpak/exports/bin/com.google.Chrome',
    /^\/home\/ada\/\.var\/app\/com\.google\.Chrome\/data\/Zembrick \w{8}$/,
  ],
])('%s stores each profile separately where it may write', (browser, expected) => {
  const folder = browserDataFolder(browser, '/home/ada/.config/Zembrick', '/home/ada');
  expect(folder).toMatch(expected);
  expect(browserDataFolder(browser, '/elsewhere/Zembrick', '/home/ada')).not.toBe(folder);
});
