// Draws the views of `tools/look/views/` in a browser without a screen and writes them to `look/`, for people to
// look at. Words after the command choose views whose file or name holds one of them.
import { mkdirSync, readdirSync } from 'node:fs';
import { resolve } from 'node:path';
import { chromium } from 'playwright-core';
import { createServer } from 'vite';
import { findBrowser } from '../setup/browser.mjs';

const root = resolve(import.meta.dirname, '../..');
const words = process.argv.slice(2);
const wanted = (text: string) => words.length === 0 || words.some((word) => text.includes(word));

const server = await createServer({
  root,
  configFile: false,
  logLevel: 'error',
  publicDir: resolve(root, 'dist'),
  cacheDir: resolve(root, `.cache/look-${process.pid}`),
  server: { port: 0, host: '127.0.0.1', hmr: false, watch: null },
  optimizeDeps: { noDiscovery: true, include: [] },
});
await server.listen();
const address = server.resolvedUrls?.local[0];
const browser = await chromium.launch({
  executablePath: findBrowser(),
  args: ['--use-angle=swiftshader', '--enable-unsafe-swiftshader', '--ignore-gpu-blocklist'],
});
mkdirSync(resolve(root, 'look'), { recursive: true });

interface Listed {
  name: string;
  size: [number, number];
}
try {
  for (const file of readdirSync(resolve(import.meta.dirname, 'views')).filter((name) =>
    name.endsWith('.ts'),
  )) {
    const page = await browser.newPage();
    page.on('console', (message) => {
      if (message.type() === 'error' || message.type() === 'warning') console.error(`  ${message.text()}`);
    });
    page.on('pageerror', (error) => console.error(`  ${error.message}`));
    page.setDefaultTimeout(300_000);
    await page.goto(`${address}tools/look/index.html`);
    await page.waitForFunction('globalThis.look');
    let views: Listed[] = [];
    try {
      views = (await page.evaluate(`look.list(${JSON.stringify(file)})`)) as Listed[];
    } catch (error) {
      // A broken file spoils its own pictures alone.
      console.error(`${file}: ${error instanceof Error ? error.message : String(error)}`);
      if (wanted(file)) process.exitCode = 1;
    }
    for (const { name, size } of views) {
      if (!wanted(file) && !wanted(name)) continue;
      const start = performance.now();
      await page.setViewportSize({ width: size[0], height: size[1] });
      try {
        await page.evaluate(`look.draw(${JSON.stringify(file)}, ${JSON.stringify(name)})`);
        await page
          .locator('canvas')
          .screenshot({ path: resolve(root, `look/${name}.png`), timeout: 300_000 });
        console.log(`look/${name}.png  ${((performance.now() - start) / 1000).toFixed(1)} s`);
      } catch (error) {
        console.error(`${name}: ${error instanceof Error ? error.message : String(error)}`);
        process.exitCode = 1;
      }
    }
    await page.close();
  }
} finally {
  await browser.close();
  await server.close();
}
