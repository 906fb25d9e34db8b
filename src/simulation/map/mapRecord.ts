import type { MapObject } from '#content/documents/mapDocument.ts';
import type { SurfaceEffect } from '#content/stock/models.ts';
import type { Bounds } from '#core/bounds.ts';
import type { OrientedRect } from '#core/orientedRect.ts';
import type { SpatialHash } from '#core/spatialHash.ts';
import type { V, Vector3Like } from '#core/vector.ts';
import type { CreatorModels } from '#scene/creatorModels.ts';
import type { LampRoom } from '#scene/light.ts';
import type { MeshMaterials } from '#scene/meshMaterials.ts';
import type { ModelLibrary } from '#scene/staticModels/modelLibrary.ts';
import type { ModelRayGrid } from '#scene/staticModels/staticModel.ts';
import type { Object3D, Sphere } from '#scene/three.ts';
import type { RegionGrid } from './regionGrid.ts';
import type { StaticMeshes } from './staticMeshes.ts';

/** Where a library model stands, and how it is turned and scaled. */
export interface ModelTransform {
  x: number;
  /** The height of the model's base. */
  y: number;
  z: number;
  /** Cosine and sine of its yaw. */
  c: number;
  s: number;
  scale: number;
}

/** A placed instance of a library model, shared by all boxes of its footprint. */
export interface PlacedModel extends ModelTransform {
  ray: ModelRayGrid;
  /** The id of the last ray tested against the model (mailboxing); written only by raycasts. */
  hit: number;
}

/** An upright box collider. It blocks movement, shots and line of sight, and is not walkable. */
export interface Solid {
  rect: OrientedRect;
  minY: number;
  maxY: number;
  effect: SurfaceEffect;
  /**
   * Set on authored maps. True: its top is a floor, and a character steps onto it if it is low enough. False: it blocks
   * characters however low it is.
   */
  walkable?: boolean;
  /** A thin railing: it stops characters, but shots, line of sight and rigid bodies pass. */
  railing?: boolean;
  /** The model that the box approximates: a ray that hits the box is then tested against its triangles. */
  inst?: PlacedModel;
  /** The door whose moving leaf this is. */
  dynamicDoor?: { readonly id: string };
  /** The world object whose body this is. */
  dynamicObject?: { readonly handle: object };
}

/** An upright cylinder collider from the ground up to `top`. */
export interface CircleCollider {
  x: number;
  z: number;
  r: number;
  top: number;
  effect: SurfaceEffect;
}

/** A walkable surface at the height `top`. */
export interface Platform {
  rect: OrientedRect;
  top: number;
  /** In metres; defaults to `PLATFORM_THICKNESS`. */
  thickness?: number;
  /** Metres beside it in which it still carries people; defaults to `PLATFORM_EDGE`. */
  edge?: number;
}

/** A platform is solid from its top down to this depth (metres), unless it has a thickness of its own. */
export const PLATFORM_THICKNESS = 0.3;
/** Rounding leaves a gap of less than this between platforms that touch, and rows of path nodes lie right on some. */
export const PLATFORM_EDGE = 1e-4;

/** Headings are radians, 0 facing +Z. */
export interface BoatSpot {
  x: number;
  z: number;
  heading: number;
}

/** The position of a street lamp's light. */
export interface LampHead {
  x: number;
  y: number;
  z: number;
  /** Gives light without a glow and a lit disc of ground, which would show through floors. */
  indoors?: boolean;
  /** What an indoor lamp lights by day, too. Without it, the lamp burns only at night: its light passes through walls. */
  room?: LampRoom;
}

/** Where a character stands to sit down, and its heading when seated. */
export interface BenchSpot {
  x: number;
  y: number;
  z: number;
  heading: number;
}

/** A circle that floating boats stay out of. */
export interface BoatCollider {
  x: number;
  z: number;
  r: number;
}

/** A named spot. Vehicles spawned at it face its heading. */
export type Anchor = V & { heading?: number };

/** One district of the map. City maps give their blocks many more fields. */
export interface LayoutBlock {
  name: string;
  cx: number;
  cz: number;
  /** Block column and row of a city. */
  bi?: number;
  bj?: number;
}

export type Side = 'n' | 'e' | 's' | 'w';

