// The packages of this process: what is installed, what is wrong with the rest, and who has failed since. Filled
// by the start-up step of each program; importing this module does nothing.
import { cloneData } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { type CatalogRecord, type PackageType, packageKey } from './catalogRecord.ts';
import { requiredKey } from './manifestRules.ts';
import { byLoadOrder } from './packageOrder.ts';
import { packagePath, safeRelativePath } from './packagePaths.ts';
import type { PackageModule, PackageSource } from './packageSource.ts';
import { resolvePackages } from './resolvePackages.ts';

export interface LoadedPackage {
  readonly manifest: CatalogRecord;
  readonly module: PackageModule;
}

const installed: CatalogRecord[] = [];
const issues: string[] = [];
const failed = new Set<string>();
const modules = new Map<string, Promise<PackageModule>>();
let loadModule: PackageSource['module'];

/** The usable packages, each after those it requires. The list shrinks when a package fails; nothing is added. */
export const INSTALLED_PACKAGES: readonly CatalogRecord[] = installed;
/** One sentence for every content problem, in the order found. */
export const PACKAGE_ISSUES: readonly string[] = issues;

/**
 * Makes both lists from the source's catalogue, anew at every call. Runs no package code: this is all that a
 * process may do whose rights a package must not get.
 */
export async function readInstalledPackages(
  source: PackageSource,
  warn: (issue: string) => void = console.warn,
): Promise<void> {
  failed.clear();
  modules.clear();
  loadModule = source.module;
  const problems: string[] = [];
  let catalog: unknown = [];
  try {
    catalog = await source.catalog();
  } catch (error) {
    problems.push(`Content discovery failed: ${reasonOf(error)}`);
  }
  const resolution = resolvePackages(catalog);
  problems.push(...resolution.issues);
  installed.splice(0, installed.length, ...resolution.packages);
  issues.splice(0, issues.length, ...problems);
  for (const problem of problems) warn(problem);
}

/**
 * Loads and runs the entry scripts of the usable packages of one type, one after another, each once in the life
 * of the process. A package that fails is reported and left out.
 */
export async function packageModules(type: PackageType): Promise<LoadedPackage[]> {
  const load = loadModule;
  if (!load) throw new Error('This process runs no package code');
  const loaded: LoadedPackage[] = [];
  for (const manifest of installed.filter((record) => record.type === type).sort(byLoadOrder)) {
    // An earlier package of this very loop may have taken it down.
    if (!isPackageAvailable(manifest)) continue;
    try {
      loaded.push({ manifest, module: await entryModule(manifest, load) });
    } catch (error) {
      reportPackageFailure(manifest, error);
    }
  }
  return loaded;
}

function entryModule(
  manifest: CatalogRecord,
  load: NonNullable<PackageSource['module']>,
): Promise<PackageModule> {
  const key = packageKey(manifest);
  const module = modules.get(key) ?? load(packagePath(manifest, manifest.entry));
  modules.set(key, module);
  return module;
}

/**
 * Takes a package out for the rest of the process, and with it every package that requires it. `error` is what
 * it failed with, or the reason as text.
 */
export function reportPackageFailure(record: CatalogRecord, error: unknown): void {
  const key = packageKey(record);
  if (failed.has(key)) return;
  failed.add(key);
  issues.push(`${key} (${record.directory}/${record.folder}) unavailable: ${reasonOf(error)}`);
  for (const other of [...installed]) {
    if (other.requires.some((requirement) => requiredKey(requirement) === key)) {
      reportPackageFailure(other, `dependency ${key} could not load`);
    }
  }
  const index = installed.findIndex((other) => packageKey(other) === key);
  if (index >= 0) installed.splice(index, 1);
}

/** Notes a problem that belongs to no package. */
export function reportContentIssue(issue: string): void {
  issues.push(issue);
}

/** False once the package has failed. What code made without a package (previews, test modes) has no record. */
export const isPackageAvailable = (record?: CatalogRecord): boolean =>
  record === undefined || !failed.has(packageKey(record));

/** Copies of both lists, for whoever shows or sends them. */
export const packageAvailability = (): { packages: CatalogRecord[]; issues: string[] } => ({
  packages: installed.map(cloneData),
  issues: [...issues],
});

/** The address of a file that a package names, relative to the content root. */
export function packageAsset(record: CatalogRecord, file: unknown): string {
  if (!safeRelativePath(file)) throw new Error(`Invalid asset path in ${packageKey(record)}`);
  return packagePath(record, file);
}
