// Device input with real keyboard and mouse events in a browser.
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, describe, expect, it, test } from 'vitest';
import { openSourcePage } from '#testing/browser/sourcePage.ts';
import type { DeviceInput } from './deviceInput.ts';

declare global {
  var device: DeviceInput;
  var endInput: () => void;
  /** The callbacks that the page received. */
  var told: string[];
}

let page: Page;
let close: () => Promise<void>;
let address: string;

/** Opens a page with a game canvas and a text field below it. */
async function open(legacy = false): Promise<void> {
  await page.goto(address);
  await page.evaluate(`import('/src/client/input/deviceInput.ts').then(({ DeviceInput }) => {
    globalThis.device = new DeviceInput();
  })`);
  await page.evaluate((withoutRefusals) => {
    document.body.innerHTML = '<canvas width="400" height="300"></canvas><br><input id="text">';
    globalThis.told = [];
    const tell = (what: string) => () => void told.push(what);
    device.worldPlaying = () => true;
    globalThis.endInput = device.init(document.querySelector('canvas') as HTMLCanvasElement, {
      onLockLost: tell('lost'),
      onLockAcquired: tell('acquired'),
      ...(!withoutRefusals && { onLockRefused: tell('refused') }),
    });
    document.querySelector('canvas')?.addEventListener('mousedown', () => {
      if (!device.locked) device.requestLock();
    });
  }, legacy);
}

const state = () =>
  page.evaluate(() => {
    const { mouseDX, mouseDY, wheel, clicked, mouseHeld, rightHeld, lockPhase, entryNeeded } = device;
    return {
      down: [...device.down],
      pressed: [...device.pressed],
      mouse: [mouseDX, mouseDY],
      wheel,
      clicked,
      mouseHeld,
      rightHeld,
      lockPhase,
      entryNeeded,
      told: [...told],
    };
  });
const endFrame = () => page.evaluate(() => device.endFrame());

/** Clicks the canvas to take the pointer lock, and waits for the pointer to settle. */
async function capture(): Promise<void> {
  await page.mouse.click(100, 100);
  await page.waitForFunction(() => device.lockPhase === 'locked' && performance.now() > device.settledAt);
  await endFrame();
}
const leave = () =>
  page.evaluate(async () => {
    document.exitPointerLock();
    while (device.locked || device.lockPhase === 'locked') await new Promise((done) => setTimeout(done, 5));
  });

beforeAll(async () => {
  const source = await openSourcePage();
  address = source.page.url();
  close = source.close;
  // A kind of browser context that can open a second window.
  const context = await source.page.context().browser()?.newContext();
  page = (await context?.newPage()) ?? source.page;
});
afterAll(() => close());
beforeEach(() => open());

describe('keys', () => {
  it('are pressed once and held until they are released', async () => {
    await page.keyboard.down('KeyW');
    await page.keyboard.down('KeyW');
    await page.keyboard.press('Space');
    expect(await state()).toMatchObject({ down: ['KeyW'], pressed: ['KeyW', 'Space'] });
    await endFrame();
    await page.keyboard.down('KeyW');
    expect(await state()).toMatchObject({ down: ['KeyW'], pressed: [] });
    await page.keyboard.up('KeyW');
    expect(await state()).toMatchObject({ down: [] });
  });

  it('that were consumed are ignored until they are released', async () => {
    await page.evaluate(() => {
      device.onUiKey = ({ code }) => code === 'Tab';
      device.onDevicePress = (code) => code === 'KeyG';
    });
    for (const key of ['Tab', 'KeyG', 'KeyG', 'KeyW']) await page.keyboard.down(key);
    expect(await state()).toMatchObject({ down: ['KeyW'], pressed: ['KeyW'] });
    await page.keyboard.up('KeyG');
    await page.evaluate(() => {
      device.onDevicePress = undefined;
    });
    await page.keyboard.down('KeyG');
    expect(await state()).toMatchObject({ down: ['KeyW', 'KeyG'] });
  });

  it('type in text fields and do nothing else there', async () => {
    await page.keyboard.down('KeyW');
    await page.focus('#text');
    await page.keyboard.type('was');
    expect(await state()).toMatchObject({ down: [], pressed: [] });
    expect(await page.inputValue('#text')).toBe('was');
    await page.evaluate(() => {
      device.onDevicePress = (code) => void told.push(code);
    });
    await page.keyboard.press('KeyX');
    await page.keyboard.press('Escape');
    expect(await state()).toMatchObject({ pressed: ['Escape'], told: ['Escape'] });
  });

  it('have their browser default prevented during play, except the exit keys', async () => {
    const kept = async () => {
      await page.evaluate(() => {
        globalThis.told = [];
        const note = (event: KeyboardEvent) => event.defaultPrevented && told.push(event.code);
        document.body.onkeydown = note;
      });
      for (const key of ['Space', 'Tab', 'Escape', 'F11', 'F1']) await page.keyboard.press(key);
      return page.evaluate(() => told);
    };
    expect(await kept()).toEqual(['Space', 'Tab', 'F1']);
    await page.evaluate(() => {
      device.ui = true;
    });
    expect(await kept()).toEqual([]);
  });

  it.each([
    ['the second of two Shift keys', ['ShiftLeft', 'ShiftRight'], 'ShiftRight', false, []],
    ['one Shift key of two', ['ShiftLeft', 'ShiftRight'], 'ShiftRight', true, ['ShiftLeft']],
    ['Command', ['KeyW', 'MetaLeft'], 'MetaLeft', false, []],
  ])('without a keyup event are released with %s', async (_, held, released, shiftKey, left) => {
    await page.evaluate(
      ([codes, code, shift]) => {
        for (const down of codes) window.dispatchEvent(new KeyboardEvent('keydown', { code: down }));
        window.dispatchEvent(new KeyboardEvent('keyup', { code, shiftKey: shift }));
      },
      [held, released, shiftKey] as const,
    );
    expect((await state()).down).toEqual(left);
  });
});

