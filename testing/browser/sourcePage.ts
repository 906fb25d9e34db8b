import { join, resolve } from 'node:path';
import type { Page } from 'playwright-core';
import { createServer, type Plugin } from 'vite';
import { contentPolicy, TEXTURE_DECODER } from '#desktop/contentPolicy.ts';
import { launchBrowser } from './launchBrowser.ts';

const root = resolve(import.meta.dirname, '../..');

/**
 * Opens an empty page that can import source modules, for unit tests that need a browser:
 * `page.evaluate("import('/src/…')")`. The game's Content Security Policy applies.
 */
export async function openSourcePage(): Promise<{ page: Page; close: () => Promise<void> }> {
  const server = await createServer({
    root,
    configFile: false,
    logLevel: 'error',
    publicDir: join(root, 'dist'),
    cacheDir: join(root, `.cache/source-page-${process.pid}`),
    server: { port: 0, host: '127.0.0.1', hmr: false, watch: null },
    optimizeDeps: { noDiscovery: true, include: ['lucide'] },
    plugins: [emptyPage],
  });
  await server.listen();
  const browser = await launchBrowser();
  const page = await browser.newPage();
  await page.goto(`${server.resolvedUrls?.local[0]}source-page`);
  const close = async () => {
    await browser.close();
    await server.close();
  };
  return { page, close };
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
