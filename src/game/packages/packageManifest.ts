import type { CatalogRecord } from '#content/packages/catalogRecord.ts';
import { isRecord } from '#core/plainData.ts';
import type { ClaimKind } from './claimKind.ts';
import type { PackageApi } from './packageApi.ts';

/** What the entry script of an addon says of it, or what is known of an installed mode. */
export interface PackageManifest {
  readonly id: string;
  /** Begins like 1.0.0. */
  readonly version: string;
  readonly label?: string;
  readonly about?: string;
  /** The ids of packages, each with an @ and a major version where only that one will do. */
  readonly requires?: readonly string[];
  /** All names that the package is going to register. */
  readonly provides?: Readonly<Partial<Record<ClaimKind, readonly string[]>>>;
  /** Registers what the package brings, once a world and at once. */
  install?(api: PackageApi): void;
  /** Base content. */
  readonly core?: boolean;
  /** Missing for a package that comes from no folder. */
  readonly packageManifest?: CatalogRecord;
  /** Of a mode, as the catalogue writes it. */
  readonly modeId?: string;
}

const ID = /^[a-z][a-z0-9-]*(\.[a-z][a-z0-9-]*)*$/;
const VERSION = /^\d+\.\d+\.\d+/;
const REQUIREMENT = /^[a-z][a-z0-9.-]*(@\d+)?$/;

const matches = (value: unknown, pattern: RegExp): boolean =>
  typeof value === 'string' && pattern.test(value);

/** Everything that is wrong with it. */
export function validateManifest(manifest: unknown): string[] {
  if (!isRecord(manifest)) return ['not a manifest object'];
  const { id, version, requires = [], install, provides = {} } = manifest;
  const problems: string[] = [];
  const must = (holds: boolean, problem: string): void => {
    if (!holds) problems.push(problem);
  };
  must(matches(id, ID), 'id must be lowercase letters, digits, dashes and dots');
  must(matches(version, VERSION), 'version must look like 1.0.0');
  if (!Array.isArray(requires)) problems.push('requires must be a list');
  else {
    must(
      requires.every((requirement) => matches(requirement, REQUIREMENT)),
      'requires entries must be package IDs with an optional @major',
    );
  }
  must(install === undefined || typeof install === 'function', 'install must be a function');
  must(isRecord(provides), 'provides must be an object');
  return problems;
}