describe('a window that loses the focus', () => {
  it('lets go of keys and buttons, and of the mouse', async () => {
    const browser = page.context();
    // Otherwise focus emulation makes every page report focus.
    const focus = await browser.newCDPSession(page);
    await focus.send('Emulation.setFocusEmulationEnabled', { enabled: false });
    await page.bringToFront();
    await capture();
    await page.keyboard.down('KeyW');
    await page.mouse.down();
    expect(await state()).toMatchObject({ down: ['KeyW'], mouseHeld: true });

    const second = await browser.newPage();
    await second.bringToFront();
    await expect.poll(state).toMatchObject({ down: [], pressed: [], mouseHeld: false, lockPhase: 'idle' });
    expect((await state()).told).toEqual(['acquired', 'lost']);
    await second.close();
    await page.bringToFront();
    await expect.poll(() => page.evaluate(() => device.unfocused)).toBe(false);

    // The key is still physically held: it registers again only after a release.
    await page.keyboard.down('KeyW');
    expect(await state()).toMatchObject({ down: [], pressed: [] });
    await page.keyboard.up('KeyW');
    await page.keyboard.down('KeyW');
    expect(await state()).toMatchObject({ down: ['KeyW'], pressed: ['KeyW'] });
    await page.mouse.up();
    await page.keyboard.up('KeyW');
    await focus.send('Emulation.setFocusEmulationEnabled', { enabled: true });
  });
});

describe('the mouse', () => {
  it('turns the view only while it is captured, also in a small window', async () => {
    await page.setViewportSize({ width: 160, height: 120 });
    await page.mouse.move(10, 10);
    await page.mouse.move(90, 90);
    expect((await state()).mouse).toEqual([0, 0]);
    await capture();
    await page.mouse.move(130, 100);
    await page.mouse.move(600, 90);
    await expect.poll(async () => (await state()).mouse).toEqual([500, -10]);
    await endFrame();
    await page.evaluate(() => {
      device.ui = true;
    });
    await page.mouse.move(0, 0);
    expect((await state()).mouse).toEqual([0, 0]);
    await page.setViewportSize({ width: 1280, height: 720 });
  });

  it('does not turn it by what the system does to the pointer when the capture begins and ends', async () => {
    const moved = page.evaluate(async () => {
      await new Promise((resolve) => document.addEventListener('pointerlockchange', resolve, { once: true }));
      const move = (movementX: number, steps = 1) => {
        const coalescedEvents = Array.from(
          { length: steps },
          () => new PointerEvent('pointermove', { movementX: movementX / steps }),
        );
        window.dispatchEvent(new PointerEvent('pointermove', { movementX, coalescedEvents }));
      };
      for (const distance of [-640, 4, 900]) move(distance);
      const atOnce = device.mouseDX;
      device.settledAt = 0;
      // What the player moved during a long frame.
      move(450, 3);
      const settled = device.mouseDX;
      // The player's own long move counts a moment later.
      move(300);
      const inDoubt = device.mouseDX;
      await new Promise((resolve) => setTimeout(resolve));
      const certain = device.mouseDX;
      window.dispatchEvent(new Event('blur'));
      move(100);
      return [atOnce, settled, inDoubt, certain, device.mouseDX];
    });
    await page.mouse.click(100, 100);
    expect(await moved).toEqual([4, 454, 454, 754, 0]);
  });

  it('clicks, holds and scrolls', async () => {
    await capture();
    await page.mouse.down();
    await page.mouse.down({ button: 'right' });
    for (const notch of [100, 300, 20]) await page.mouse.wheel(0, notch);
    await page.mouse.wheel(50, 0);
    await expect.poll(state).toMatchObject({ clicked: true, mouseHeld: true, rightHeld: true, wheel: 3 });
    await endFrame();
    await page.mouse.up();
    expect(await state()).toMatchObject({ clicked: false, mouseHeld: false, rightHeld: true, wheel: 0 });
    await page.mouse.up({ button: 'right' });
    await page.mouse.wheel(0, -100);
    await expect.poll(state).toMatchObject({ rightHeld: false, wheel: -1 });
  });

  it('offers every press to the interface first', async () => {
    await capture();
    await page.evaluate(() => {
      device.onDevicePress = (code) => told.push(`"${code}"`);
    });
    await page.mouse.down();
    await page.mouse.up();
    await page.mouse.click(100, 100, { button: 'middle' });
    await page.mouse.wheel(0, -100);
    await expect.poll(state).toMatchObject({
      clicked: false,
      mouseHeld: false,
      wheel: 0,
      told: ['acquired', '"MouseLeft"', '""', '"WheelUp"'],
    });
  });
});

