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
  base?: string,
): PackageManifest => ({
  id: modeKey(modeId),
  modeId,
  base,
  version: packageManifest?.version ?? '1.0.0',
  provides,
});

type Modes = Readonly<Record<string, InstallableMode | undefined>>;

/** Installs modes, recording those that fail. Ids that differ only in case are a host error, and throw. */
export function installModes(host: ModeHost, modes: Modes): void {
  for (const modeId of installationOrder(modes)) {
    const mode = modes[modeId];
    const key = modeKey(modeId);
    const known = host.modeManifests.get(key)?.modeId ?? modeId;
    if (known !== modeId) throw new Error(`Mode namespace collision: ${known} and ${modeId}`);
    const isSettled = host.installedModes.has(key) || host.failed.has(key);
    if (mode && !isSettled) installMode(host, modeId, mode);
  }
}

/** The given order, except that each mode comes after those that it extends, requires or was copied from. */
function installationOrder(modes: Modes): string[] {
  const order: string[] = [];
  const visited = new Set<string>();
  const visit = (modeId: string): void => {
    if (visited.has(modeId)) return;
    visited.add(modeId);
    for (const other of Object.keys(modes)) if (isBasedOn(modes, modeId, other)) visit(other);
    order.push(modeId);
  };
  Object.keys(modes).forEach(visit);
  return order;
}

function isBasedOn(modes: Modes, modeId: string, other: string): boolean {
  const [mode, otherMode] = [modes[modeId], modes[other]];
  if (!mode || !otherMode || mode === otherMode) return false;
  if (isExtensionOf(mode, otherMode)) return true;
  if (isExtensionOf(otherMode, mode)) return false;
  const required = mode.packageManifest?.requires.map((requirement) => requirementParts(requirement).id);
  return required?.includes(`mode:${other}`) || hasNamesOf(mode, modeId, other);
}

/** Only modes of packages share what they install; see `baseOf`. */
const isExtensionOf = (mode: InstallableMode, base: InstallableMode): boolean =>
  base.packageManifest !== undefined && Object.prototype.isPrototypeOf.call(base, mode);

/** A copy that kept the original's names would otherwise take them from it. */
function hasNamesOf({ provides }: InstallableMode, modeId: string, other: string): boolean {
  const isOf = (id: string, name: unknown): boolean =>
    [`${id}.`, `${modeKey(id)}.`].some((prefix) => String(name).startsWith(prefix));
  return Object.values(provides ?? {})
    .flat()
    .some((name) => isOf(other, name) && !isOf(modeId, name));
}

/** The closest installed mode whose class the mode extends. It has installed what both use. */
function baseOf({ installedModes }: ModeHost, mode: InstallableMode): InstallableMode | undefined {
  let base: InstallableMode | null = Object.getPrototypeOf(mode);
  while (base && !(Object.hasOwn(base, 'packageManifest') && installedModes.has(keyOf(base)))) {
    base = Object.getPrototypeOf(base);
  }
  return base ?? undefined;
}

const keyOf = ({ packageManifest }: InstallableMode): string => modeKey(packageManifest?.id ?? '');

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
      const base = baseOf(host, mode);
      const manifest = modeManifest(modeId, mode, base && keyOf(base));
      host.modeManifests.set(key, manifest);
      const api = host.ensureApi(key, manifest);
      return mode.install === base?.install ? undefined : mode.install?.(api);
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
