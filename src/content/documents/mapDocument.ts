// What a saved content document holds. Members that no type names are allowed and kept.
import type { Compatibility, VersionRange } from '#content/packages/catalogRecord.ts';
import type { PlainRecord } from '#core/plainData.ts';
import type { EmbeddedImage, MapMaterial, MeshGeometry } from './meshGeometry.ts';
import type { Land } from './terrainGrid.ts';

export const FORMAT_VERSION = 1;

export type ContentKind = 'map' | 'setup' | 'bundle';

export interface ContentDependency {
  /** `<type>:<id>` of the package. */
  key: string;
  version?: string;
  range?: VersionRange;
  sha256?: string;
}

/** A saved document's outer record. */
export interface ContentEnvelope<Data = unknown> {
  magic: 'ZBM';
  formatVersion: typeof FORMAT_VERSION;
  kind: ContentKind;
  id: string;
  version: string;
  label: string;
  /** The interface versions that the content needs of the program. */
  compatibility: Compatibility;
  dependencies: ContentDependency[];
  data: Data;
}

export type Triple = [x: number, y: number, z: number];

export const OBJECT_TYPES = ['block', 'spawn', 'point', 'zone', 'door', 'prop', 'mesh'] as const;
export type MapObjectType = (typeof OBJECT_TYPES)[number];

/** One placed record of a map. */
export interface MapObject {
  id: string;
  type: MapObjectType;
  label?: string;
  /** The centre of the object's box. */
  position: Triple;
  /** Metres along the object's own axes. */
  size: Triple;
  /** Radians about +Y. */
  yaw: number;
  /** 0xRRGGBB. */
  color: number;
  properties?: PlainRecord;
  /** An installed asset, `<package>:<asset>`. */
  asset?: string;
  /** A quarter turn of a door's asset inside its box. */
  assetYaw?: number;
  /** A registered object model for a door, and its scale. */
  model?: string;
  modelScale?: number;
  geometry?: MeshGeometry;
}

export interface ObjectGroup {
  id: string;
  label?: string;
  /** Ids of objects and of other groups. */
  members: string[];
}

/** A rectangle of still water. */
export interface WaterRegion {
  x: number;
  z: number;
  width: number;
  depth: number;
  /** The height of its surface. */
  level: number;
}

export interface MapData extends Land {
  spawn: Triple;
  atmosphere?: PlainRecord;
  objects: MapObject[];
  groups?: ObjectGroup[];
  markers?: PlainRecord;
  materials?: Record<string, MapMaterial>;
  images?: Record<string, EmbeddedImage>;
  water?: WaterRegion[];
  /** False removes the sea around the map. */
  ocean?: boolean;
  /** Metres of a navigation cell. */
  navCell?: number;
  importReport?: PlainRecord;
}

export type MapDocument = ContentEnvelope<MapData> & { kind: 'map' };

/** Plain data that others hold too: to be read, never changed. */
export type Shared<Data> = Data extends PlainRecord
  ? Readonly<Data>
  : { readonly [Member in keyof Data]: Shared<Data[Member]> };
