import { type Browser, chromium } from 'playwright-core';
import { findBrowser } from '../../tools/setup/browser.mjs';
import { watchPageErrors } from './pageErrors.ts';

/** Only WebGL goes through the emulated GPU: the page itself is much cheaper to draw directly. */
const GRAPHICS_FLAGS = [
  '--use-angle=swiftshader',
  '--enable-unsafe-swiftshader',
  '--disable-gpu-compositing',
  '--disable-gpu-rasterization',
];

/**
 * For a browser that the shell starts. The shell maximises windows that are larger than the screen, by default 800 × 600,
 * and in a maximised headless window, a captured mouse never stops moving.
 */
export const HEADLESS_FLAGS = ['--headless', '--screen-info={1600x1000}', '--mute-audio', ...GRAPHICS_FLAGS];

/** Starts a headless browser with software WebGL, and watches its pages for errors. */
export async function launchBrowser(flags: readonly string[] = []): Promise<Browser> {
  const args = [...GRAPHICS_FLAGS, ...flags];
  const browser = await chromium.launch({ executablePath: findBrowser(), args });
  await watchPageErrors(browser);
  return browser;
}
