/*
 * Drives a game or a studio page with random clicks, keys, mouse drags and resizes, and prints the
 * errors that this provokes. The first argument picks the target: one that begins with `game`
 * opens the game, anything else is taken as a studio workspace. Each turn draws one kind of
 * action, adds it to a trail, then collects the page's errors and the status line. An error is
 * printed once per run, with the last four trail entries as a hint of how to reach it. The draws
 * come from a seeded generator, but the page's own timing can still make two runs differ.
 */
import { join } from 'node:path';
import { mulberry32 } from '#core/random.ts';
import { openGame } from '#testing/browser/openGame.ts';
import { openStudioShell } from '#testing/browser/openStudioShell.ts';
import { takePageErrors } from '#testing/browser/pageErrors.ts';

const [target, count = '400', seed = '1'] = process.argv.slice(2);
const rnd = mulberry32(+seed);
const pick = (l) => l[Math.floor(rnd() * l.length)];
let page, studio, game;
// `game:war:city` opens the mode `war` on the map `city`. Without a third part, `map` is
// undefined.
if (target.startsWith('game')) {
  game = await openGame({
    mode: target.split(':')[1],
    map: target.split(':')[2],
    realTime: true,
    size: [900, 600],
  });
  page = game.page;
} else {
  studio = await openStudioShell({ workspace: target, size: [1000, 700] });
  page = studio.page;
  await page.locator('.studio-header').waitFor({ timeout: 120000 });
  await page.waitForTimeout(6000);
  studio.dialogs.answer(...Array(999).fill(undefined));
}
// While a listener exists, Playwright intercepts file choosers, so a random click can't leave a
// native dialog open.
page.on('filechooser', () => {});
const trail = [];
const seen = new Set();
/**
 * Keys listed twice are drawn twice as often: Escape and undo each have 2 chances in 29.
 */
const KEYS = [
  'Escape',
  'Escape',
  'Tab',
  'Enter',
  'Space',
  'Delete',
  'KeyW',
  'KeyF',
  'KeyG',
  'KeyN',
  'KeyX',
  'KeyC',
  'KeyR',
  'KeyT',
  'KeyB',
  'KeyZ',
  'Backquote',
  'Digit1',
  'Digit2',
  'Digit3',
  'BracketLeft',
  'ArrowDown',
  'ArrowUp',
  'Control+KeyZ',
  'Control+KeyZ',
  'Control+KeyY',
  'Control+KeyS',
  'Control+KeyG',
  'F3',
];
const VALUES = ['', '0', '-1', '1e9', '0.5', '3', 'abc', '__proto__', '<b>x</b>', '1e-9', '7'];
for (let n = 0; n < +count; n++) {
  // One draw decides the turn: 60 % click a control, 20 % press a key, 18 % use the mouse on the
  // middle of the page and 2 % resize it.
  const r = rnd();
  try {
    if (r < 0.6) {
      const hit = await page.evaluate(
        ([a, b]) => {
          // Gathered afresh each turn, because the last action may have changed the page. Controls
          // that lead elsewhere are left out, and while a dialog is open only its own controls
          // count.
          const all = [
            ...document.querySelectorAll('button,summary,input,select,textarea,[role=tab],[data-entry]'),
          ].filter(
            (e) =>
              e.checkVisibility() &&
              !e.matches(':disabled') &&
              !/workspaces|home/.test(e.dataset.do ?? e.dataset.action ?? '') &&
              !/Quit|Studio|Orrindel|Exit/.test(e.tagName == 'BUTTON' ? e.textContent : '') &&
              (!document.querySelector('dialog[open]') || e.closest('dialog[open]')),
          );
          const menu = all.filter((e) => e.closest('.menu-bar details[open] > div'));
          // With a menu open, 70 % of the clicks go to its entries, which would otherwise be rare
          // among all the controls. `b` also picks the option of a select below.
          const list = menu.length && b < 0.7 ? menu : all;
          const e = list[Math.floor(a * list.length)];
          if (!e) return;
          e.scrollIntoView({ block: 'nearest' });
          const name = e.id || e.dataset.do || e.dataset.action || e.textContent.slice(0, 25);
          if (e.tagName == 'SELECT') {
            if (e.options.length) {
              e.selectedIndex = Math.floor(b * e.options.length);
              // Setting `selectedIndex` from a script fires no events, so the page would not
              // notice the choice without these two.
              e.dispatchEvent(new Event('input', { bubbles: true }));
              e.dispatchEvent(new Event('change', { bubbles: true }));
            }
            return { name };
          }
          // Measured after the scrolling, since the mouse clicks at viewport coordinates.
          const q = e.getBoundingClientRect();
          return {
            name,
            x: q.x + q.width / 2,
            y: q.y + q.height / 2,
            text: e.matches('textarea,[type=text],[type=number],[type=search]'),
            color: e.type == 'color',
          };
        },
        [rnd(), rnd()],
      );
      trail.push(hit?.name);
      // A select comes back without coordinates, as its option is already set. Colour inputs are
      // noted in the trail but not clicked.
      if (hit?.x !== undefined && !hit.color) {
        await page.mouse.click(hit.x, hit.y);
        if (hit.text) {
          const v = pick(VALUES);
          trail.push('=' + v);
          await page.keyboard.press('Control+KeyA');
          await page.keyboard.press('Backspace');
          await page.keyboard.type(v);
          await page.keyboard.press(pick(['Enter', 'Tab']));
        }
      }
    } else if (r < 0.8) {
      const k = pick(KEYS);
      trail.push(k);
      await page.keyboard.press(k);
      if (k == 'Escape') await page.evaluate(() => document.exitPointerLock());
    } else if (r < 0.98) {
      const { width, height } = page.viewportSize();
      // Keeps to the middle: in a page of 900 × 600, x lies between 270 and 630, and y between 120
      // and 480.
      const x = width * (0.3 + 0.4 * rnd()),
        y = height * (0.2 + 0.6 * rnd());
      const button = rnd() < 0.15 ? 'right' : 'left';
      trail.push('mouse ' + button);
      await page.mouse.move(x, y);
      await page.mouse.down({ button });
      if (rnd() < 0.4) await page.mouse.move(x + 60 * rnd(), y + 60 * rnd());
      await page.mouse.up({ button });
      if (rnd() < 0.2) await page.mouse.wheel(0, 400 * rnd() - 200);
    } else {
      trail.push('resize');
      await page.setViewportSize({
        width: Math.round(700 + 700 * rnd()),
        height: Math.round(450 + 400 * rnd()),
      });
    }
    const status = await page.evaluate(() => document.querySelector('.studio-footer .error')?.textContent);
    for (const e of [...takePageErrors(), ...(status ? ['STATUS ' + status] : [])]) {
      // Errors that share their first 70 characters count as the same one.
      const k = e.slice(0, 70);
      if (!seen.has(k)) {
        seen.add(k);
        console.log(
          target,
          n,
          e.slice(0, e.startsWith('STATUS') ? 150 : 500),
          '<<',
          trail.slice(-4).join(' | '),
        );
      }
    }
  } catch (e) {
    // A failed action costs its turn and a pause of three seconds, not the run, unless the page
    // itself is gone.
    console.log(target, n, 'driver', String(e).slice(0, 120), trail.slice(-3));
    await new Promise((r) => setTimeout(r, 3000));
    if (page.isClosed()) break;
  }
}
console.log(target, 'done');
await (studio ?? game).close();
process.exit(0);