describe('the pointer lock', () => {
  it('that the browser ends is a loss, with everything let go; one that the page ends is none', async () => {
    await capture();
    await page.keyboard.down('KeyW');
    await leave();
    expect(await state()).toMatchObject({ down: [], lockPhase: 'idle', told: ['acquired', 'lost'] });
    await page.keyboard.up('KeyW');

    await capture();
    await page.evaluate(() => device.exitLock());
    await page.waitForFunction(() => !device.locked);
    expect((await state()).told).toEqual(['acquired', 'lost', 'acquired']);
  });

  it.each([
    [false, ['changed', 'changed']],
    [true, ['changed', 'lost', 'changed']],
  ])('that is granted when no longer wanted is released (legacy callbacks: %s)', async (legacy, events) => {
    await open(legacy);
    await page.evaluate(() => {
      device.canvas?.addEventListener('mousedown', () => device.exitLock());
      document.addEventListener('pointerlockchange', () => told.push('changed'));
    });
    await page.mouse.click(100, 100);
    await expect.poll(state).toMatchObject({ lockPhase: 'idle', entryNeeded: false, told: events });
    expect(await page.evaluate(() => device.locked)).toBe(false);
  });

  it('is requested again for a while after a refusal, then needs one click', async () => {
    const phases = await page.evaluate(async () => {
      const canvas = device.canvas as HTMLElement;
      const refusals: (() => void)[] = [];
      let asked: (() => void) | undefined;
      canvas.requestPointerLock = () =>
        new Promise((_, refuse) => {
          refusals.push(() => refuse(new Error('not now')));
          asked?.();
        });
      const refuse = async (request: number) => {
        refusals[request]?.();
        await new Promise((done) => setTimeout(done));
        return `${device.lockPhase}${device.entryNeeded ? ', with a prompt' : ''}`;
      };
      device.requestLock();
      device.requestLock();
      const seen = { older: await refuse(0), first: await refuse(1), repeated: '' };
      if (refusals.length < 3) await new Promise<void>((done) => (asked = done));
      device.retryUntil = 0;
      seen.repeated = await refuse(2);
      document.dispatchEvent(new Event('pointerlockerror'));
      return seen;
    });
    expect(phases).toEqual({
      older: 'requesting',
      first: 'waiting, with a prompt',
      repeated: 'idle, with a prompt',
    });
    expect((await state()).told).toEqual(['refused']);
    await page.evaluate(() => Reflect.deleteProperty(device.canvas as HTMLElement, 'requestPointerLock'));
    await capture();
    expect(await state()).toMatchObject({ entryNeeded: false, told: ['refused', 'acquired'] });
  });

  it('waits until Escape is released and an earlier lock has ended', async () => {
    await capture();
    await page.keyboard.down('Escape');
    await page.evaluate(() => {
      device.exitLock();
      device.requestLock();
    });
    await page.waitForFunction(() => !device.locked);
    expect(await state()).toMatchObject({ lockPhase: 'waiting', entryNeeded: false });
    await page.keyboard.up('Escape');
    await expect.poll(state).toMatchObject({ lockPhase: 'locked', told: ['acquired', 'acquired'] });
  });

  it('follows an Escape that resumes play, also if the browser keeps its release from the page', async () => {
    await page.evaluate(() => {
      device.onDevicePress = () => {
        device.requestLock();
        return true;
      };
      // The browser acts on the key too, unless that is prevented: when busy, it ends the lock that it has just granted.
      for (const type of ['keydown', 'keyup']) {
        window.addEventListener(type, (event) => event.defaultPrevented && told.push(type));
      }
    });
    await page.keyboard.press('Escape');
    await expect.poll(state).toMatchObject({ lockPhase: 'locked', told: ['keydown', 'keyup', 'acquired'] });
    await page.evaluate(() => device.exitLock());
    await page.waitForFunction(() => !device.locked);
    await page.keyboard.down('Escape');
    await expect.poll(state).toMatchObject({ lockPhase: 'locked' });
    await page.keyboard.up('Escape');
  });

  it.each([
    ['the window loses the focus while Escape is held', { keys: ['Escape'], event: 'blur' }],
    ['a new lock ends before it was reported', { keys: [], event: 'pointerlockchange' }],
  ])('needs one click when %s', async (_, { keys, event }) => {
    for (const key of keys) await page.keyboard.down(key);
    await page.evaluate(async (type) => {
      const canvas = device.canvas as HTMLElement;
      canvas.requestPointerLock = () => Promise.resolve();
      device.requestLock();
      await new Promise((done) => setTimeout(done));
      document.dispatchEvent(new Event(type, { bubbles: true }));
    }, event);
    expect(await state()).toMatchObject({ lockPhase: 'idle', entryNeeded: true, told: ['refused'] });
    for (const key of keys) await page.keyboard.up(key);
  });

  it('reports every unlock to legacy callbacks', async () => {
    await open(true);
    await capture();
    await page.evaluate(() => device.exitLock());
    await expect.poll(async () => (await state()).told).toEqual(['acquired', 'lost']);
  });

  it('is not needed on a touch screen', async () => {
    const looks = await page.evaluate(() => {
      device.touchActive = true;
      device.requestLock();
      const { lockless, looking, wantsLock } = device;
      window.dispatchEvent(new PointerEvent('pointermove', { movementX: 9 }));
      device.onFocusLost = () => void told.push('focus');
      window.dispatchEvent(new Event('blur'));
      return [lockless, looking, wantsLock, device.mouseDX, ...told];
    });
    expect(looks).toEqual([true, true, false, 0, 'focus']);
  });
});