/** A piece of street. */
export interface StreetPiece {
  /** Its centre. */
  x: number;
  z: number;
  /** Whether the street continues past each side. */
  conn: Partial<Record<Side, boolean>>;
  /** Its shape, such as "straight", and the terrain height at its centre. */
  piece?: string;
  y?: number;
}

/** One road tile of a city. */
export interface RoadTile extends StreetPiece {
  ti: number;
  tj: number;
  conn: Record<Side, boolean>;
  /** The letters of the land blocks that the tile touches. */
  near: string[];
}

interface MapStats {
  solids: number;
  colliders: number;
  platforms: number;
  /** Library models placed, and their triangles. */
  models: number;
  tris: number;
  /** Rendered scene nodes. */
  meshes: number;
  modelFiles: number;
}

/** A volume defined by the map's author. */
export interface MapZone {
  name: string;
  /** The middle of the volume. */
  position: Vector3Like;
  size: [w: number, h: number, d: number];
  yaw: number;
}

/** Optional `userData` of the scene nodes in `chunks`. */
export interface ChunkUserData {
  /** The world-space bounding sphere, for geometry that is not in world coordinates. */
  chunkSphere?: Sphere;
  /** Whether it casts shadows when only large chunks do; by default its geometry's size decides. */
  largeChunkShadow?: boolean;
  /** Always casts shadows. */
  structuralShadow?: boolean;
  /** Lets the sky's light through: it is no roof. */
  foliage?: boolean;
}

/**
 * What every map builder returns. Metres and radians, +Y up. The queries must not rely on `this`: callers destructure
 * them.
 */
export interface MapRecord {
  /** The terrain height, seabed included; defined at every finite point, also outside `bounds`. */
  heightAt: (x: number, z: number) => number;
  /** Land that a swimmer at the point can reach; undefined on land. */
  nearestLand: (x: number, z: number) => V | undefined;
  /** "sea", "road", "edge" or a district of a city; "sea" or "world" elsewhere. */
  regionAt: (x: number, z: number) => string;
  /**
   * Broad-phase candidates from the cell that contains the point: live, read-only arrays. For an area, query the index
   * itself (`within`).
   */
  solidsAt: (x: number, z: number) => readonly Solid[];
  collidersAt: (x: number, z: number) => readonly CircleCollider[];
  platformsAt: (x: number, z: number) => readonly Platform[];
  /** The surface of the highest inland water over the point. */
  waterHeightAt?: (x: number, z: number) => number | undefined;
  /** The terrain as triangles, for maps whose surface is not a smooth `heightAt`. */
  terrainTriangles?: () => { vertices: Float32Array; indices: Uint32Array };
  /** The ground around that terrain, down to the seabed: three floats per vertex, three vertices per triangle. */
  coastTriangles?: () => Float32Array;

  /** The spatial hashes behind the three queries, with 8 m cells. */
  solidIndex: SpatialHash<Solid>;
  colliderIndex: SpatialHash<CircleCollider>;
  platformIndex: SpatialHash<Platform>;

  /** Spawn points, and points of interest that idle characters wander to. A spot may be in both. */
  spawnPoints: V[];
  interest: V[];
  /** Spots by the name of their district or feature ("helipad", "tankPark", "runway", "pier"). */
  anchors: Map<string, Anchor[]>;
  boatSpots: BoatSpot[];
  boatColliders: BoatCollider[];
  lamps: LampHead[];
  benches: BenchSpot[];

  /** The static scene nodes, which carry `ChunkUserData`; empty without a scene. */
  chunks: Object3D[];
  bounds: Bounds;
  center: { x: number; z: number };
  stats: MapStats;
  layout: { blocks: readonly LayoutBlock[]; roads?: readonly StreetPiece[] };
  /** The doors that the door system creates. */
  doorDefinitions?: readonly MapObject[];
  /** False where no sea surrounds the map. */
  ocean?: boolean;

  /** City maps. */
  grid?: RegionGrid;
  lib?: ModelLibrary;

  /** Maps made from a document. */
  staticMeshes?: StaticMeshes;
  materialLibrary?: MeshMaterials;
  /** The cache of the map's installed models, shared with live editing. */
  creatorModels?: CreatorModels;
  zones?: MapZone[];

  /** Set by the running world's door system; provides door-aware navigation views. */
  doorSystem?: object;
}
