// Lets somebody follow a script of inputs through the city, without a window, and draws where they went and how they
// stood, ran, lay and swam: `node --import tsx tools/walk.ts [script]`. The picture is `look/walk-<script>.png`.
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
const { moments, problems } = await walk(map, script);
for (const problem of problems) console.error(problem);
const end = moments.at(-1);
console.log(
  `${end?.t.toFixed(1)} seconds, ${end?.doing} at ${end?.pos.toArray().map((part) => part.toFixed(1))}`,
);

const browser = await chromium.launch({ executablePath: findBrowser() });
try {
  const page = await browser.newPage({ viewport: SIZE });
  await page.setContent(`<body style="margin:0">${drawWalk(map, script, moments)}</body>`);
  mkdirSync(resolve(root, 'look'), { recursive: true });
  const path = resolve(root, `look/walk-${parse(file).name}.png`);
  await page.screenshot({ path });
  console.log(path);
} finally {
  await browser.close();
}
if (problems.length > 0) process.exitCode = 1;
