import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { join, resolve } from 'node:path';
import type { Page } from 'playwright-core';
import { createServer, type Plugin } from 'vite';
import { contentPolicy, TEXTURE_DECODER } from '#desktop/contentPolicy.ts';
import { launchBrowser } from './launchBrowser.ts';
import { openGames } from './openGames.ts';

const root = resolve(import.meta.dirname, '../..');
const caches = join(root, '.cache');

/**
 * Opens an empty page that can import source modules, for unit tests that need a browser:
 * `page.evaluate("import('/src/…')")`. The game's Content Security Policy applies. Tests close it as they do games.
 */
export async function openSourcePage(): Promise<{ page: Page; close: () => Promise<void> }> {
  mkdirSync(caches, { recursive: true });
  const cacheDir = mkdtempSync(join(caches, 'source-page-'));
  const server = await createServer({
    root,
    configFile: false,
    logLevel: 'error',
    publicDir: join(root, 'dist'),
    cacheDir,
    server: { port: 0, host: '127.0.0.1', hmr: false, watch: null },
    optimizeDeps: { noDiscovery: true, include: ['lucide'] },
    plugins: [emptyPage],
  });
  await server.listen();
  const browser = await launchBrowser();
  const page = await browser.newPage();
  await page.goto(`${server.resolvedUrls?.local[0]}source-page`);
  const handle = {
    async close() {
      if (!openGames.delete(handle)) return;
      await browser.close();
      await server.close();
      rmSync(cacheDir, { recursive: true, force: true });
    },
  };
  openGames.add(handle);
  return { page, ...handle };
}

const emptyPage: Plugin = {
  name: 'empty-page',
  configureServer({ middlewares }) {
    middlewares.use((request, response, next) => {
      const isDecoder = request.url?.includes('textureDecoder.ts');
      response.setHeader('Content-Security-Policy', contentPolicy(isDecoder ? TEXTURE_DECODER : '/'));
      if (request.url === '/favicon.ico') return void response.writeHead(204).end();
      if (request.url !== '/source-page') return next();
      response.setHeader('Content-Type', 'text/html');
      response.end('<!doctype html><title>Test</title>');
    });
  },
};
