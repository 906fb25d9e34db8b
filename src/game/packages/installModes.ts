import type { CatalogRecord } from '#content/packages/catalogRecord.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { requirementParts } from './dependencyOrder.ts';
import { type Installable, installationTransaction } from './installation.ts';
import type { PackageApi } from './packageApi.ts';
import type { PackageManifest } from './packageManifest.ts';

/** The statics of a mode class that installation uses. */
export interface InstallableMode {
  readonly provides?: PackageManifest['provides'] | Readonly<Record<string, readonly string[]>>;
  readonly packageManifest?: CatalogRecord;
  install?(api: PackageApi): void;
}

/** The target of mode installation; its tables are keyed by `modeKey`. */
export interface ModeHost extends Installable {
  readonly modeManifests: Map<string, PackageManifest>;
  readonly installedModes: Set<string>;
  readonly apis: ReadonlyMap<string, PackageApi>;
  readonly failed: Set<string>;
  /** Records an issue. With its catalogue record, the package is disabled for the process, for that reason. */
  noteFailure(issue: string, record: CatalogRecord | undefined, reason: unknown): void;
  /** Returns the mode's API, creating it on first use. */
  ensureApi(key: string, manifest: PackageManifest): PackageApi;
}

/** A mode's package id. Package ids are lowercase. */
export const modeKey = (modeId: string): string => `mode.${modeId.toLowerCase()}`;

export const modeManifest = (
  modeId: string,
  { packageManifest, provides = {} }: InstallableMode,
): PackageManifest => ({
  id: modeKey(modeId),
  modeId,
  version: packageManifest?.version ?? '1.0.0',
  provides,
});

/** Installs modes, recording those that fail. Ids that differ only in case are a host error, and throw. */
export function installModes(
  host: ModeHost,
  modes: Readonly<Record<string, InstallableMode | undefined>>,
): void {
  for (const [modeId, mode] of Object.entries(modes)) {
    const key = modeKey(modeId);
    const known = host.modeManifests.get(key)?.modeId ?? modeId;
    if (known !== modeId) throw new Error(`Mode namespace collision: ${known} and ${modeId}`);
    const isSettled = host.installedModes.has(key) || host.failed.has(key);
    if (mode && !isSettled) installMode(host, modeId, mode);
  }
}

function installMode(host: ModeHost, modeId: string, mode: InstallableMode): void {
  const key = modeKey(modeId);
  const fail = (issue: string, reason: unknown): void => {
    host.failed.add(key);
    host.noteFailure(issue, mode.packageManifest, reason);
  };
  const missing = mode.packageManifest?.requires.find((requirement) => isMissing(host, requirement));
  if (missing !== undefined) {
    fail(`Mode ${modeId} unavailable: ${missing} is not installed`, `Required ${missing} failed to install`);
    return;
  }
  try {
    installationTransaction(host, () => {
      const manifest = modeManifest(modeId, mode);
      host.modeManifests.set(key, manifest);
      const api = host.ensureApi(key, manifest);
      return mode.install?.(api);
    });
    host.installedModes.add(key);
  } catch (failure) {
    fail(`Mode ${modeId} failed to register: ${reasonOf(failure)}`, failure);
  }
}

const ADDON = 'addon:';

function isMissing({ apis, failed }: ModeHost, requirement: string): boolean {
  if (!requirement.startsWith(ADDON)) return false;
  const { id } = requirementParts(requirement.slice(ADDON.length));
  return !apis.has(id) || failed.has(id);
}
