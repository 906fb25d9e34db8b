import { APP_VERSION } from '#core/buildVersion.ts';
import { fieldsOf, isRecord } from '#core/plainData.ts';
import { API_CAPABILITIES, MODE_API_VERSION } from './apiCapabilities.ts';
import { CatalogProblems } from './catalogProblems.ts';
import { type CatalogRecord, PACKAGE_ROOTS, type PackageType, packageKey } from './catalogRecord.ts';
import { checkCompatibility } from './compatibility.ts';
import { installOrder } from './installOrder.ts';
import { isEntryPath, isManifestVersion, isPackageId, isRequirement } from './manifestRules.ts';
import { packageMetadata } from './packageMetadata.ts';
import { safeFolder } from './packagePaths.ts';

export interface Resolution extends Pick<CatalogProblems, 'issues' | 'reasons'> {
  /** The installable packages, in dependency order. */
  readonly packages: CatalogRecord[];
}

/** Decides which catalogued packages can be installed, and in which order. Never throws for a bad catalogue. */
export function resolvePackages(catalog: unknown): Resolution {
  const problems = new CatalogProblems();
  const { issues, reasons } = problems;
  if (!Array.isArray(catalog)) {
    issues.push('Content catalog must be a list');
    return { packages: [], issues, reasons };
  }
  const duplicates = duplicateKeys(catalog);
  for (const key of duplicates) issues.push(`Duplicate package: ${key}; all copies unavailable`);
  const candidates = new Map<string, CatalogRecord>();
  for (const entry of catalog as unknown[]) {
    if (!isCatalogRecord(entry)) {
      reject(entry, problems);
      continue;
    }
    const key = packageKey(entry);
    if (entry.enabled === false || duplicates.has(key)) continue;
    const incompatibilities = compatibilityProblems(entry);
    for (const reason of incompatibilities) problems.exclude(key, reason);
    if (incompatibilities.length === 0)
      candidates.set(key, entry.requires ? entry : { ...entry, requires: [] });
  }
  const packages = installOrder(candidates, problems);
  return { packages, issues, reasons };
}

/** A broken copy still makes its valid twin a duplicate, since the choice is ambiguous. */
function duplicateKeys(catalog: readonly unknown[]): Set<string> {
  const counts = new Map<string, number>();
  for (const entry of catalog) {
    if (!isRecord(entry) || entry.enabled === false || entry.unavailable) continue;
    if (!isPackageId(entry.id) || typeof entry.type !== 'string') continue;
    const key = `${entry.type}:${entry.id}`;
    counts.set(key, (counts.get(key) ?? 0) + 1);
  }
  return new Set([...counts].filter(([, count]) => count > 1).map(([key]) => key));
}

const isCatalogRecord = (entry: unknown): entry is CatalogRecord =>
  isRecord(entry) &&
  !entry.unavailable &&
  isPackageId(entry.id) &&
  isManifestVersion(entry.version) &&
  typeof entry.directory === 'string' &&
  Object.hasOwn(PACKAGE_ROOTS, entry.directory) &&
  PACKAGE_ROOTS[entry.directory as keyof typeof PACKAGE_ROOTS] === entry.type &&
  safeFolder(entry.folder) &&
  isEntryPath(entry.entry) &&
  (entry.requires === undefined || Array.isArray(entry.requires));

function reject(entry: unknown, { issues, reasons }: CatalogProblems): void {
  const { unavailable, directory, folder, issue, reason, detail } = fieldsOf(entry);
  const location = [directory, folder].map((name) => (typeof name === 'string' && name) || '?').join('/');
  if (!unavailable) issues.push(`Invalid package catalog entry: ${location}`);
  else if (typeof issue !== 'string') issues.push(`${location}: unavailable package`);
  else {
    const suffix = typeof detail === 'string' ? ` (${detail})` : '';
    issues.push(issue + suffix);
    // Its manifest may be unreadable, but the folder is usually named like the package.
    const type = new Map<unknown, PackageType>(Object.entries(PACKAGE_ROOTS)).get(directory);
    if (type && typeof reason === 'string') reasons.set(`${type}:${folder}`, reason + suffix);
  }
}

/** Why a well-formed record is incompatible with this engine; only the first kind of problem is reported. */
function compatibilityProblems(record: CatalogRecord): string[] {
  try {
    const { compatibility, apiVersion, requires = [] } = record;
    if (compatibility !== undefined) {
      const environment = { engineVersion: APP_VERSION, apis: API_CAPABILITIES };
      const { issues } = checkCompatibility({ ...record, dependencies: [] }, environment);
      if (issues.length > 0) return issues.map(({ message }) => message);
    }
    if (record.type === 'mode' && apiVersion !== undefined && apiVersion !== MODE_API_VERSION) {
      return [`requires mode API ${apiVersion}, installed ${MODE_API_VERSION}`];
    }
    packageMetadata(record);
    const invalid = requires.find((requirement) => !isRequirement(requirement));
    return invalid === undefined
      ? []
      : [`Invalid dependency (write ${JSON.stringify(invalid)} with its type, such as "addon:beacon")`];
  } catch (error) {
    return [(error as Error).message];
  }
}
