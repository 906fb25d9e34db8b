import { existsSync, lstatSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { jsonError } from '#core/jsonError.ts';
import { isRecord, plainData } from '#core/plainData.ts';
import { type CatalogEntry, type PackageType, packageKey, type UnavailableRecord } from './catalogRecord.ts';
import { digestFiles } from './folderDigest.node.ts';
import { isEntryPath, isManifestVersion, isPackageId } from './manifestRules.ts';
import { listPackageFiles, type PackageFiles, readText, typeOf } from './packageFiles.node.ts';
import { MAX_DESCRIPTION_LENGTH, MAX_SUMMARY_LENGTH } from './packageMetadata.ts';
import { safeFolder } from './packagePaths.ts';

/** The location and type of a package folder. */
export interface PackageLocation {
  readonly path: string;
  readonly directory: string;
  readonly folder: string;
  readonly type: PackageType;
}

/** Manifests are capped because every window loads the catalogue; this is room for twice the longest description. */
const MAX_MANIFEST_BYTES = 2 << 20;
/** The first file that exists is used. Modes may still use the legacy name. */
const MANIFEST_FILES: Readonly<Record<PackageType, readonly string[]>> = {
  mode: ['manifest.json', 'mode.json'],
  map: ['manifest.json'],
  addon: ['manifest.json'],
  assets: ['manifest.json'],
};

export const isSavedMap = (name: string): boolean => /^[^.].*\.zbm$/i.test(name);
const MAP_ADVICE =
  'A saved map also needs a manifest and a script: see "Play a map from the Studio" in docs/packages.md';

/** Results of earlier scans, keyed by package folder path. */
export type ScanCache = Map<string, PackageFiles>;

/**
 * Reads one package folder without running its code. Returns its record, an unavailable record with the first error, or
 * undefined when the folder has no manifest or the package is disabled.
 */
export async function readPackageFolder(
  location: PackageLocation,
  cache: ScanCache,
): Promise<CatalogEntry | undefined> {
  let key: string | undefined;
  try {
    const manifestFile = MANIFEST_FILES[location.type].find((name) =>
      lstatSync(join(location.path, name), { throwIfNoEntry: false }),
    );
    if (!manifestFile) return withoutManifest(location);
    const files = listPackageFiles(location.path, cache.get(location.path));
    cache.set(location.path, files);
    const manifest = readManifest(files, manifestFile);
    if (isRecord(manifest)) {
      if (manifest.enabled === false) return undefined;
      if (isPackageId(manifest.id)) key = packageKey({ type: location.type, id: manifest.id });
    }
    checkManifest(manifest, location, files, join(location.path, manifestFile));
    return {
      ...manifest,
      ...presentation(manifest, files),
      type: location.type,
      requires: manifest.requires ?? [],
      directory: location.directory,
      folder: location.folder,
      sha256: await digestFiles(files),
    };
  } catch (error) {
    const { message, cause } = error as Error;
    return { ...unavailable(location, message, key), ...(typeof cause === 'string' && { detail: cause }) };
  }
}

/** A folder without a manifest is no package, but one with a script was meant to be one. */
function withoutManifest(location: PackageLocation): UnavailableRecord | undefined {
  const missing = 'There is no file "manifest.json"';
  const names = readdirSync(location.path);
  const hasScript = names.some((name) => /\.m?js$/.test(name));
  const [first, second] = packagesInside(location.path);
  if (first !== undefined && !hasScript) {
    const advice =
      second === undefined ? `the files out of "${first}"` : `the folders out of "${location.folder}"`;
    return unavailable(location, `${missing}. Move ${advice}`);
  }
  const isMode = names.some((name) => MANIFEST_FILES.mode.includes(name));
  if (isMode) return undefined;
  if (!hasScript) return names.some(isSavedMap) ? unavailable(location, MAP_ADVICE) : undefined;
  const similar = names.find((name) => /^manifest/i.test(name));
  return unavailable(location, similar === undefined ? missing : `${missing}. Rename "${similar}"`);
}

/** Unpacking an archive often adds a folder around one package or several, or two. */
function packagesInside(path: string, levels = 2): string[] {
  const folders = readdirSync(path, { withFileTypes: true })
    .filter((entry) => typeOf(entry, path).isDirectory())
    .map(({ name }) => name);
  const packages = folders.filter((name) => existsSync(join(path, name, 'manifest.json')));
  if (packages.length > 0 || levels === 1) return packages;
  return folders.flatMap((name) =>
    packagesInside(join(path, name), levels - 1).map((inside) => `${name}/${inside}`),
  );
}

export const unavailable = (
  { directory, folder }: Pick<PackageLocation, 'directory' | 'folder'>,
  reason: string,
  key?: string,
): UnavailableRecord => ({
  unavailable: true,
  directory,
  folder,
  ...(key !== undefined && { packageKey: key }),
  reason,
  issue: `${directory}/${folder}: ${reason}`,
});

function readManifest(files: PackageFiles, name: string): unknown {
  const file = files.get(name);
  if (!file) throw new Error(`${name} is not a file`);
  if (file.isLink) throw new Error(`Package symlinks are not supported: ${file.path}`);
  if (file.size > MAX_MANIFEST_BYTES) throw new Error(`${name} exceeds 2 MiB`);
  const text = readText(file);
  try {
    return JSON.parse(text);
  } catch {
    const { line, reason } = jsonError(text);
    throw new Error(`Invalid JSON (${name}:${line}): ${reason}`);
  }
}

interface Manifest {
  readonly id: string;
  readonly version: string;
  readonly entry: string;
  readonly requires?: readonly string[];
  readonly [field: string]: unknown;
}

function checkManifest(
  manifest: unknown,
  location: PackageLocation,
  files: PackageFiles,
  path: string,
): asserts manifest is Manifest {
  const detail = isRecord(manifest) ? manifestProblem(manifest, location) : 'it must be a JSON object';
  if (detail) throw new Error(`Invalid package manifest: ${path}`, { cause: detail });
  // The listing doesn't follow symlinks, so a listed entry is inside the package.
  const entry = files.get((manifest as Manifest).entry);
  if (!entry || entry.isLink) {
    const cause = `"entry" names "${(manifest as Manifest).entry}", which ${entry ? 'is a link' : "isn't there"}`;
    throw new Error(`Missing or unsafe package entry: ${path}`, { cause });
  }
  plainData(manifest);
}

/** Says which field makes a manifest invalid, if any. */
function manifestProblem(
  manifest: Record<string, unknown>,
  { folder, type }: PackageLocation,
): string | undefined {
  const rules: readonly [boolean, string][] = [
    [safeFolder(folder), "the folder's name can't be used for a package"],
    [
      isPackageId(manifest.id),
      '"id" must be a lower-case letter followed by letters, digits, dots or hyphens',
    ],
    [isManifestVersion(manifest.version), '"version" must be three numbers, such as "1.0.0"'],
    [manifest.type === undefined || manifest.type === type, `"type" must be "${type}" in this folder`],
    [isEntryPath(manifest.entry), '"entry" must be a path inside the package, such as "index.js"'],
    [manifest.requires === undefined || Array.isArray(manifest.requires), '"requires" must be a list'],
  ];
  return rules.find(([holds]) => !holds)?.[1];
}

/** Validates the display metadata, and reads the description file if the manifest names one. */
function presentation(manifest: Manifest, files: PackageFiles): { descriptionContent?: string } {
  for (const field of ['label', 'summary', 'description', 'descriptionFile', 'author']) {
    const value = manifest[field];
    if (value !== undefined && typeof value !== 'string') throw new Error(`${field} must be text`);
  }
  const { summary = '', description, descriptionFile } = manifest as Partial<Record<string, string>>;
  if (summary.length > MAX_SUMMARY_LENGTH) throw new Error('summary must contain at most 200 characters');
  if (description !== undefined && descriptionFile !== undefined) {
    throw new Error('Use description OR descriptionFile, not both');
  }
  if (descriptionFile !== undefined) return { descriptionContent: readDescription(descriptionFile, files) };
  if (description !== undefined && description.length > MAX_DESCRIPTION_LENGTH) {
    throw new Error('description exceeds 256 KiB');
  }
  return {};
}

function readDescription(name: string, files: PackageFiles): string {
  const parts = name.split('/');
  if (!name.endsWith('.md') || name.includes('\\') || parts.some((part) => /^\.{0,2}$/.test(part))) {
    throw new Error('descriptionFile must be a relative .md file inside the package');
  }
  const file = files.get(name);
  for (const { isLink, name: link } of files.values()) {
    if (isLink && (name === link || name.startsWith(`${link}/`))) {
      throw new Error('descriptionFile cannot escape the package or be a symbolic link');
    }
  }
  if (!file) throw new Error(`descriptionFile does not exist: ${name}`);
  if (file.size > MAX_DESCRIPTION_LENGTH) throw new Error('descriptionFile exceeds 256 KiB');
  // Servers compare it, like the digest.
  return readText(file).replaceAll('\r\n', '\n');
}
