import { fieldsOf, isRecord, ownValue, textOf } from '#core/plainData.ts';
import type { VersionRange } from './catalogRecord.ts';
import { isPackageKey } from './manifestRules.ts';
import { compareVersions, inVersionRange, versionParts } from './versions.ts';

interface CompatibilityIssue<Code extends string = CompatibilityCode> {
  readonly code: Code;
  readonly message: string;
  /** Key of the package that the issue is about. */
  readonly dependency?: string;
}

type CompatibilityCode =
  | 'invalid'
  | 'engine-version'
  | 'api-version'
  | 'missing-dependency'
  | 'dependency-version'
  | 'dependency-hash';

export interface CompatibilityReport<Code extends string = CompatibilityCode> {
  readonly ok: boolean;
  readonly issues: readonly CompatibilityIssue<Code>[];
}

/** The runtime that content is checked against. */
export interface CompatibilityEnvironment {
  readonly engineVersion: string;
  /** Capability name → supported versions. */
  readonly apis: Readonly<Record<string, readonly number[]>>;
  /** The installed packages, named by `key` or by `type` and `id`. */
  readonly packages?: readonly InstalledVersion[];
}

interface InstalledVersion {
  readonly key?: string;
  readonly type?: string;
  readonly id?: string;
  readonly version: string;
  readonly sha256?: string;
}

interface CompatibilityOptions {
  /** Every dependency must pin an exact version and the digest of its content. */
  readonly locked?: boolean;
}

type Report = (code: CompatibilityCode, message: string, dependency?: string) => void;

/**
 * Checks content (a package manifest or saved document) against the running engine and installed packages. Never
 * throws: malformed content ends the check with one `invalid` issue.
 */
export function checkCompatibility(
  subject: unknown,
  environment: unknown,
  { locked = false }: CompatibilityOptions = {},
): CompatibilityReport {
  const issues: CompatibilityIssue[] = [];
  const report: Report = (code, message, dependency) =>
    issues.push({ code, message, ...(dependency !== undefined && { dependency }) });

  if (!isRecord(subject) || !isRecord(environment)) {
    report('invalid', 'Content and runtime compatibility data are required.');
  } else {
    const label = textOf(subject.label) || textOf(subject.id) || 'Content';
    try {
      const { compatibility = {} } = subject;
      if (!isRecord(compatibility)) throw new Error('Expected a compatibility object');
      checkEngine(label, compatibility.engine, environment.engineVersion, report);
      checkApis(label, compatibility.apis, environment.apis, report);
      checkDependencies(label, subject.dependencies, environment.packages, locked, report);
    } catch (error) {
      report('invalid', `${label}: ${(error as Error).message}`);
    }
  }
  return { ok: issues.length === 0, issues };
}

function checkEngine(label: string, engine: unknown, installed: unknown, report: Report): void {
  if (engine === undefined || inVersionRange(installed, engine)) return;
  report('engine-version', `${label} requires engine ${rangeText(engine)}; installed ${installed}.`);
}

function checkApis(label: string, apis: unknown, supported: unknown, report: Report): void {
  if (apis === undefined) return;
  if (!isRecord(apis)) throw new Error('Expected API requirements');
  for (const [name, version] of Object.entries(apis)) {
    if (!Number.isInteger(version) || Number(version) < 1) throw new Error('Invalid API version');
    const versions = ownValue(fieldsOf(supported), name);
    const offered = Array.isArray(versions) ? versions : [];
    if (offered.includes(version)) continue;
    const list = offered.join(', ') || 'none';
    report('api-version', `${label} requires ${name} API ${version}; this runtime supports ${list}.`);
  }
}

function checkDependencies(
  label: string,
  dependencies: unknown = [],
  packages: unknown,
  locked: boolean,
  report: Report,
): void {
  if (!Array.isArray(dependencies)) throw new Error('Expected a dependency list');
  const installed = packagesByKey(packages);
  const seen = new Set<string>();
  for (const dependency of dependencies as unknown[]) {
    const { key, version, range, sha256 } = readDependency(dependency, seen, locked);
    const found = installed.get(key);
    if (!found) {
      report('missing-dependency', `${label} requires ${key}; install it before launching.`, key);
      continue;
    }
    const fits =
      version === undefined
        ? inVersionRange(found.version, range)
        : compareVersions(found.version, version) === 0;
    if (!fits) {
      const wanted = version === undefined ? `from ${rangeText(range)}` : version;
      report('dependency-version', `${label} requires ${key} ${wanted}; installed ${found.version}.`, key);
    }
    if (sha256 !== undefined && sha256 !== found.sha256) {
      const advice = 'install its exact content or update and revalidate the setup';
      report('dependency-hash', `${key} content differs from the tested bundle; ${advice}.`, key);
    }
  }
}

function packagesByKey(packages: unknown): Map<string, Record<string, unknown>> {
  const byKey = new Map<string, Record<string, unknown>>();
  for (const entry of Array.isArray(packages) ? packages : []) {
    if (!isRecord(entry)) throw new Error('Expected installed packages');
    const key = String(entry.key || `${entry.type}:${entry.id}`);
    if (byKey.has(key)) throw new Error(`Duplicate installed package ${key}`);
    byKey.set(key, entry);
  }
  return byKey;
}

function readDependency(dependency: unknown, seen: Set<string>, locked: boolean) {
  const fields = fieldsOf(dependency);
  const { key, version, range, sha256 } = fields;
  if (!isPackageKey(key) || seen.has(key)) throw new Error('Invalid or duplicate dependency');
  seen.add(key);
  if ((version === undefined) === (range === undefined)) {
    throw new Error('Dependency needs an exact version or a range');
  }
  if (version === undefined) inVersionRange('0.0.0', range);
  else versionParts(version);
  if (sha256 !== undefined && !(typeof sha256 === 'string' && /^[0-9a-f]{64}$/.test(sha256))) {
    throw new Error('Invalid content hash');
  }
  if (locked && (version === undefined || sha256 === undefined)) {
    throw new Error(`Bundle dependency ${key} needs an exact version and SHA-256 hash`);
  }
  return { key, version, range, sha256 };
}

const rangeText = (range: unknown): string => {
  const { min, maxExclusive } = range as VersionRange;
  return `${min || 'any'} to before ${maxExclusive || 'no upper limit'}`;
};
