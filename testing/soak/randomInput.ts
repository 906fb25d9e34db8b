// Random input that repeats with its seed.
import type { Page } from 'playwright-core';
import { mulberry32 } from '#core/random.ts';

/**
 * Handed to `findControl` as an argument, because a function evaluated in the page can't reach
 * constants of this module.
 */
const CONTROLS =
  'button, summary, a[href], input, select, textarea, [role="tab"], [role="option"], [tabindex]';
const MODIFIERS = ['Shift', 'Control', 'Alt'];
const KEYS = [
  ...Array.from('ABCDEFGHIJKLMNOPQRSTUVWXYZ', (letter) => `Key${letter}`),
  ...Array.from('0123456789', (digit) => `Digit${digit}`),
  'ArrowUp',
  'ArrowDown',
  'ArrowLeft',
  'ArrowRight',
  'PageUp',
  'PageDown',
  'Home',
  'End',
  'Insert',
  'Escape',
  'Enter',
  'Tab',
  'Space',
  'Backspace',
  'Delete',
  'Backquote',
  'Minus',
  'Equal',
  'Comma',
  'F1',
  'F2',
  'F3',
  'F4',
  'F6',
  'F7',
  'F8',
  'F9',
  'F10',
];
/**
 * Awkward values for whatever parses them: as a number, `1e309` overflows to Infinity and the
 * blanks become 0, while `__proto__` as a key of a plain object reaches its prototype.
 */
const TEXTS = [
  '-1',
  '0',
  '1e309',
  '  ',
  '99999999999',
  '<b>x</b>',
  'карта 🙂',
  '/help',
  '__proto__',
  '"',
  'NaN',
];
const SIZES = [
  [1280, 800],
  [1920, 1080],
  [800, 500],
  [480, 270],
  [320, 640],
  [1, 1],
] as const;

/** How often each kind of event happens, relative to the others. */
const KINDS = {
  control: 30,
  key: 25,
  click: 12,
  drag: 8,
  wheel: 6,
  hold: 6,
  text: 5,
  doubleClick: 4,
  move: 4,
  resize: 1,
};

/**
 * If the length of a run isn't a multiple of this, its last events, nine at most, go without a
 * check.
 */
