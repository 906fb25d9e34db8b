// Serves the built pages over plain HTTP, for tests that need no shell.
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { resolve } from 'node:path';
import type { Browser } from 'playwright-core';
import { contentRoots, installedFolder } from '#content/packages/contentRoots.node.ts';
import { type ContentRoots, ORIGIN, serve } from '#desktop/content.ts';
import { fetchFile } from '#desktop/platform/fetchFile.ts';
import { launchBrowser } from './launchBrowser.ts';

const program = resolve(import.meta.dirname, '../../dist');

export interface PageServer {
  readonly address: string;
  close(): void;
}

export interface ServedPages {
  readonly address: string;
  readonly browser: Browser;
  close(): Promise<void>;
}

/** Starts the server and a browser, without opening a page. `roots` overrides the package folders. */
export async function servePages(
  roots: ContentRoots = contentRoots(installedFolder(program)),
): Promise<ServedPages> {
  const server = await startPageServer(roots);
  const browser = await launchBrowser();
  return {
    address: server.address,
    browser,
    async close() {
      await browser.close();
      server.close();
    },
  };
}

/** Every server has its own port, and so its pages their own storage. */
export async function startPageServer(roots: ContentRoots): Promise<PageServer> {
  const server = createServer(async ({ url, method = '' }, response) => {
    const served = await serve(program, { url: `${ORIGIN}${url}`, method }, fetchFile, roots);
    response.writeHead(served.status, Object.fromEntries(served.headers));
    response.end(Buffer.from(await served.arrayBuffer()));
  });
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready));
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    close() {
      server.close();
      server.closeAllConnections();
    },
  };
}
