// The process-wide package registry: installed packages, content issues and later failures. Each program fills it at
// start-up; importing this module has no side effects.
import { locatedReason } from '#core/packageLocation.ts';
import { cloneData } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { misspeltFields } from '../definitions/misspeltFields.ts';
import { type CatalogRecord, MANIFEST_FIELDS, type PackageType, packageKey } from './catalogRecord.ts';
import { requiredKey } from './manifestRules.ts';
import { byLoadOrder } from './packageOrder.ts';
import { packagePath, safeRelativePath } from './packagePaths.ts';
import type { PackageModule, PackageSource } from './packageSource.ts';
import { resolvePackages } from './resolvePackages.ts';

const LOAD_SECONDS = 30;
/** The default of 10 often leaves out the package's own line, which stands below those of the game. */
const STACK_FRAMES = 30;

/** What the scan of the folder adds to the manifest, and a mark of base content. */
const SCANNED_FIELDS = ['directory', 'folder', 'sha256', 'descriptionContent', 'core'];

interface LoadedPackage {
  readonly manifest: CatalogRecord;
  readonly module: PackageModule;
}

const installed: CatalogRecord[] = [];
const issues: string[] = [];
const hints = new Set<string>();
/** Why a catalogued package was not installed, and why an installed one has failed since, by the package's key. */
let excluded: ReadonlyMap<string, string> = new Map();
const failed = new Map<string, string>();
const modules = new Map<string, Promise<PackageModule>>();
const failureListeners = new Set<(record: CatalogRecord) => void>();
let loadModule: PackageSource['module'];
let logIssue: (issue: string) => void = () => {};
let readBytes: PackageSource['bytes'];
let fileExists: PackageSource['exists'];

/** The usable packages in dependency order. The list only shrinks, when a package fails. */
export const INSTALLED_PACKAGES: readonly CatalogRecord[] = installed;
/** One message per content problem, in the order found. */
export const PACKAGE_ISSUES: readonly string[] = issues;
/** Those of them that leave the package usable: they help its maker, and players need no warning. */
export const PACKAGE_HINTS: ReadonlySet<string> = hints;

/**
 * Rebuilds both lists from the source's catalogue. Runs no package code, so it is the only loading step that a
 * privileged process may use.
 */
export async function readInstalledPackages(
  source: PackageSource,
  warn: (issue: string) => void = console.warn,
): Promise<void> {
  Error.stackTraceLimit = STACK_FRAMES;
  failed.clear();
  modules.clear();
  failureListeners.clear();
  loadModule = source.module;
  logIssue = warn;
  readBytes = source.bytes;
  fileExists = source.exists;
  const problems: string[] = [];
  let catalog: unknown = [];
  try {
    catalog = await source.catalog();
  } catch (error) {
    problems.push(`Content discovery failed: ${reasonOf(error)}`);
  }
  const resolution = resolvePackages(catalog);
  excluded = resolution.reasons;
  problems.push(...resolution.issues);
  installed.splice(0, installed.length, ...resolution.packages);
  issues.splice(0, issues.length, ...problems);
  for (const problem of problems) warn(problem);
  resolution.packages.flatMap(misspeltManifestFields).forEach(reportHint);
}

/** An optional field that is misspelt would have no effect. Others may be the package's own. */
function misspeltManifestFields(record: CatalogRecord): string[] {
  const subject = `${packageKey(record)} (${record.directory}/${record.folder}): manifest.json`;
  const own = Object.fromEntries(Object.entries(record).filter(([field]) => !SCANNED_FIELDS.includes(field)));
  return misspeltFields(subject, own, MANIFEST_FIELDS).map(({ problem }) => problem);
}

/**
 * Imports the entry scripts of the usable packages of one type, sequentially and once per process. A package that fails
 * is reported and skipped.
 */