const EVENTS_A_CHECK = 10;
/** "NaN" and "null" are left out: the first is typed, and the second is in package files. */
const SYMPTOM = /.*(undefined|\[object |Cannot (read|set) prop|is not (a function|iterable|defined)).*/;

type Position = readonly [x: number, y: number];
type MouseButton = 'left' | 'right' | 'middle';

/**
 * All choices come from one generator, and how many numbers an event takes never depends on the
 * page. A seed therefore repeats the same kinds, keys and texts even if the page responds at a
 * different speed. What a position hits, or which control is found, still depends on the page at
 * that moment.
 */
export class RandomInput {
  /** The latest events, for the report of a failure. */
  readonly recent: string[] = [];
  readonly #page: Page;
  readonly #random: () => number;
  readonly #touch: boolean;

  /** With `touch`, fingers tap and drag instead of the mouse. */
  constructor(page: Page, seed: number, touch = false) {
    this.#page = page;
    this.#random = mulberry32(seed);
    this.#touch = touch;
  }

  /**
   * A second call goes on with the random sequence instead of repeating it. The first event or
   * check that fails ends the run by rejecting.
   */
  async run(events: number): Promise<void> {
    for (let n = 1; n <= events; n++) {
      await this.#event();
      if (n % EVENTS_A_CHECK === 0) await this.#checkTexts();
    }
  }

  /** Finds errors that the page caught and shows to the player, and values that it failed to format. */
  async #checkTexts(): Promise<void> {
    // The page may be loading.
    const text = await this.#page
      .locator('body')
      .innerText()
      .catch(() => '');
    // Without the `s` flag, `.*` stops at line breaks, so the symptom is the whole line of text
    // around the suspicious word. No match gives null, which the empty array turns into undefined.
    const [symptom] = text.match(SYMPTOM) ?? [];
    if (symptom) throw new Error(`The page shows "${symptom}"`);
  }

  async #event(): Promise<void> {
    // Each name is repeated by its weight. The weights add up to 101, so an even pick gives
    // `control` a chance of 30 in 101 and `resize` 1 in 101.
    const kinds = Object.entries(KINDS).flatMap(([kind, weight]) => Array<string>(weight).fill(kind));
    const kind = this.#pick(kinds) as keyof typeof KINDS;
    // Positions, button and key are drawn for every event, even if its kind ignores them, so a
    // kind can begin or stop using one without shifting the rest of the sequence.
    const [x, y, toX, toY] = [this.#at('width'), this.#at('height'), this.#at('width'), this.#at('height')];
    const { mouse, keyboard } = this.#page;
    const button = this.#pick(['left', 'left', 'left', 'right', 'middle'] as const);
    const key = this.#key();
    switch (kind) {
      case 'control':
        return this.#clickControl();
      case 'key':
        return this.#do(`press ${key}`, () => keyboard.press(key));
      case 'click':
        return this.#do(`click ${button} ${x},${y}`, () => this.#click(x, y, button));
      case 'doubleClick':
        return this.#do(`double click ${x},${y}`, () => mouse.dblclick(x, y));
      case 'move':
        return this.#do(`move to ${x},${y}`, () => mouse.move(x, y, { steps: 3 }));
      case 'wheel':
        // The distance is the difference between two random heights, so it scrolls up about as
        // often as down: from y = 500 to 200 it is -300.
        return this.#do(`wheel ${toY - y}`, () => mouse.wheel(0, toY - y));
      case 'text': {
        const text = this.#pick(TEXTS);
        return this.#do(`type ${text}`, () => keyboard.insertText(text));
      }
      case 'resize': {
        const [width, height] = this.#pick(SIZES);
        // Read before the change, to have a size to go back to after 1×1. Other sizes stay, and
        // `#at` then draws positions within them.
        const previous = this.#page.viewportSize();
        await this.#do(`resize to ${width}×${height}`, () => this.#page.setViewportSize({ width, height }));
        // No event hits anything at that size.
        if (width === 1 && previous) await this.#page.setViewportSize(previous);
        return;
      }
      case 'hold':
        // The delay is the time between key down and key up, so the key stays down over several
        // frames.
        return this.#do(`hold ${key}`, () => keyboard.press(key, { delay: 200 }));
      case 'drag':
        return this.#do(`drag ${button} ${x},${y} to ${toX},${toY}`, () =>
          this.#touch ? this.#swipe([x, y], [toX, toY]) : this.#drag([x, y], [toX, toY], button),
        );
    }
  }

  #click(x: number, y: number, button: MouseButton = 'left'): Promise<void> {
    return this.#touch ? this.#page.touchscreen.tap(x, y) : this.#page.mouse.click(x, y, { button });
  }

  async #drag(from: Position, to: Position, button: MouseButton): Promise<void> {
    const { mouse } = this.#page;
    // `mouse.down` takes no position and presses wherever the mouse is, so the move must come
    // first.
    await mouse.move(...from);
    await mouse.down({ button });
    await mouse.move(...to, { steps: 4 });
    await mouse.up({ button });
  }

  /**
   * Playwright's touchscreen can only tap, so a swipe is sent through the DevTools protocol, which
   * needs a Chromium browser.
   */
  async #swipe(from: Position, to: Position): Promise<void> {
    const devtools = await this.#page.context().newCDPSession(this.#page);
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...points: Position[]) =>
      devtools.send('Input.dispatchTouchEvent', { type, touchPoints: points.map(([x, y]) => ({ x, y })) });
    await touch('touchStart', from);
    // A stop halfway, so that the page sees movement and not just a jump: from 100,100 to 300,200
    // it is at 200,150.
    await touch('touchMove', [(from[0] + to[0]) / 2, (from[1] + to[1]) / 2]);
    await touch('touchMove', to);
    // No points means that no finger is left on the screen.
    await touch('touchEnd');
    await devtools.detach();
  }

  /** Clicks the middle of a visible control, which random positions seldom hit. */
  async #clickControl(): Promise<void> {
    // Drawn before the page is asked, so that it uses up one number even if nothing is found.
    const chance = this.#random();
    // The evaluation fails if the page navigates meanwhile. The event is then skipped, and isn't
    // in `recent`.
    const found = await this.#page.evaluate(findControl, [CONTROLS, chance] as const).catch(() => undefined);
    if (!found) return;
    const { x, y, label } = found;
    await this.#do(`click "${label}" ${Math.round(x)},${Math.round(y)}`, () => this.#click(x, y));
  }

  async #do(description: string, event: () => Promise<void>): Promise<void> {
    // Recorded before it happens, so an event that fails is the last one in the report.
    this.recent.push(description);
    if (this.recent.length > 40) this.recent.shift();
    await event();
  }

  #key(): string {
    // One key in five gets a single modifier, in the form that Playwright takes, such as
    // `Shift+KeyA`.
    const modifiers = this.#random() < 0.2 ? [this.#pick(MODIFIERS)] : [];
    return [...modifiers, this.#pick(KEYS)].join('+');
  }

  #at(side: 'width' | 'height'): number {
    // Whole pixels from 0 to the size minus 1. Without a viewport size the result is 0.
    return Math.floor(this.#random() * (this.#page.viewportSize()?.[side] ?? 1));
  }

  #pick<Value>(values: readonly Value[]): Value {
    return values[Math.floor(this.#random() * values.length)] as Value;
  }
}

/** Escape, as the browser treats it: a captured mouse is released, and the page doesn't see the key. */
export async function pressEscape(page: Page): Promise<void> {
  const isCaptured = await page.evaluate(() => {
    const isCaptured = document.pointerLockElement !== null;
    document.exitPointerLock();
    return isCaptured;
  });
  // After a release the key isn't sent, or the page would handle an Escape that a player's browser
  // keeps to itself.
  if (!isCaptured) await page.keyboard.press('Escape');
  // The browser releases the mouse asynchronously, and the page needs time to respond to either.
  await page.waitForTimeout(300);
}

/** Runs in the page, so it has no closure. */
function findControl([selector, chance]: readonly [string, number]) {
  const spots = [...document.querySelectorAll<HTMLElement>(selector)].flatMap((element) => {
    const { left, top, width, height } = element.getBoundingClientRect();
    const [x, y] = [left + width / 2, top + height / 2];
    // The topmost element there, or null outside the viewport. Controls that are scrolled away or
    // covered, for example by a dialog, drop out, while a hit on a control's own child counts.
    const hit = document.elementFromPoint(x, y);
    // `||` rather than `??`, so that an empty label or text also falls through to the next choice.
    const label = (element.ariaLabel || element.textContent || element.id || element.tagName).trim();
    return hit && element.contains(hit) ? [{ x, y, label: label.slice(0, 40) }] : [];
  });
  // With 7 spots, a chance of 0.5 gives index 3. Without spots the result is undefined, and the
  // caller does nothing.
  return spots[Math.floor(chance * spots.length)];
}
