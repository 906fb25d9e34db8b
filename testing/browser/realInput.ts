// Key and mouse events sent to the program's display. Browser automation delivers its events to the page, past the
// browser; these reach the browser first, which keeps some from the page and acts on others itself.
import { execFile } from 'node:child_process';
import { setTimeout as sleep } from 'node:timers/promises';
import { promisify } from 'node:util';
import type { Locator, Page } from 'playwright-core';
import type { StartedProgram } from './startProgram.ts';

const BUTTONS = { left: 1, right: 3, back: 8 };
/** `xdotool` holds each key for half of this, like a person: the browser also acts on the release. */
const KEY_DELAY_MS = 400;
const POLL_INTERVAL_MS = 50;
/** It only catches hangs, also on a busy machine. */
const TIMEOUT_MS = 180_000;

export interface RealInput {
  /** Presses a key or a combination by its X names, such as "Escape" or "alt+Left". */
  press(keys: string): Promise<void>;
  click(target: Locator, button?: keyof typeof BUTTONS): Promise<void>;
  /** Clicks where the pointer is. */
  clickHere(button?: keyof typeof BUTTONS): Promise<void>;
  moveMouse(dx: number, dy: number): Promise<void>;
  /** Runs in the page, without a closure. Playwright's `evaluate` would count as a click of the user. */
  read<Result>(callback: () => Result): Promise<Result>;
  waitFor(condition: () => unknown): Promise<void>;
}

const run = promisify(execFile);

/** Controls a window of a program that was started with `ownDisplay`. */
export async function realInput(page: Page, { display }: StartedProgram): Promise<RealInput> {
  const xdotool = async (...values: (string | number)[]): Promise<string> => {
    const { stdout } = await run('xdotool', values.map(String), { env: { ...process.env, ...display } });
    return stdout.trim();
  };
  const session = await page.context().newCDPSession(page);
  // Playwright makes every page believe that it has the focus.
  await session.send('Emulation.setFocusEmulationEnabled', { enabled: false });
  const evaluate = async (expression: string) => {
    const { result, exceptionDetails } = await session.send('Runtime.evaluate', {
      expression,
      returnByValue: true,
      awaitPromise: true,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description);
    return result.value;
  };
  const input: RealInput = {
    press: async (keys) => void (await xdotool('key', '--delay', KEY_DELAY_MS, keys)),
    async click(target, button) {
      const box = await target.boundingBox();
      if (!box) throw new Error(`${target} is not visible`);
      // The browser drops clicks on a page that it hasn't drawn yet.
      await input.waitFor(() => performance.getEntriesByType('paint').length > 0);
      const [left, top] = await input.read(() => [
        screenX + outerWidth - innerWidth,
        screenY + outerHeight - innerHeight,
      ]);
      const [x, y] = [left + box.x + box.width / 2, top + box.y + box.height / 2];
      await xdotool('mousemove', Math.round(x), Math.round(y));
      await input.clickHere(button);
    },
    clickHere: async (button = 'left') => void (await xdotool('click', BUTTONS[button])),
    moveMouse: async (dx, dy) => void (await xdotool('mousemove_relative', '--', dx, dy)),
    read: (callback) => evaluate(`(${callback})()`),
    async waitFor(condition) {
      const deadline = performance.now() + TIMEOUT_MS;
      while (!(await evaluate(`Boolean((${condition})())`))) {
        if (performance.now() > deadline) throw new Error(`Never true: ${condition}`);
        await sleep(POLL_INTERVAL_MS);
      }
    },
  };
  return input;
}
