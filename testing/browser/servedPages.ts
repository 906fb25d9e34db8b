// The built program's pages behind a plain web server, for tests that need no shell.
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { resolve } from 'node:path';
import { type Browser, chromium } from 'playwright-core';
import { type ContentRoots, ORIGIN, serve } from '#desktop/content.ts';
import { fetchFile } from '#desktop/platform/fetchFile.ts';
import { findBrowser } from '../../tools/setup/browser.mjs';

const program = resolve(import.meta.dirname, '../../dist');

export interface ServedPages {
  readonly address: string;
  readonly browser: Browser;
  close(): Promise<void>;
}

/** Opens no page yet. Installed content may lie elsewhere than in the program's own folder. */
export async function servePages(roots: ContentRoots = {}): Promise<ServedPages> {
  const server = createServer(async ({ url, method = '' }, response) => {
    const answer = await serve(program, { url: `${ORIGIN}${url}`, method }, fetchFile, roots);
    response.writeHead(answer.status, Object.fromEntries(answer.headers));
    response.end(Buffer.from(await answer.arrayBuffer()));
  });
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready));
  const browser = await chromium.launch({
    executablePath: findBrowser(),
    args: ['--use-angle=swiftshader', '--enable-unsafe-swiftshader'],
  });
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    browser,
    async close() {
      await browser.close();
      server.close();
    },
  };
}
