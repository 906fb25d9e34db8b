import type { CatalogRecord } from '#content/packages/catalogRecord.ts';
import { isRecord } from '#core/plainData.ts';
import type { ProvidedNames } from './claimKind.ts';
import type { PackageApi } from './packageApi.ts';

/** The manifest exported by an addon's entry script, or derived from an installed mode. */
export interface PackageManifest {
  readonly id: string;
  /** Starts with major.minor.patch. */
  readonly version: string;
  readonly label?: string;
  readonly about?: string;
  /** Required package ids, each with an optional "@major" version. */
  readonly requires?: readonly string[];
  /** All names that the package will register. */
  readonly provides?: ProvidedNames;
  /** Registers the package's content, once per world. Must be synchronous. */
  install?(api: PackageApi): void;
  /** Base content. */
  readonly core?: boolean;
  /** Undefined for a package that wasn't loaded from a folder. */
  readonly packageManifest?: CatalogRecord;
  /** For a mode: its id as spelled in the catalogue. */
  readonly modeId?: string;
  /** For a mode whose class extends that of an installed one: that mode's key. */
  readonly base?: string | undefined;
}

const ID = /^[a-z][a-z0-9-]*(\.[a-z][a-z0-9-]*)*$/;
const VERSION = /^\d+\.\d+\.\d+/;
const REQUIREMENT = /^[a-z][a-z0-9.-]*(@\d+)?$/;

const matches = (value: unknown, pattern: RegExp): boolean =>
  typeof value === 'string' && pattern.test(value);

/** Returns all problems with the manifest. */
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
