// A content package is a folder with a data-only manifest and an entry script. The catalogue holds one record for
// each folder: what can be installed, or one sentence on why it can't.

/** The folders that hold packages, in catalogue order, and the type of every package inside. */
export const PACKAGE_ROOTS = {
  gamemodes: 'mode',
  maps: 'map',
  addons: 'addon',
  assetpacks: 'assets',
  packages: 'addon',
} as const satisfies Record<string, string>;

export type PackageRoot = keyof typeof PACKAGE_ROOTS;
export type PackageType = (typeof PACKAGE_ROOTS)[PackageRoot];
/** `<type>:<id>`, for example "addon:npc". */
export type PackageKey = `${PackageType}:${string}`;

export interface VersionRange {
  readonly min?: string;
  readonly maxExclusive?: string;
}

/** What a manifest or a saved document asks of the running program. */
export interface Compatibility {
  readonly engine?: VersionRange;
  /** Capability name → the one version that the content needs. */
  readonly apis?: Readonly<Record<string, number>>;
}

/** A usable package: its manifest's own fields, and what the scan found out about its folder. */
export interface CatalogRecord {
  readonly id: string;
  readonly type: PackageType;
  readonly version: string;
  /** Path of the entry script inside the package. */
  readonly entry: string;
  /** `<type>:<id>` or `<type>:<id>@<major>`. */
  readonly requires: readonly string[];
  /** Lower loads first; 100 when absent. */
  readonly order?: number;
  /** Base content that comes with the program. */
  readonly core?: boolean;
  readonly compatibility?: Compatibility;
  /** The mode interface that a mode was written for. */
  readonly apiVersion?: number;
  readonly label?: string;
  readonly summary?: string;
  readonly about?: string;
  readonly description?: string;
  readonly descriptionFile?: string;
  readonly author?: string;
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

/** A package folder that can't be used. A duplicate keeps the fields of its manifest beside these. */
export interface UnavailableRecord {
  readonly unavailable: true;
  readonly directory: string;
  readonly folder: string;
  readonly packageKey?: string;
  /** One sentence: `<directory>/<folder>: <reason>`. */
  readonly issue: string;
  readonly [field: string]: unknown;
}

export type CatalogEntry = CatalogRecord | UnavailableRecord;

export const packageKey = ({ type, id }: { readonly type: PackageType; readonly id: string }): PackageKey =>
  `${type}:${id}`;

export const isAvailable = (entry: CatalogEntry): entry is CatalogRecord => !entry.unavailable;