test('without the shell, the page itself goes fullscreen during play', async () => {
  await capture();
  expect(
    await page.evaluate(async () => {
      await device.fullscreen();
      const isFull = document.fullscreenElement !== null;
      await document.exitFullscreen();
      return isFull;
    }),
  ).toBe(true);
});

test('fullscreen play leaves the system its shortcuts', async () => {
  await page.evaluate(() => {
    const keyboard = {
      lock: async (codes: readonly string[]) =>
        void told.push(`locked ${['KeyW', 'Tab'].filter((code) => codes.includes(code))}`),
      unlock: () => void told.push('unlocked'),
    };
    Object.defineProperty(navigator, 'keyboard', { value: keyboard });
    Object.defineProperty(navigator, 'userAgent', { value: 'Windows NT 10.0', configurable: true });
    Object.defineProperty(document, 'fullscreenElement', { value: document.body });
  });
  await capture();
  const last = async () => (await state()).told.at(-1);
  await page.evaluate(() => device.syncKeyboardLock());
  expect(await last()).toBe('locked KeyW');
  // The browser announces each change, so a menu makes none.
  await page.evaluate(() => {
    device.exitLock();
    device.reset();
  });
  await capture();
  expect((await state()).told).not.toContain('unlocked');
  await page.keyboard.down('Meta');
  expect(await last()).toBe('unlocked');
  await page.keyboard.up('Meta');
  expect(await last()).toBe('locked KeyW');
  await page.evaluate(() => {
    Object.defineProperty(navigator, 'userAgent', { value: 'X11; Linux x86_64' });
    return device.syncKeyboardLock();
  });
  expect(await last()).toBe('unlocked');
});

test('no events are handled after clean-up', async () => {
  await page.evaluate(() => endInput());
  await page.keyboard.press('KeyW');
  expect((await state()).pressed).toEqual([]);
});
