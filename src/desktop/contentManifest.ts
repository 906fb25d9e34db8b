// Says which build this is: a digest over what it ships, so that a game and a server can tell whether they match.
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import {
  listPackageFiles,
  type PackageFile,
  type PackageFiles,
} from '#content/packages/packageFiles.node.ts';
import { writeCatalog, writeModeCatalog } from '#content/packages/writeCatalog.node.ts';
import { isRecord } from '#core/plainData.ts';

/** Client and server compare digests, so both must begin in the same way. */
const TAG = 'zembrick-content-v2\n';

/** Files whose text says which build this is, or where it runs. */
const VERSION_MODULE = 'js/ui/buildVersion.js';
const CONTENT_MODULE = 'js/net/buildContent.js';
const LEFT_OUT = new Set([VERSION_MODULE, CONTENT_MODULE, 'js/deploy.js']);

/** Digested with Unix line ends, so that a checkout from another system is the same build. */
const TEXT_FILE = /(\.(js|mjs|cjs|json|css|html|txt|md)|(^|\/)(LICENSE|LICENCE|COPYING|NOTICE))$/i;

export interface BuildContent {
  readonly sha256: string;
  readonly files: number;
}

/** Folder → what earlier runs of this process found in it: unchanged files are not read again. */
const known = new Map<string, PackageFiles>();

/** Writes the identity of the build in the application folder `root`; what did not change stays untouched. */
export async function generateManifest(root: string): Promise<BuildContent> {
  const settings = join(root, 'package.json');
  if (existsSync(settings)) {
    const { version } = JSON.parse(readFileSync(settings, 'utf8')) as { version: string };
    const text = `export const APP_VERSION = ${JSON.stringify(version)};\n`;
    writeChanged(join(root, VERSION_MODULE), `// Written by the build from the package settings.\n${text}`);
  }
  await writeCatalog(root);
  await writeModeCatalog(root);

  const files = shippedFiles(root);
  const digest = createHash('sha256').update(TAG);
  for (const [name, file] of files) {
    file.sha256 ??= digestFile(file);
    digest.update(`${name}\0${file.sha256}\n`);
  }
  const content = { sha256: digest.digest('hex'), files: files.length };
  const text = `export const BUILD_CONTENT = Object.freeze(${JSON.stringify(content)});\n`;
  writeChanged(join(root, CONTENT_MODULE), `// Written by the build. Do not edit.\n${text}`);
  return content;
}

/** Every file of the build with its path, in the order of their paths. */
function shippedFiles(root: string): (readonly [path: string, file: PackageFile])[] {
  const optional = optionalAddons(root);
  return ['js', 'assets', 'packages']
    .flatMap((folder) => {
      if (!existsSync(join(root, folder))) return [];
      const files = listPackageFiles(join(root, folder), known.get(join(root, folder)));
      known.set(join(root, folder), files);
      return [...files.values()].map((file) => [`${folder}/${file.name}`, file] as const);
    })
    .filter(([path, file]) => !file.isLink && !LEFT_OUT.has(path))
    .filter(([path]) => !optional.has(path.split('/', 2).join('/')))
    .sort(([a], [b]) => (a < b ? -1 : 1));
}

/** Addons that can come and go without a new build are known by digests of their own. */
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
    // The catalogue says what is wrong with it; the build is no worse for it.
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

function writeChanged(path: string, text: string): void {
  if (existsSync(path) && readFileSync(path, 'utf8') === text) return;
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, text);
}
