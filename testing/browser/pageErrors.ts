// Collects uncaught exceptions, console errors and failed requests of every watched browser.
import type { Browser, BrowserContext, ConsoleMessage } from 'playwright-core';

const errors: string[] = [];
const expected: RegExp[] = [];

/** Lets errors that match pass: in the current test, or in the whole file when called outside a test. */
export function expectPageErrors(...patterns: readonly RegExp[]): void {
  expected.push(...patterns);
}

/** Returns the errors collected since the last call. */
export const takePageErrors = (): string[] => errors.splice(0);

/** Returns the patterns named since the last call. */
export const takeExpectedErrors = (): RegExp[] => expected.splice(0);

/** How long a page may take for anything that a test waits for. It only catches hangs, also on a busy machine. */
const TIMEOUT_MS = 180_000;

/** Watches all pages of a browser, present and future, and sets their default timeout. */
export async function watchPageErrors(browser: Browser): Promise<void> {
  browser.on('context', watchContext);
  for (const context of browser.contexts()) {
    watchContext(context);
    // A browser that was running already has a history.
    for (const page of context.pages()) {
      (await page.pageErrors()).forEach(onException);
      (await page.consoleMessages()).forEach(onConsole);
    }
  }
}

function watchContext(context: BrowserContext): void {
  context.setDefaultTimeout(TIMEOUT_MS);
  context.on('weberror', (event) => onException(event.error()));
  context.on('console', onConsole);
  context.on('response', (response) => {
    if (response.status() >= 400) errors.push(`HTTP ${response.status()}: ${response.url()}`);
  });
  context.on('requestfailed', (request) => {
    const reason = request.failure()?.errorText;
    // Closing or leaving a page aborts its requests.
    if (reason !== 'net::ERR_ABORTED') errors.push(`Request failed (${reason}): ${request.url()}`);
  });
}

function onException(error: Error): void {
  errors.push(`Uncaught: ${error.stack || error.message}`);
}

function onConsole(message: ConsoleMessage): void {
  if (message.type() === 'error') errors.push(`Console: ${message.text()} (${message.location().url})`);
}
