// Generates the build identity: a digest of the shipped files, so that a client and a server can check that they match.
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { contentRoots } from '#content/packages/contentRoots.node.ts';
import {
  listPackageFiles,
  type PackageFile,
  type PackageFiles,
} from '#content/packages/packageFiles.node.ts';
import { writeCatalog, writeModeCatalog } from '#content/packages/writeCatalog.node.ts';
import { isRecord } from '#core/plainData.ts';

/** Hashed first. Client and server compare digests, so both must use the same prefix. */
const DIGEST_PREFIX = 'zembrick-content-v2\n';

/** Generated or deployment-specific files, excluded from the digest. */
const VERSION_MODULE = 'js/ui/buildVersion.js';
const CONTENT_MODULE = 'js/net/buildContent.js';
const EXCLUDED_FILES = new Set([VERSION_MODULE, CONTENT_MODULE, 'js/deploy.js']);

/** Hashed with LF line endings, so that checkouts on different systems have the same digest. */
const TEXT_FILE = /(\.(js|mjs|cjs|json|css|html|txt|md)|(^|\/)(LICENSE|LICENCE|COPYING|NOTICE))$/i;

interface BuildContent {
  readonly sha256: string;
  readonly files: number;
}

/** Folder → its previous listing, so that unchanged files are not hashed again. */
const listingCache = new Map<string, PackageFiles>();

/**
 * Writes the build identity into the application folder `root`; `installed` holds the user's package roots. Unchanged
 * files are not rewritten.
 */
export async function generateManifest(root: string, installed = root): Promise<BuildContent> {
  const settings = join(root, 'package.json');
  if (existsSync(settings)) {
    const { version } = JSON.parse(readFileSync(settings, 'utf8')) as { version: string };
    const text = `export const APP_VERSION = ${JSON.stringify(version)};\n`;
    writeIfChanged(join(root, VERSION_MODULE), `// Written by the build from the package settings.\n${text}`);
  }
  await writeCatalog(root, { paths: contentRoots(installed) });
  await writeModeCatalog(installed);

  const files = shippedFiles(root);
  const digest = createHash('sha256').update(DIGEST_PREFIX);
  for (const [name, file] of files) {
    file.sha256 ??= digestFile(file);
    digest.update(`${name}\0${file.sha256}\n`);
  }
  const content = { sha256: digest.digest('hex'), files: files.length };
  const text = `export const BUILD_CONTENT = Object.freeze(${JSON.stringify(content)});\n`;
  writeIfChanged(join(root, CONTENT_MODULE), `// Written by the build. Do not edit.\n${text}`);
  return content;
}

/** All shipped files, sorted by path. */
function shippedFiles(root: string): (readonly [path: string, file: PackageFile])[] {
  const optional = optionalAddons(root);
  return ['js', 'assets', 'packages']
    .flatMap((folder) => {
      if (!existsSync(join(root, folder))) return [];
      const files = listPackageFiles(join(root, folder), listingCache.get(join(root, folder)));
      listingCache.set(join(root, folder), files);
      return [...files.values()].map((file) => [`${folder}/${file.name}`, file] as const);
    })
    .filter(([path, file]) => !file.isLink && !EXCLUDED_FILES.has(path))
    .filter(([path]) => !optional.has(path.split('/', 2).join('/')))
    .sort(([a], [b]) => (a < b ? -1 : 1));
}

/** Non-core addons can be added or removed without a rebuild; they have their own digests. */
function optionalAddons(root: string): Set<string> {
  const packages = join(root, 'packages');
  const names = existsSync(packages) ? readdirSync(packages) : [];
  const optional = names.filter((name) => isOptional(join(packages, name, 'manifest.json')));
  return new Set(optional.map((name) => `packages/${name}`));
}

function isOptional(manifest: string): boolean {
  if (!existsSync(manifest)) return false;
  try {
    const settings: unknown = JSON.parse(readFileSync(manifest, 'utf8'));
    return !isRecord(settings) || settings.core !== true;
  } catch {
    // The catalogue reports the invalid manifest; it must not fail the build.
    return true;
  }
}

function digestFile({ name, path }: PackageFile): string {
  const data = readFileSync(path);
  const hash = createHash('sha256');
  return hash
    .update(TEXT_FILE.test(name) ? data.toString('utf8').replaceAll('\r\n', '\n') : data)
    .digest('hex');
}

function writeIfChanged(path: string, text: string): void {
  if (existsSync(path) && readFileSync(path, 'utf8') === text) return;
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, text);
}
