// The saved content document format. Unknown fields are allowed and preserved.
import type { Compatibility, VersionRange } from '#content/packages/catalogRecord.ts';
import type { PlainRecord } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';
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

/** The outer record of a saved document. */
export interface ContentEnvelope<Data = unknown> {
  magic: 'ZBM';
  formatVersion: typeof FORMAT_VERSION;
  kind: ContentKind;
  id: string;
  version: string;
  label: string;
  /** The API versions that the content requires. */
  compatibility: Compatibility;
  dependencies: ContentDependency[];
  data: Data;
}

export const OBJECT_TYPES = ['block', 'spawn', 'point', 'zone', 'door', 'prop', 'mesh'] as const;
export type MapObjectType = (typeof OBJECT_TYPES)[number];

/** An object placed in a map. */
export interface MapObject {
  id: string;
  type: MapObjectType;
  label?: string;
  /** The centre of the object's box. */
  position: Vector3Tuple;
  /** Metres along the object's own axes. */
  size: Vector3Tuple;
  /** Radians about +Y. */
  yaw: number;
  /** 0xRRGGBB. */
  color: number;
  properties?: PlainRecord;
  /** An installed asset, `<package>:<asset>`. */
  asset?: string;
  /** The yaw of a door's asset inside its box; a multiple of 90°, in radians. */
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
  /** Surface height. */
  level: number;
}

export interface MapData extends Land {
  spawn: Vector3Tuple;
  atmosphere?: PlainRecord;
  objects: MapObject[];
  groups?: ObjectGroup[];
  markers?: PlainRecord;
  materials?: Record<string, MapMaterial>;
  images?: Record<string, EmbeddedImage>;
  water?: WaterRegion[];
  /** False removes the sea around the map. */
  ocean?: boolean;
  /** Navigation cell size in metres. */
  navCell?: number;
  importReport?: PlainRecord;
}

export type MapDocument = ContentEnvelope<MapData> & { kind: 'map' };

/** A deeply read-only view of shared plain data. */
export type Shared<Data> = Data extends PlainRecord
  ? Readonly<Data>
  : { readonly [Member in keyof Data]: Shared<Data[Member]> };
