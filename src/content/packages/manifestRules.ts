// Format validators for manifest fields, used for manifests on disk and for catalogues from any source.

const ID = /^[a-z][A-Za-z0-9.-]*$/;
/** Looser than a stable version: leading zeros pass here and fail where versions are compared. */
const VERSION = /^\d+\.\d+\.\d+$/;
const ENTRY = /^(?:[A-Za-z0-9_-]+\/)*[A-Za-z0-9_-]+\.m?js$/;
const REQUIREMENT = /^(?:mode|map|addon|assets):[a-z][A-Za-z0-9.-]*(?:@\d+)?$/;
const PACKAGE_KEY = /^(?:mode|map|addon|assets):[a-z][A-Za-z0-9.-]*$/;

const matches = (form: RegExp) => (value: unknown) => typeof value === 'string' && form.test(value);

export const isPackageId = matches(ID) as (value: unknown) => value is string;
export const isManifestVersion = matches(VERSION) as (value: unknown) => value is string;
export const isEntryPath = matches(ENTRY) as (value: unknown) => value is string;
export const isRequirement = matches(REQUIREMENT) as (value: unknown) => value is string;
export const isPackageKey = matches(PACKAGE_KEY) as (value: unknown) => value is string;

/** The package key of a requirement, without the "@major" suffix. */
export const requiredKey = (requirement: string): string => requirement.split('@', 1)[0] ?? '';
