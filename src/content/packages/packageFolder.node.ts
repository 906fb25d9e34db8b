import { lstatSync } from 'node:fs';
import { join } from 'node:path';
import { isRecord, plainData } from '#core/plainData.ts';
import { type CatalogEntry, type PackageType, packageKey, type UnavailableRecord } from './catalogRecord.ts';
import { digestFiles } from './folderDigest.node.ts';
import { isEntryPath, isManifestVersion, isPackageId } from './manifestRules.ts';
import { listPackageFiles, type PackageFiles, readText } from './packageFiles.node.ts';
import { MAX_DESCRIPTION_LENGTH, MAX_SUMMARY_LENGTH } from './packageMetadata.ts';
import { safeFolder } from './packagePaths.ts';

/** Where a package folder stands and what it is taken for. */
export interface PackagePlace {
  readonly path: string;
  readonly directory: string;
  readonly folder: string;
  readonly type: PackageType;
}

/** Every window loads the catalogue, so a manifest has a size: room for the longest description, twice. */
const MAX_MANIFEST_BYTES = 2 << 20;
/** The first one there counts. Modes may still use the older name. */
const MANIFEST_FILES: Readonly<Record<PackageType, readonly string[]>> = {
  mode: ['manifest.json', 'mode.json'],
  map: ['manifest.json'],
  addon: ['manifest.json'],
  assets: ['manifest.json'],
};

/** What earlier scans found out, by the path of the package folder. */
export type ScanMemory = Map<string, PackageFiles>;

/**
 * Reads one package folder, without running any of its code: its record, or an unavailable one with the first
 * problem found. Nothing when the folder is no package or its manifest is switched off.
 */
export async function readPackageFolder(
  place: PackagePlace,
  memory: ScanMemory,
): Promise<CatalogEntry | undefined> {
  let key: string | undefined;
  try {
    const manifestFile = MANIFEST_FILES[place.type].find((name) =>
      lstatSync(join(place.path, name), { throwIfNoEntry: false }),
    );
    if (!manifestFile) return undefined;
    const files = listPackageFiles(place.path, memory.get(place.path));
    memory.set(place.path, files);
    const manifest = readManifest(files, manifestFile);
    if (isRecord(manifest)) {
      if (manifest.enabled === false) return undefined;
      if (isPackageId(manifest.id)) key = packageKey({ type: place.type, id: manifest.id });
    }
    checkManifest(manifest, place, files, join(place.path, manifestFile));
    return {
      ...manifest,
      ...presentation(manifest, files),
      type: place.type,
      requires: manifest.requires ?? [],
      directory: place.directory,
      folder: place.folder,
      sha256: await digestFiles(files),
    };
  } catch (error) {
    return unavailable(place, (error as Error).message, key);
  }
}

export const unavailable = (
  { directory, folder }: Pick<PackagePlace, 'directory' | 'folder'>,
  reason: string,
  key?: string,
): UnavailableRecord => ({
  unavailable: true,
  directory,
  folder,
  ...(key !== undefined && { packageKey: key }),
  issue: `${directory}/${folder}: ${reason}`,
});

function readManifest(files: PackageFiles, name: string): unknown {
  const file = files.get(name);
  if (!file) throw new Error(`${name} is not a file`);
  if (file.isLink) throw new Error(`Package symlinks are not supported: ${file.path}`);
  if (file.size > MAX_MANIFEST_BYTES) throw new Error(`${name} exceeds 2 MiB`);
  return JSON.parse(readText(file));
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
  place: PackagePlace,
  files: PackageFiles,
  path: string,
): asserts manifest is Manifest {
  if (
    !isRecord(manifest) ||
    !safeFolder(place.folder) ||
    !isPackageId(manifest.id) ||
    !isManifestVersion(manifest.version) ||
    (manifest.type !== undefined && manifest.type !== place.type) ||
    !isEntryPath(manifest.entry) ||
    (manifest.requires !== undefined && !Array.isArray(manifest.requires))
  ) {
    throw new Error(`Invalid package manifest: ${path}`);
  }
  // The list holds no links' insides, so what it names lies inside the package.
  const entry = files.get(manifest.entry);
  if (!entry || entry.isLink) throw new Error(`Missing or unsafe package entry: ${path}`);
  plainData(manifest);
}

/** Checks the texts that people see, and reads the description file when the manifest names one. */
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
  return readText(file);
}