export async function packageModules(type: PackageType): Promise<LoadedPackage[]> {
  const load = loadModule;
  if (!load) throw new Error('This process runs no package code');
  const loaded: LoadedPackage[] = [];
  for (const manifest of installed.filter((record) => record.type === type).sort(byLoadOrder)) {
    // The failure of an earlier package in this loop may have disabled it.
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
  const module = modules.get(key) ?? withinTimeLimit(manifest, load(packagePath(manifest, manifest.entry)));
  modules.set(key, module);
  return module;
}

/** A script with an `await` that never ends would otherwise stop the whole program from starting. */
async function withinTimeLimit<Result>({ entry }: CatalogRecord, loading: Promise<Result>): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<never>((_resolve, reject) => {
    const problem = `${entry} is still loading after ${LOAD_SECONDS} seconds. Look for an "await" outside of functions`;
    timer = setTimeout(() => reject(new Error(problem)), LOAD_SECONDS * 1000);
  });
  try {
    return await Promise.race([loading, limit]);
  } finally {
    clearTimeout(timer);
  }
}

/** Disables a package and all its dependents for the rest of the process. `error` is the thrown value or a message. */
export function reportPackageFailure(record: CatalogRecord, error: unknown): void {
  const key = packageKey(record);
  if (failed.has(key)) return;
  const reason = locatedReason(error);
  failed.set(key, reason);
  reportContentIssue(`${key} (${record.directory}/${record.folder}) unavailable: ${reason}`);
  for (const other of [...installed]) {
    if (other.requires.some((requirement) => requiredKey(requirement) === key)) {
      reportPackageFailure(other, `dependency ${key} could not load`);
    }
  }
  const index = installed.findIndex((other) => packageKey(other) === key);
  if (index >= 0) installed.splice(index, 1);
  for (const listener of failureListeners) listener(record);
}

/** Calls the listener with every package that fails from now on, until the packages are read again. */
export function onPackageFailure(listener: (record: CatalogRecord) => void): void {
  failureListeners.add(listener);
}

/** Records a mistake that leaves the package usable. `member` is the definition's or class's member that has it. */
export async function reportPackageMistake(
  record: CatalogRecord,
  { member, problem }: { readonly member: string; readonly problem: string },
): Promise<void> {
  const { directory, folder, entry } = record;
  const script = new TextDecoder().decode(await readPackageFile(record, entry).catch(() => undefined));
  const definition = new RegExp(
    `(?:^|[{,;])\\s*(?:(?:static|async|get|set) +)*${member.replace(/\W/g, '\\$&')}\\s*[(:=;]`,
  );
  const line = 1 + script.split('\n').findIndex((text) => definition.test(text));
  const place = line > 0 ? ` (at ${directory}/${folder}/${entry}:${line})` : '';
  reportHint(`${packageKey(record)} (${directory}/${folder}): ${problem}${place}`);
}

/** Records and logs a content problem, once: every world finds it anew. */
export function reportContentIssue(issue: string): void {
  if (issues.includes(issue)) return;
  issues.push(issue);
  logIssue(issue);
}

/** The same for what leaves the package usable. */
export function reportHint(hint: string): void {
  hints.add(hint);
  reportContentIssue(hint);
}

/** False once the package has failed. Content without a package (previews, test modes) has no record. */
export const isPackageAvailable = (record?: CatalogRecord): boolean =>
  record === undefined || !failed.has(packageKey(record));

/** Why the package can't be used; undefined if it can, or isn't installed. */
export function unavailableReason(type: PackageType, id: string): string | undefined {
  const key = packageKey({ type, id });
  return excluded.get(key) ?? failed.get(key);
}

/** Copies of both lists, for display or transmission. */
export const packageAvailability = (): { packages: CatalogRecord[]; issues: string[] } => ({
  packages: installed.map(cloneData),
  issues: [...issues],
});

/** The URL of a package file, relative to the content root. */
export function packageAsset(record: CatalogRecord, file: unknown): string {
  if (!safeRelativePath(file)) {
    const cause = `"${String(file)}" is no path inside the package`;
    throw new Error(`Invalid asset path in ${packageKey(record)}`, { cause });
  }
  return packagePath(record, file);
}

/** Reads a file of an installed package; undefined when it can't be requested. */
export const readPackageFile = async (record: CatalogRecord, file: string): Promise<Uint8Array | undefined> =>
  readBytes?.(packagePath(record, file));

/**
 * Says that a model's file is missing, if that is so. Windows don't ask in advance: they report a model that they can't
 * load.
 */
export function missingFileProblem(url: string): string | undefined {
  const isFile = /^(file:|(?!\w+:))/.test(url);
  return isFile && fileExists?.(url.replace(/[?#].*/, '')) === false
    ? `There is no file "${url}"`
    : undefined;
}
