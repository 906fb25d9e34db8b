import { isRecord } from '#core/plainData.ts';

/** Three numbers joined by dots, without leading zeros, signs or suffixes. */
const STABLE_VERSION = /^(0|[1-9]\d*)\.(0|[1-9]\d*)\.(0|[1-9]\d*)$/;

type VersionParts = readonly [major: number, minor: number, patch: number];

export function versionParts(value: unknown): VersionParts {
  const match = typeof value === 'string' ? STABLE_VERSION.exec(value) : null;
  if (!match) throw new Error('Expected a stable major.minor.patch version');
  const parts: VersionParts = [Number(match[1]), Number(match[2]), Number(match[3])];
  if (!parts.every(Number.isSafeInteger)) throw new Error('Version numbers are too large');
  return parts;
}

/** Compares numerically and returns −1, 0 or 1: 1.10.0 comes after 1.9.0. */
export function compareVersions(a: unknown, b: unknown): -1 | 0 | 1 {
  const [left, right] = [versionParts(a), versionParts(b)];
  for (const [index, part] of left.entries()) {
    const other = right[index] ?? 0;
    if (part !== other) return part < other ? -1 : 1;
  }
  return 0;
}

/** Whether the version is in [min, maxExclusive); one of the bounds may be omitted. */
export function inVersionRange(version: unknown, range: unknown): boolean {
  versionParts(version);
  if (!isRecord(range)) throw new Error('Expected version bounds');
  const min = range.min || undefined;
  const maxExclusive = range.maxExclusive || undefined;
  if (min === undefined && maxExclusive === undefined) throw new Error('Expected version bounds');
  const afterMin = min === undefined || compareVersions(version, min) >= 0;
  const beforeMax = maxExclusive === undefined || compareVersions(version, maxExclusive) < 0;
  if (min !== undefined && maxExclusive !== undefined && compareVersions(min, maxExclusive) >= 0) {
    throw new Error('Empty version range');
  }
  return afterMin && beforeMax;
}
