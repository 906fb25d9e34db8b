import { type Browser, chromium } from 'playwright-core';
import { findBrowser } from '../../tools/setup/browser.mjs';
import { watchPageErrors } from './pageErrors.ts';

/** Starts a headless browser with software WebGL, and watches its pages for errors. */
export async function launchBrowser(): Promise<Browser> {
  const browser = await chromium.launch({
    executablePath: findBrowser(),
    args: ['--use-angle=swiftshader', '--enable-unsafe-swiftshader'],
  });
  await watchPageErrors(browser);
  return browser;
}
