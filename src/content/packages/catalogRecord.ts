// A content package is a folder with a data-only manifest and an entry script. The catalogue holds one record per
// folder: an installable package, or the reason why it is unavailable.

import { recordKeys } from '#core/plainData.ts';

/** The folders that hold packages, in catalogue order, and the type of every package inside. */
export const PACKAGE_ROOTS = {
  gamemodes: 'mode',
  maps: 'map',
  addons: 'addon',
  assetpacks: 'assets',
  packages: 'addon',
} as const satisfies Record<string, string>;

type PackageRoot = keyof typeof PACKAGE_ROOTS;
export type PackageType = (typeof PACKAGE_ROOTS)[PackageRoot];
/** `<type>:<id>`, for example "addon:npc". */
export type PackageKey = `${PackageType}:${string}`;

export interface VersionRange {
  readonly min?: string;
  readonly maxExclusive?: string;
}

/** The engine and API requirements of a manifest or saved document. */
export interface Compatibility {
  readonly engine?: VersionRange;
  /** Capability name → required version. */
  readonly apis?: Readonly<Record<string, number>>;
}

/** What a package's `manifest.json` says. */
export interface PackageDescription {
  /** Lower-case letters, digits, dots and hyphens, beginning with a letter. */
  readonly id: string;
  /** Three numbers, such as "1.0.0". */
  readonly version: string;
  /** Path of the entry script inside the package. */
  readonly entry: string;
  /** Defaults to that of the folder. */
  readonly type?: PackageType;
  /** Packages that must be installed: `<type>:<id>` or `<type>:<id>@<major>`. */
  readonly requires?: readonly string[];
  /** Lower loads first; defaults to 100. */
  readonly order?: number;
  readonly compatibility?: Compatibility;
  /** The mode API version that a mode targets. */
  readonly apiVersion?: number;
  /** The name that players see. */
  readonly label?: string;
  /** One line, at most 200 characters. */
  readonly summary?: string;
  /** The older name of `summary`. */
  readonly about?: string;
  /** A longer text, as Markdown. */
  readonly description?: string;
  /** The file with that text, in place of `description`. */
  readonly descriptionFile?: string;
  readonly author?: string;
  /** The file that describes the package's character models. */
  readonly characterModels?: string;
}

export const MANIFEST_FIELDS = recordKeys<keyof PackageDescription>({
  id: true,
  version: true,
  entry: true,
  type: true,
  requires: true,
  order: true,
  compatibility: true,
  apiVersion: true,
  label: true,
  summary: true,
  about: true,
  description: true,
  descriptionFile: true,
  author: true,
  characterModels: true,
});

/** A usable package: its manifest fields plus the results of the folder scan. */
export interface CatalogRecord extends PackageDescription {
  readonly type: PackageType;
  readonly requires: readonly string[];
  /** Base content that comes with the program. */
  readonly core?: boolean;
  /** The text of the description file. */
  readonly descriptionContent?: string;
  /** Name of the folder that holds the package folder, such as "addons". */
  readonly directory: string;
  /** Name of the package folder. */
  readonly folder: string;
  /** Digest of every file in the folder, 64 lower-case hexadecimal digits. */
  readonly sha256: string;
  readonly [field: string]: unknown;
}

/** An unusable package folder. A duplicate also keeps its manifest fields. */
export interface UnavailableRecord {
  readonly unavailable: true;
  readonly directory: string;
  readonly folder: string;
  readonly packageKey?: string;
  readonly reason: string;
  /** `<directory>/<folder>: <reason>`. */
  readonly issue: string;
  /** Which field is wrong, where the issue covers several causes. */
  readonly detail?: string;
  readonly [field: string]: unknown;
}

export type CatalogEntry = CatalogRecord | UnavailableRecord;

export const packageKey = ({ type, id }: { readonly type: PackageType; readonly id: string }): PackageKey =>
  `${type}:${id}`;

export const isAvailable = (entry: CatalogEntry): entry is CatalogRecord => !entry.unavailable;
