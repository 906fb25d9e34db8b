// Serves the private origins that windows load everything from. Only allowlisted paths are reachable, and nothing is
// cached: a reload shows what is on disk at that moment.
import { realpath } from 'node:fs/promises';
import { join, resolve, sep } from 'node:path';
import { discoverCatalog, discoverModes } from '#content/packages/discoverCatalog.node.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { contentPolicy } from './contentPolicy.ts';
import { contentType } from './contentTypes.ts';
import type { ContentRequest, FetchFile } from './platform/platform.ts';

/** The current scheme and the legacy product's, which serves the same files. */
export const SCHEMES = Object.freeze(['zembrick', 'quorvane'] as const);
export const ORIGIN = 'zembrick://game';
/** Origin of the legacy local storage; read once, to migrate it. */
export const LEGACY_ORIGIN = 'quorvane://game';

/** Top-level folder name → directory on disk. Folders without an entry resolve inside the application folder. */
export type ContentRoots = Readonly<Record<string, string>>;

const ALLOWED_FILES = new Set(['/index.html', '/studio.html', '/content-catalog.json']);
const ALLOWED_FOLDERS = [
  '/js/',
  '/assets/',
  '/packages/',
  '/gamemodes/',
  '/maps/',
  '/addons/',
  '/assetpacks/',
];

/** Whether a URL belongs to one of the private origins. */
export function trusted(url: string): boolean {
  if (!URL.canParse(url)) return false;
  const { protocol, host, username, password } = new URL(url);
  const known = SCHEMES.some((scheme) => protocol === `${scheme}:`);
  return known && host === 'game' && username === '' && password === '';
}

/** The decoded path of a URL, or undefined if it isn't served. */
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
  return ALLOWED_FILES.has(path) || ALLOWED_FOLDERS.some((folder) => path.startsWith(folder))
    ? path
    : undefined;
}

/** Maps a URL to its file in the application folder; undefined if it isn't served. */
export function contentPath(root: string, url: string): string | undefined {
  const path = servedPath(url);
  if (path === undefined) return undefined;
  const file = join(resolve(root), path);
  return file.startsWith(resolve(root) + sep) ? file : undefined;
}

/** Handles a content request. Never rejects: errors become error responses. */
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
    return catalog(method, () => discoverCatalog(root, { paths: roots }), reasonOf);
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
    const response = await fetchFile(await resolveFile(root, path, roots), method);
    return new Response(response.body, {
      status: response.status,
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

/** Resolves a served path to its file, following symlinks. Throws if the result escapes its content root. */
async function resolveFile(root: string, path: string, roots: ContentRoots): Promise<string> {
  const [, top = ''] = path.split('/', 2);
  // `join`, not `resolve`: `//etc/passwd` after a folder name must stay inside that folder.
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
  errorMessage: (failure: unknown) => string,
): Promise<Response> {
  const headers = { 'Content-Type': 'application/json', 'Cache-Control': 'no-store' };
  if (method === 'HEAD') return new Response(null, { headers });
  try {
    return new Response(JSON.stringify(await scan()), { headers });
  } catch (failure) {
    return new Response(errorMessage(failure), { status: 500 });
  }
}

const notFound = (): Response => new Response('Not found', { status: 404 });
