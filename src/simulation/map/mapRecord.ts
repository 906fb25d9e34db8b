import type { MapObject } from '#content/documents/mapDocument.ts';
import type { SurfaceEffect } from '#content/stock/models.ts';
import type { OrientedRect } from '#core/orientedRect.ts';
import type { SpatialHash } from '#core/spatialHash.ts';
import type { V } from '#core/vector.ts';
import type { CreatorModels } from '#scene/creatorModels.ts';
import type { MeshMaterials } from '#scene/meshMaterials.ts';
import type { ModelLibrary } from '#scene/staticModels/modelLibrary.ts';
import type { ModelRayGrid } from '#scene/staticModels/staticModel.ts';
import type { Object3D, Sphere } from '#scene/three.ts';
import type { RegionGrid } from './regionGrid.ts';
import type { StaticMeshes } from './staticMeshes.ts';

/** One library model standing in the map. All boxes of its footprint share it. */
export interface PlacedModel {
  ray: ModelRayGrid;
  x: number;
  /** The height of the model's base. */
  y: number;
  z: number;
  /** Cosine and sine of its yaw. */
  c: number;
  s: number;
  scale: number;
  /** The last ray that was tested against the model; written by rays alone. */
  hit: number;
}

/** A box standing on a ground rectangle. It blocks people, shots and sight, and nobody stands on it. */
export interface Solid {
  rect: OrientedRect;
  minY: number;
  maxY: number;
  effect: SurfaceEffect;
  /** The model that the box stands for: a ray that reaches the box is tested against its triangles. */
  inst?: PlacedModel;
  /** The door whose moving leaf this is. */
  dynamicDoor?: { readonly id: string };
  /** The world object whose body this is. */
  dynamicObject?: { readonly handle: object };
}

/** An upright round post that blocks from the ground up to `top`. */
export interface CircleCollider {
  x: number;
  z: number;
  r: number;
  top: number;
  effect: SurfaceEffect;
}

/** A walkable deck whose surface lies at `top`. */
export interface Platform {
  rect: OrientedRect;
  top: number;
}

/** A platform is solid from its top down to this depth (metres). */
export const PLATFORM_THICKNESS = 0.3;

/** Headings are radians, 0 facing +Z. */
export interface BoatSpot {
  x: number;
  z: number;
  heading: number;
}

/** Where a street lamp shines from. */
export interface LampHead {
  x: number;
  y: number;
  z: number;
}

/** Where a person stands to sit down, and the heading they face once they sit. */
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

/** A named spot. Vehicles put down at it face its heading. */
export type Anchor = V & { heading?: number };

export interface Bounds {
  minX: number;
  maxX: number;
  minZ: number;
  maxZ: number;
}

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

/** One road tile of a city. */
export interface RoadTile {
  ti: number;
  tj: number;
  /** The tile's centre. */
  x: number;
  z: number;
  /** Whether the road goes on past each side. */
  conn: Record<Side, boolean>;
  /** The letters of the land blocks that the tile touches. */
  near: string[];
  /** The road piece laid there and the ground under its centre. */
  piece?: string;
  y?: number;
}

export interface MapStats {
  solids: number;
  colliders: number;
  platforms: number;
  /** Library models placed, and their triangles. */
  models: number;
  tris: number;
  /** Scene nodes drawn. */
  meshes: number;
  modelFiles: number;
}

/** A region that a map's author marked out. */
export interface MapZone {
  name: string;
  position: { x: number; y: number; z: number };
  size: [w: number, h: number, d: number];
  yaw: number;
}

/** What a scene node of `chunks` may say about itself in its user data. */
export interface ChunkUserData {
  /** Its bounding sphere in the world, where its geometry is not in world coordinates. */
  chunkSphere?: Sphere;
  /** Whether it casts shadows when only large chunks do; without it the size of its geometry decides. */
  largeChunkShadow?: boolean;
  /** Always casts shadows. */
  structuralShadow?: boolean;
}

/**
 * What every map builder returns. Metres and radians, +Y up. Each query stands for itself: callers take one
 * out of the record and call it alone.
 */
export interface MapRecord {
  /** The bare ground, the seabed included, at every finite point, also outside `bounds`. */
  heightAt: (x: number, z: number) => number;
  /** Land that a swimmer at the point can reach; none for who stands on land. */
  nearestLand: (x: number, z: number) => V | undefined;
  /** "sea", "road", "edge" or a district of a city; "sea" or "world" elsewhere. */
  regionAt: (x: number, z: number) => string;
  /**
   * The candidates of the index cell that holds the point: live lists, to be read only. Who asks for more
   * than a point asks the index itself (`within`).
   */
  solidsAt: (x: number, z: number) => readonly Solid[];
  collidersAt: (x: number, z: number) => readonly CircleCollider[];
  platformsAt: (x: number, z: number) => readonly Platform[];
  /** The surface of the highest inland water over the point. */
  waterHeightAt?: (x: number, z: number) => number | undefined;
  /** The ground as triangles, where its surface is not the smooth one of `heightAt`. */
  terrainTriangles?: () => { vertices: Float32Array; indices: Uint32Array };

  /** The indexes behind the three lists, with cells of 8 m. */
  solidIndex: SpatialHash<Solid>;
  colliderIndex: SpatialHash<CircleCollider>;
  platformIndex: SpatialHash<Platform>;

  /** Where people can start, and where idle people stroll to. One spot may stand in both. */
  spawnPoints: V[];
  interest: V[];
  /** Spots by the name of their district or feature ("helipad", "tankPark", "runway", "pier"). */
  anchors: Map<string, Anchor[]>;
  boatSpots: BoatSpot[];
  boatColliders: BoatCollider[];
  lamps: LampHead[];
  benches: BenchSpot[];

  /** The drawn static world, whose nodes carry `ChunkUserData`; empty without a scene. */
  chunks: Object3D[];
  bounds: Bounds;
  center: { x: number; z: number };
  stats: MapStats;
  layout: { blocks: readonly LayoutBlock[]; roads?: readonly RoadTile[] };
  /** What the door system makes working doors of. */
  doorDefinitions?: readonly MapObject[];
  /** False where no sea surrounds the map. */
  ocean?: boolean;

  /** City maps. */
  grid?: RegionGrid;
  lib?: ModelLibrary;

  /** Maps made from a document. */
  staticMeshes?: StaticMeshes;
  materialLibrary?: MeshMaterials;
  /** The installed models that stand on the map, for whoever places more of them. */
  creatorModels?: CreatorModels;
  zones?: MapZone[];

  /** The running world's doors, which register themselves: they give navigation its door-aware views. */
  doorSystem?: object;
}
