// Renders views into `look/`: those of `gameViews/` on the real game page, those of `views/` on a bare canvas.
// Arguments select the views whose name or file contains one of them; `--list` only prints the names.
import { mkdirSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { reasonOf } from '#core/reasonOf.ts';
import { SCREENSHOT_FOLDER } from '#testing/browser/openGame.ts';
import { takePageErrors } from '#testing/browser/pageErrors.ts';
import { openSourcePage } from '#testing/browser/sourcePage.ts';
import type { GameView } from './gameView.ts';

const TIMEOUT_MS = 300_000;

const listOnly = process.argv.includes('--list');
const filters = process.argv.slice(2).filter((argument) => argument !== '--list');
const matches = (text: string) => filters.length === 0 || filters.some((filter) => text.includes(filter));
const filesIn = (folder: string) =>
  readdirSync(join(import.meta.dirname, folder)).filter((file) => file.endsWith('.ts'));
let selected = 0;

/** Reports what `work` throws and what pages log meanwhile, so that a broken view costs only itself. */
async function attempt(name: string, work: () => Promise<void>): Promise<void> {
  const errors = await work().then(
    () => [],
    (error) => [reasonOf(error)],
  );
  for (const error of [...errors, ...takePageErrors()]) {
    console.error(`${name}: ${error}`);
    process.exitCode = 1;
  }
}

async function renderIfSelected(file: string, { name, render }: GameView): Promise<void> {
  if (!matches(file) && !matches(name)) return;
  selected++;
  if (listOnly) return console.log(name);
  await attempt(name, async () => {
    const start = performance.now();
    await render();
    console.log(`look/${name}.png  ${((performance.now() - start) / 1000).toFixed(1)} s`);
  });
}

async function renderGameViews(): Promise<void> {
  for (const file of filesIn('gameViews')) {
    await attempt(file, async () => {
      const module: { default: GameView | GameView[] } = await import(`./gameViews/${file}`);
      for (const view of [module.default].flat()) await renderIfSelected(file, view);
    });
  }
}

async function renderCanvasViews(): Promise<void> {
  const { page, close } = await openSourcePage();
  page.setDefaultTimeout(TIMEOUT_MS);
  page.on('console', (message) => {
    if (message.type() === 'warning') console.warn(`  ${message.text()}`);
  });
  const call = <Result>(method: string, ...args: string[]) =>
    page.evaluate<Result>(
      `import('/tools/look/page.ts').then((it) => it.${method}(...${JSON.stringify(args)}))`,
    );

  for (const file of filesIn('views')) {
    await attempt(file, async () => {
      const before = selected;
      for (const name of await call<string[]>('listViews', file)) {
        const render = async () => {
          await page.setViewportSize(await call('drawView', file, name));
          await page.screenshot({ path: join(SCREENSHOT_FOLDER, `${name}.png`) });
        };
        await renderIfSelected(file, { name, render });
      }
      // Frees the WebGL contexts and global tables that these views used.
      if (selected > before && !listOnly) await page.reload();
    });
  }
  await close();
}

mkdirSync(SCREENSHOT_FOLDER, { recursive: true });
await renderGameViews();
await renderCanvasViews();
if (selected === 0) {
  console.error('No view matches. `npm run look -- --list` prints their names.');
  process.exitCode = 1;
}
