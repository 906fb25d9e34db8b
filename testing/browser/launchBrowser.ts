import { type Browser, chromium } from 'playwright-core';
import { findBrowser } from '../../tools/setup/browser.mjs';
import { watchPageErrors } from './pageErrors.ts';

/** Starts a headless browser with software WebGL, and watches its pages for errors. */
export async function launchBrowser(): Promise<Browser> {
  const browser = await chromium.launch({
    executablePath: findBrowser(),
    // Only WebGL goes through the emulated GPU: the page itself is much cheaper to draw directly.
    args: [
      '--use-angle=swiftshader',
      '--enable-unsafe-swiftshader',
      '--disable-gpu-compositing',
      '--disable-gpu-rasterization',
    ],
  });
  await watchPageErrors(browser);
  return browser;
}
