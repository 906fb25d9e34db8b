// Runs a character through the city from an input script, headless, and plots its trajectory and movement states: `node
// --import tsx tools/walk.ts [script]`. Writes `look/walk-<script>.png`.
import { mkdirSync, readFileSync } from 'node:fs';
import { parse, resolve } from 'node:path';
import { chromium } from 'playwright-core';
import { builtCity } from '#testing/bench/city.ts';
import { findBrowser } from './setup/browser.mjs';
import { drawWalk, SIZE } from './walk/draw.ts';
import { readScript } from './walk/script.ts';
import { walk } from './walk/walk.ts';

const root = resolve(import.meta.dirname, '..');
const file = process.argv[2] ?? resolve(root, 'tools/walk/beach.txt');
const script = readScript(readFileSync(file, 'utf8'));
const map = await builtCity();
const { samples, problems } = await walk(map, script);
// Problems don't stop the run: the picture is still drawn, and the exit code reports them at the
// end.
for (const problem of problems) console.error(problem);
const end = samples.at(-1);
console.log(
  `${end?.t.toFixed(1)} seconds, ${end?.activity} at ${end?.pos.toArray().map((part) => part.toFixed(1))}`,
);

const browser = await chromium.launch({ executablePath: findBrowser() });
try {
  // The viewport has the size of the drawing and the body has no margin, so the screenshot holds
  // exactly the plot.
  const page = await browser.newPage({ viewport: SIZE });
  await page.setContent(`<body style="margin:0">${drawWalk(map, script, samples)}</body>`);
  mkdirSync(resolve(root, 'look'), { recursive: true });
  // Uses the bare name: `tools/walk/beach.txt` gives `look/walk-beach.png`. Scripts of the same
  // name in different folders share one picture.
  const path = resolve(root, `look/walk-${parse(file).name}.png`);
  await page.screenshot({ path });
  console.log(path);
} finally {
  // Also reached when drawing fails, so that no browser process is left behind.
  await browser.close();
}
if (problems.length > 0) process.exitCode = 1;
