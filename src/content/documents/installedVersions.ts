import { packageKey } from '#content/packages/catalogRecord.ts';
import { checkCompatibility } from '#content/packages/compatibility.ts';
import { INSTALLED_PACKAGES } from '#content/packages/installedPackages.ts';
import { isManifestVersion } from '#content/packages/manifestRules.ts';
import { fieldsOf, textOf } from '#core/plainData.ts';
import type { ContentDependency, ContentEnvelope, MapData } from './mapDocument.ts';

/**
 * Moves a map's dependencies to the installed versions where those are newer ones of the same major version, and leaves
 * out asset packs and missing addons that nothing on it uses any more. Otherwise a map would be lost once somebody
 * updates a pack that it uses, or removes one that they had only tried. For an editor, any installed version will do:
 * its user sees what has changed, and couldn't bring the map up to date otherwise.
 */
export function withInstalledVersions(document: ContentEnvelope, forEditor = false): ContentEnvelope {
  const { kind, dependencies, data } = document;
  if (kind !== 'map' || !Array.isArray(dependencies)) return document;
  const { objects } = data as MapData;
  const used = new Set(objects.map(({ asset }) => `assets:${textOf(asset).split(':', 1)[0]}`));
  const isNeeded = (dependency: ContentDependency): boolean => {
    const key = textOf(fieldsOf(dependency).key);
    if (!key.startsWith('addon:')) return !key.startsWith('assets:') || used.has(key);
    // An addon's doors name its models.
    const prefix = `${key.slice('addon:'.length)}.`;
    const isInstalled = INSTALLED_PACKAGES.some((record) => packageKey(record) === key);
    return isInstalled || objects.some(({ model }) => model?.startsWith(prefix));
  };
  return {
    ...document,
    dependencies: dependencies.filter(isNeeded).map((dependency) => updated(dependency, forEditor)),
  };
}

/** Leaves what is malformed as it is, to be reported when the map is built. */
function updated(dependency: ContentDependency, toAny: boolean): ContentDependency {
  const { key, version } = fieldsOf(dependency);
  const installed = INSTALLED_PACKAGES.find((record) => packageKey(record) === key);
  const isUsable = toAny ? isManifestVersion(version) : majorOf(installed?.version) === majorOf(version);
  if (!installed || !isUsable) return dependency;
  const orNewer = { ...dependency, version: undefined, range: { min: toAny ? '0.0.0' : version } };
  const { ok } = checkCompatibility({ dependencies: [orNewer] }, { packages: INSTALLED_PACKAGES });
  return ok ? { ...dependency, version: installed.version } : dependency;
}

const majorOf = (version: unknown): string | undefined => textOf(version).split('.', 1)[0];
