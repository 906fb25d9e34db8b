import { join, resolve } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright-core';
import { createServer, type Plugin, type ViteDevServer } from 'vite';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { contentPolicy, TEXTURE_DECODER } from '#desktop/contentPolicy.ts';
import { findBrowser } from '../../tools/setup/browser.mjs';

const root = resolve(import.meta.dirname, '../..');
let server: ViteDevServer;
let browser: Browser;
let page: Page;

/** Serves an empty page for the models, under the policy that holds for the pages of the program. */
const modelPage: Plugin = {
  name: 'model-page',
  configureServer({ middlewares }) {
    middlewares.use((request, response, next) => {
      const isDecoder = request.url?.includes('textureDecoder.ts');
      response.setHeader('Content-Security-Policy', contentPolicy(isDecoder ? TEXTURE_DECODER : '/'));
      if (request.url !== '/models') return next();
      response.setHeader('Content-Type', 'text/html');
      response.end('<!doctype html><script type="module" src="/src/scene/testing/modelPage.ts"></script>');
    });
  },
};

beforeAll(async () => {
  server = await createServer({
    root,
    configFile: false,
    logLevel: 'error',
    cacheDir: join(root, `.cache/models-${process.pid}`),
    server: { port: 0, host: '127.0.0.1', hmr: false, watch: null },
    optimizeDeps: { noDiscovery: true, include: [] },
    plugins: [modelPage],
  });
  await server.listen();
  const args = ['--use-angle=swiftshader', '--enable-unsafe-swiftshader'];
  browser = await chromium.launch({ executablePath: findBrowser(), args });
  page = await browser.newPage();
  await page.goto(`${server.resolvedUrls?.local[0]}models`);
  await page.waitForFunction('globalThis.models');
});

afterAll(async () => {
  await browser?.close();
  await server?.close();
});

const load = (name: string) => page.evaluate(`models.load('${name}')`);
const ground = { vertices: 81, indices: 384, texture: 0 };

test.each(['draco', 'meshopt'])('a model compressed with %s loads', async (name) => {
  expect(await load(name)).toEqual(ground);
});

test('compressed textures load once there is a renderer', async () => {
  await expect(load('ktx2')).rejects.toThrow('KTX2');
  await page.evaluate('models.prepare()');
  expect(await load('ktx2')).toEqual({ ...ground, texture: 16 });
  await page.evaluate('models.prepare()');
  expect(await load('ktx2')).toEqual({ ...ground, texture: 16 });
});
