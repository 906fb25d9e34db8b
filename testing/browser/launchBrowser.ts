import { type Browser, chromium } from 'playwright-core';
import { findBrowser } from '../../tools/setup/browser.mjs';
import { watchPageErrors } from './pageErrors.ts';

/** Only WebGL goes through the emulated GPU: the page itself is much cheaper to draw directly. */
export const HEADLESS_GRAPHICS_FLAGS = [
  '--use-angle=swiftshader',
  '--enable-unsafe-swiftshader',
  '--disable-gpu-compositing',
  '--disable-gpu-rasterization',
];

/** Starts a headless browser with software WebGL, and watches its pages for errors. */
export async function launchBrowser(): Promise<Browser> {
  const browser = await chromium.launch({ executablePath: findBrowser(), args: HEADLESS_GRAPHICS_FLAGS });
  await watchPageErrors(browser);
  return browser;
}
