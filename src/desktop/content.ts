// The private addresses that windows load everything from. Only what is listed here can be reached, wherever an
// address tries to lead, and nothing is kept: a reload shows what is on disk at that moment.
import { realpath } from 'node:fs/promises';
import { join, resolve, sep } from 'node:path';
import { discoverCatalog, discoverModes } from '#content/packages/discoverCatalog.node.ts';
import { contentPolicy } from './contentPolicy.ts';
import { contentType } from './contentTypes.ts';
import type { ContentRequest, FetchFile } from './platform/platform.ts';

/** The current scheme, and the one of the former product, which serves the same files. */
export const SCHEMES = Object.freeze(['zembrick', 'quorvane'] as const);
export const ORIGIN = 'zembrick://game';
/** Pages once kept their storage under this origin; it is read once, to copy that. */
export const LEGACY_ORIGIN = 'quorvane://game';

/** Top folder name → the folder on disk; a top folder without an entry lies in the application folder. */
export type ContentRoots = Readonly<Record<string, string>>;

const FILES = new Set(['/index.html', '/studio.html', '/content-catalog.json']);
const FOLDERS = ['/js/', '/assets/', '/packages/', '/gamemodes/', '/maps/', '/addons/', '/assetpacks/'];

/** Whether an address belongs to the program's own pages. */
export function trusted(url: string): boolean {
  if (!URL.canParse(url)) return false;
  const { protocol, host, username, password } = new URL(url);
  const known = SCHEMES.some((scheme) => protocol === `${scheme}:`);
  return known && host === 'game' && username === '' && password === '';
}

/** The path that an address names, decoded, or nothing when it isn't served. */
function servedPath(url: string): string | undefined {
  if (!trusted(url)) return undefined;
  let path: string;
  try {
    path = decodeURIComponent(new URL(url).pathname);
  } catch {
    return undefined;
  }
  if (path === '' || path === '/') path = '/index.html';
  if (/[\\\0]/.test(path) || path.split('/').some((part) => part === '..' || part === '.')) return undefined;
  return FILES.has(path) || FOLDERS.some((folder) => path.startsWith(folder)) ? path : undefined;
}

/** The file of the application folder that an address names, or nothing when the address isn't served. */
export function contentPath(root: string, url: string): string | undefined {
  const path = servedPath(url);
  if (path === undefined) return undefined;
  const file = join(resolve(root), path);
  return file.startsWith(resolve(root) + sep) ? file : undefined;
}

/** Answers a window's request. No failure reaches the shell. */
export async function serve(
  root: string,
  { url, method }: ContentRequest,
  fetchFile: FetchFile,
  contentRoots: ContentRoots | string = {},
): Promise<Response> {
  const path = servedPath(url);
  if (path === undefined || (method !== 'GET' && method !== 'HEAD')) return notFound();
  const roots = typeof contentRoots === 'string' ? { gamemodes: contentRoots } : contentRoots;

  if (path === '/content-catalog.json') {
    return catalog(method, () => discoverCatalog(root, { paths: roots }), messageOf);
  }
  if (path === '/gamemodes/catalog.json') {
    const folder = roots.gamemodes ?? join(root, 'gamemodes');
    return catalog(
      method,
      () => discoverModes(folder),
      () => 'Could not discover game modes',
    );
  }

  try {
    const answer = await fetchFile(await realFile(root, path, roots), method);
    return new Response(answer.body, {
      status: answer.status,
      headers: {
        'Content-Type': contentType(path),
        'Content-Security-Policy': contentPolicy(path),
        'Cache-Control': 'no-store',
        'X-Content-Type-Options': 'nosniff',
      },
    });
  } catch {
    return notFound();
  }
}

/** The file behind a served path, with every link on the way followed; fails when that leads out of its folder. */
async function realFile(root: string, path: string, roots: ContentRoots): Promise<string> {
  const [, top = ''] = path.split('/', 2);
  // Joined, never resolved: `//etc/passwd` behind a folder's name is a path inside that folder.
  const [folder, rest] = Object.hasOwn(roots, top)
    ? [roots[top] ?? root, path.slice(top.length + 2)]
    : [root, path];
  const [realFolder, real] = await Promise.all([realpath(folder), realpath(join(folder, rest))]);
  if (!real.startsWith(realFolder + sep)) throw new Error('The path leads out of its folder');
  return real;
}

async function catalog(
  method: string,
  scan: () => Promise<unknown>,
  sentence: (failure: unknown) => string,
): Promise<Response> {
  const headers = { 'Content-Type': 'application/json', 'Cache-Control': 'no-store' };
  if (method === 'HEAD') return new Response(null, { headers });
  try {
    return new Response(JSON.stringify(await scan()), { headers });
  } catch (failure) {
    return new Response(sentence(failure), { status: 500 });
  }
}

const messageOf = (failure: unknown): string =>
  failure instanceof Error ? failure.message : String(failure);

const notFound = (): Response => new Response('Not found', { status: 404 });
