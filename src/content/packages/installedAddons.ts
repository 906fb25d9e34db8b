import { nearestName } from '#core/nearestName.ts';
import { fieldsOf, isRecord, withFields } from '#core/plainData.ts';
import type { CatalogRecord } from './catalogRecord.ts';
import {
  isPackageAvailable,
  onPackageFailure,
  packageModules,
  reportPackageFailure,
  reportPackageMistake,
} from './installedPackages.ts';
import { type PackageMetadata, packageMetadata } from './packageMetadata.ts';

/** An addon's definition, overlaid with its package's metadata and catalogue record. */
interface InstalledAddon extends PackageMetadata {
  readonly id: string;
  readonly version: string;
  /** The same as `summary`. */
  readonly about: string;
  /** Whether it is base content. */
  readonly core: boolean;
  readonly packageManifest: CatalogRecord;
  readonly [field: string]: unknown;
}

const addons: InstalledAddon[] = [];

/** The loaded addons, in load order. Every world installs them. */
export const INSTALLED_ADDONS: readonly InstalledAddon[] = addons;
export const BUILTIN_PACKAGES = INSTALLED_ADDONS;

/** The ids of a kind that the installed addons declare, for pages without a world, which would install them. */
export const declaredIds = (kind: string): string[] =>
  addons.flatMap(({ provides }) => fieldsOf(provides)[kind] ?? []).map(String);

/** Runs the entry scripts of the installed addons. */
export async function readAddons(): Promise<InstalledAddon[]> {
  const loaded: InstalledAddon[] = [];
  for (const { manifest, module } of await packageModules('addon')) {
    if (!isPackageAvailable(manifest)) continue;
    try {
      const addon = installedAddon(manifest, module.default);
      loaded.push(addon);
      for (const member of Object.keys(addon)) await reportMisspelling(manifest, member);
    } catch (error) {
      reportPackageFailure(manifest, error);
    }
  }
  return loaded;
}

/** Rebuilds the list, without the packages that have failed since they were read or that fail later. */
export function setInstalledAddons(loaded: readonly InstalledAddon[]): void {
  const usable = (): InstalledAddon[] =>
    loaded.filter(({ packageManifest }) => isPackageAvailable(packageManifest));
  addons.splice(0, addons.length, ...usable());
  onPackageFailure(() => addons.splice(0, addons.length, ...usable()));
}

/** Of an addon's definition and of its entry here. */
const MEMBERS = [
  ...['id', 'version', 'label', 'about', 'summary', 'description', 'author', 'core'],
  ...['requires', 'provides', 'install', 'packageManifest'],
];

async function reportMisspelling(manifest: CatalogRecord, member: string): Promise<void> {
  const meant = MEMBERS.includes(member) ? undefined : nearestName(member, MEMBERS);
  if (meant === undefined) return;
  const problem = `The game never uses "${member}". Did you mean "${meant}"?`;
  await reportPackageMistake(manifest, { member, problem });
}

function disagreement(manifest: CatalogRecord, definition: unknown): string {
  if (!isRecord(definition)) return `${manifest.entry} has no "export default { … }"`;
  const field = definition.id === manifest.id ? 'version' : 'id';
  return `its ${field} is "${manifest[field]}" in the manifest, but "${definition[field]}" in ${manifest.entry}`;
}

function installedAddon(manifest: CatalogRecord, definition: unknown): InstalledAddon {
  const { id, version } = manifest;
  if (!isRecord(definition) || definition.id !== id || definition.version !== version) {
    throw new Error(`Addon entry disagrees with manifest: ${id} (${disagreement(manifest, definition)})`);
  }
  const metadata = packageMetadata(manifest, definition);
  return withFields(definition, {
    id,
    version,
    ...metadata,
    about: metadata.summary,
    core: Boolean(manifest.core),
    packageManifest: manifest,
  });
}
